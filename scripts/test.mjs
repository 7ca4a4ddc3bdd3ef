// Layout, types, lint, unit tests, and whole roads through the production build in a real browser.
// Words after "npm test --" go to the roads: npm test -- sign-in
import { quickChecks, run, runInSight } from './checks.mjs'
import { findChromium, installPackages } from './prepare.mjs'

installPackages()
const chromium = findChromium()

const checks = Promise.all(quickChecks())
const isBuilt = await run('build', 'vite', ['build', '--outDir', process.env.TEST_BUILD || '.cache/tested', '--logLevel', 'warn'])
const isPassed = isBuilt && (await runInSight('roads', 'playwright', ['test', ...process.argv.slice(2)], { CHROMIUM: chromium }, checks))
process.exitCode = isPassed && (await checks).every(Boolean) ? 0 : 1
