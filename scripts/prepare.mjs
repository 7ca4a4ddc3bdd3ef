// What the machine needs before anything runs. Costs next to nothing when nothing has changed.
import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { accessSync, constants, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'

/** Packages, as the lock file names them. */
export function installPackages() {
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .update(process.version)
    .digest('hex')
  const stamp = join(root, 'node_modules/.installed')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  console.log('Installing packages …')
  execFileSync(npm, ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  writeFileSync(stamp, wanted)
}

function onPath(names) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {
        // Not there; the next one.
      }
    }
  }
  return undefined
}

/** A Chromium to test with: the one CHROMIUM names, one on the PATH, else one that is installed now. */
export function findChromium() {
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']
  const found = process.env.CHROMIUM || onPath(names)
  if (found) return found
  console.log('Installing Chromium …')
  const apt = onPath(['apt-get'])
  if (apt && process.getuid?.() === 0) {
    const quiet = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
    spawnSync(apt, ['update', '-qq'], quiet)
    spawnSync(apt, ['install', '-y', '-qq', 'chromium', 'fonts-noto-cjk'], quiet)
  } else {
    spawnSync(process.execPath, [join(root, 'node_modules/playwright/cli.js'), 'install', 'chromium'], { stdio: 'inherit' })
    // Playwright finds the browser it has installed itself.
    return ''
  }
  const installed = onPath(names)
  if (!installed) throw new Error('Chromium is missing. Install it, or name it in the setting CHROMIUM.')
  return installed
}

/** A folder for what may be thrown away at any time. */
export function cacheFolder(name) {
  const folder = join(root, '.cache', name)
  mkdirSync(folder, { recursive: true })
  return folder
}
