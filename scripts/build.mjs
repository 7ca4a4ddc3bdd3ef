// Builds the app for production into dist/.
import { installPackages, root } from './prepare.mjs'

installPackages()
const { build } = await import('vite')
await build({ root })
