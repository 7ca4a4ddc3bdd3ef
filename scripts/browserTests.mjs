// Builds the app and runs some browser tests, without the other checks: npm run test:browser -- sign-in
import { runBrowserTests } from './checks.mjs'
import { installPackages } from './prepare.mjs'

installPackages()
process.exitCode = (await runBrowserTests()) ? 0 : 1
