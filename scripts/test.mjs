// Layout, types, lint, unit tests, and whole roads through the production build in a real browser.
// Words after "npm test --" go to the roads: npm test -- sign-in
import { quickChecks, walkRoads } from './checks.mjs'
import { installPackages } from './prepare.mjs'

installPackages()
const checks = Promise.all(quickChecks())
const isPassed = await walkRoads(checks)
process.exitCode = isPassed && (await checks).every(Boolean) ? 0 : 1
