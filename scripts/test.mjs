// Checks formatting, types and lint, runs the unit tests, and runs the browser tests against the production build.
// Words after "npm test --" choose browser tests: npm test -- sign-in
import { quickChecks, runBrowserTests } from './checks.mjs'
import { installPackages } from './prepare.mjs'

installPackages()
const checks = Promise.all(quickChecks())
const isPassed = await runBrowserTests(checks)
process.exitCode = isPassed && (await checks).every(Boolean) ? 0 : 1
