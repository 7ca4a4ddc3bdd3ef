// Makes the production build in dist/.
import { installPackages, root } from './prepare.mjs'

// An option such as --base would be ignored, because the app must be at the root of its host.
if (process.argv.length > 2) throw new Error(`The build takes no options, so it can’t follow ${process.argv.slice(2).join(' ')}.`)

installPackages()
const { build } = await import('vite')
const { checkSettings } = await import('./settings.mjs')
checkSettings()
await build({ root, logLevel: 'warn' })
console.log('The app is ready in dist/.')
