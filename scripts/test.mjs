// Layout, types, lint, unit tests, and whole roads through the production build in a real browser.
// Words after "npm test --" go to the roads: npm test -- sign-in
import { quickChecks, run } from './checks.mjs'
import { findChromium, installPackages } from './prepare.mjs'

installPackages()
const chromium = findChromium()

const roads = async () =>
  (await run('build', 'vite', ['build', '--outDir', process.env.TEST_BUILD || '.cache/tested', '--logLevel', 'warn'])) &&
  (await run('roads', 'playwright', ['test', ...process.argv.slice(2)], { CHROMIUM: chromium }))

const results = await Promise.all([...quickChecks(), roads()])
process.exitCode = results.every(Boolean) ? 0 : 1
