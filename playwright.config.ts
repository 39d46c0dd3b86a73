/*
 * Runs the specs under `tests` on an emulated phone screen, once the global setup has built the
 * sites.
 */
import { defineConfig } from '@playwright/test'
import { findChromium } from './build/chromium.ts'

// Node's own dates then fall in the same zone as the browser's `timezoneId`.
process.env.TZ = 'Asia/Shanghai'

export default defineConfig({
  testDir: 'tests',
  testMatch: '**/*.spec.ts',
  globalSetup: './build/testSites.ts',
  fullyParallel: true,
  workers: 4,
  timeout: 120_000,
  expect: { timeout: 20_000 },
  reporter: 'list',
  use: {
    launchOptions: { executablePath: findChromium() },
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    actionTimeout: 20_000,
  },
})
