import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.mjs';

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  fullyParallel: true,
  workers: 4,
  reporter: 'line',
  use: {
    launchOptions: { executablePath: findBrowser() },
    trace: 'retain-on-failure',
  },
});
