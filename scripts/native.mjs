// Creates the native project for Android or iOS in android/ or ios/, and copies the app into it. Each run replaces the folder, so our
// own native code and settings are in native/.
import { execSync } from 'node:child_process'
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { cacheFolder, installPackages, root } from './prepare.mjs'

const system = process.argv[2]

installPackages()
const { build } = await import('vite')
const { checkSettings } = await import('./settings.mjs')
const { unreachable } = await import('../native/settings.mjs')
const { configureProject, keptFiles } = await import(`../native/${system}.mjs`)

checkSettings()
await build({ root, logLevel: 'warn' })

const project = join(root, system)
const previousProject = join(cacheFolder('native'), system)
if (existsSync(project)) {
  rmSync(previousProject, { recursive: true, force: true })
  renameSync(project, previousProject)
}
createProject()
for (const item of keptFiles) {
  if (!existsSync(join(previousProject, item))) continue
  rmSync(join(project, item), { recursive: true, force: true })
  mkdirSync(dirname(join(project, item)), { recursive: true })
  renameSync(join(previousProject, item), join(project, item))
}
configureProject(project)

console.log(`The project is ready. Open ${system === 'ios' ? 'ios/App/App.xcodeproj in Xcode' : 'android/ in Android Studio'}.`)
if (unreachable.length) {
  console.log(`A phone can’t reach the sandbox by itself, which ${unreachable.join(', ')} still name: see APP_SERVER in .env.`)
}

/** Capacitor's command needs Node 22 or newer. With an older Node, npx downloads a newer one for it. */
function createProject() {
  const nodeCommand = parseInt(process.versions.node) < 22 ? 'npx -y -p node@24 -- node' : `"${process.execPath}"`
  try {
    execSync(`${nodeCommand} node_modules/@capacitor/cli/bin/capacitor add ${system}`, { cwd: root, encoding: 'utf8', stdio: 'pipe' })
  } catch ({ stdout, stderr }) {
    throw new Error(stdout + stderr)
  }
}
