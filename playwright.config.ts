import { defineConfig } from '@playwright/test'

const port = Number(process.env.TEST_PORT) || 4188
/** The build that is tried; several people may have one each. */
const build = process.env.TEST_BUILD || '.cache/tested'

export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  workers: process.env.CI ? 4 : undefined,
  // A tap that comes in between two pictures of a busy machine doesn't hold a change back; it is reported as flaky.
  retries: process.env.CI ? 1 : 0,
  reporter: 'list',
  timeout: 120_000,
  // A busy machine takes its time.
  expect: { timeout: 20_000 },
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    contextOptions: { reducedMotion: 'reduce' },
    trace: 'retain-on-failure',
    launchOptions: { executablePath: process.env.CHROMIUM || undefined },
  },
  webServer: {
    command: `vite preview --outDir ${build} --port ${port} --strictPort --bypass-lock`,
    port,
    reuseExistingServer: false,
    stderr: 'pipe',
  },
})
