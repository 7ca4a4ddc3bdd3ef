import { defineConfig } from '@playwright/test'
import { createServer } from 'node:net'
import { findBrowser } from './scripts/prepare.mjs'

function freePort(): Promise<string> {
  return new Promise((resolve) => {
    const server = createServer().listen(0, () => {
      const { port } = server.address() as { port: number }
      server.close(() => resolve(String(port)))
    })
  })
}

// Each worker process reads this file again, and inherits these from the first process, which starts the server.
const port = Number((process.env.TEST_PORT ??= await freePort()))
const browser = (process.env.CHROMIUM ??= findBrowser())
const build = process.env.TEST_BUILD || '.cache/tested'

export default defineConfig({
  testDir: 'tests',
  fullyParallel: true,
  workers: '100%',
  // In CI, a test that fails once on a busy machine and then passes is reported as flaky, and doesn't stop the change.
  retries: process.env.CI ? 1 : 0,
  reporter: 'list',
  // Long enough for a busy machine.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    contextOptions: { reducedMotion: 'reduce' },
    trace: 'on-first-retry',
    launchOptions: { executablePath: browser || undefined },
  },
  webServer: {
    command: `vite preview --outDir ${build} --port ${port} --strictPort --bypass-lock`,
    port,
    env: { SANDBOX_OPERATORS: 'manual' },
    reuseExistingServer: false,
    stderr: 'pipe',
  },
})
