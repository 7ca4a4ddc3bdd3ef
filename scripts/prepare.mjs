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

const HEADLESS_SHELLS = ['chromium-headless-shell', 'chrome-headless-shell']
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/**
 * The browser for the tests: the one that CHROMIUM names, else Chromium's headless shell, which needs half the time of the full
 * browser. Installs the shell where it is missing; where that fails, any Chromium on the PATH will do. An empty result means the
 * shell that Playwright has installed and finds by itself.
 */
export function findBrowser() {
  const found = process.env.CHROMIUM || onPath(HEADLESS_SHELLS)
  if (found) return found
  const apt = onPath(['apt-get'])
  if (apt && process.getuid?.() === 0) {
    console.log('Installing the headless shell of Chromium …')
    const quiet = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
    spawnSync(apt, ['update', '-qq'], quiet)
    spawnSync(apt, ['install', '-y', '-qq', 'chromium-headless-shell', 'fonts-noto-cjk'], quiet)
    const installed = onPath(HEADLESS_SHELLS)
    if (installed) return installed
  }
  // Does nothing when Playwright has installed the shell before.
  const install = [join(root, 'node_modules/playwright/cli.js'), 'install', '--only-shell', 'chromium']
  if (spawnSync(process.execPath, install, { stdio: 'inherit' }).status === 0) return ''
  const browser = onPath(BROWSERS)
  if (!browser) throw new Error('Chromium is missing. Install it, or name it in the setting CHROMIUM.')
  return browser
}

/** A folder for what may be thrown away at any time. */
export function cacheFolder(name) {
  const folder = join(root, '.cache', name)
  mkdirSync(folder, { recursive: true })
  return folder
}
