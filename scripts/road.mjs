// Some roads through the app, and nothing else: npm run road -- sign-in
import { walkRoads } from './checks.mjs'
import { installPackages } from './prepare.mjs'

installPackages()
process.exitCode = (await walkRoads()) ? 0 : 1
