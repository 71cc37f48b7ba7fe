import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.mjs';

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  fullyParallel: true,
  workers: 4,
  // A busy machine may stall a browser once. What passes only then is reported as flaky.
  retries: process.env['CI'] ? 1 : 0,
  reporter: 'line',
  use: {
    launchOptions: { executablePath: findBrowser() },
    trace: 'retain-on-failure',
  },
});
