// Makes the production build in dist/.
import { installPackages, root } from './prepare.mjs'

// Refuse options such as --base: they would have no effect, because this script doesn't pass them to Vite.
if (process.argv.length > 2) throw new Error(`The build takes no options, so it can’t follow ${process.argv.slice(2).join(' ')}.`)

installPackages()
const { build } = await import('vite')
const { checkSettings } = await import('./settings.mjs')
checkSettings()
await build({ root, logLevel: 'warn' })
console.log('The app is ready in dist/.')
