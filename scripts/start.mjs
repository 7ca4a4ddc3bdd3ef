// Starts the app with its sandbox. PORT chooses the port.
import { installPackages, root } from './prepare.mjs'

installPackages()
const { createServer } = await import('vite')
const server = await createServer({ root })
await server.listen()
console.log(`\n  Tillmora is running. Any phone number signs in; its code appears on the screen.\n`)
server.printUrls()
