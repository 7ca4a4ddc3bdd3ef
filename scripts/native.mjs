// Makes the native project for Android or iOS, with the app inside, in android/ or ios/. The folder is made anew each time:
// what the app needs there stands in native/.
import { execSync } from 'node:child_process'
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { cacheFolder, installPackages, root } from './prepare.mjs'

const system = process.argv[2]

installPackages()
const { build } = await import('vite')
const { checkSettings } = await import('./settings.mjs')
const { unreachable } = await import('../native/settings.mjs')
const { finish, kept } = await import(`../native/${system}.mjs`)

checkSettings()
await build({ root, logLevel: 'warn' })

const project = join(root, system)
const before = join(cacheFolder('native'), system)
if (existsSync(project)) {
  rmSync(before, { recursive: true, force: true })
  renameSync(project, before)
}
generate()
for (const item of kept) {
  if (!existsSync(join(before, item))) continue
  rmSync(join(project, item), { recursive: true, force: true })
  mkdirSync(dirname(join(project, item)), { recursive: true })
  renameSync(join(before, item), join(project, item))
}
finish(project)

console.log(`The project is ready. Open ${system === 'ios' ? 'ios/App/App.xcodeproj in Xcode' : 'android/ in Android Studio'}.`)
if (unreachable.length) {
  console.log(`A phone can’t reach the sandbox by itself, which ${unreachable.join(', ')} still name: see APP_SERVER in .env.`)
}

/** Capacitor's own tool wants Node 22 or newer; an older Node fetches one for it. */
function generate() {
  const node = parseInt(process.versions.node) < 22 ? 'npx -y -p node@24 -- node' : `"${process.execPath}"`
  try {
    execSync(`${node} node_modules/@capacitor/cli/bin/capacitor add ${system}`, { cwd: root, encoding: 'utf8', stdio: 'pipe' })
  } catch ({ stdout, stderr }) {
    throw new Error(stdout + stderr)
  }
}
