// Checks formatting, types and lint, and runs the unit tests.
import { quickChecks } from './checks.mjs'
import { installPackages } from './prepare.mjs'

installPackages()
const results = await Promise.all(quickChecks())
process.exitCode = results.every(Boolean) ? 0 : 1
