import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.mjs';

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  fullyParallel: true,
  workers: 4,
  // A busy machine may take its time, and stall a browser once. What passes only then is reported as flaky.
  timeout: 90_000,
  expect: { timeout: 20_000 },
  retries: 1,
  reporter: 'line',
  use: {
    launchOptions: { executablePath: findBrowser() },
    // Recording each test would make the others wait.
    trace: 'on-first-retry',
  },
});
