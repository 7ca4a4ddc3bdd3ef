// Installs what the commands need: packages and a browser. Takes no time if nothing has changed.
import { execFileSync, spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, mkdirSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm'

const readPackages = (lockFile) => JSON.parse(readFileSync(join(root, lockFile), 'utf8')).packages

/** Whether npm has installed every package of the lock file in the same version. */
function areAllInstalled() {
  // npm lists here what it has installed.
  const installedFile = 'node_modules/.package-lock.json'
  if (!existsSync(join(root, installedFile))) return false
  const installed = readPackages(installedFile)
  return Object.entries(readPackages('package-lock.json')).every(([path, { version, optional }]) => {
    // The entry without a path is the project itself.
    if (!path) return true
    // npm leaves out optional packages that are for other systems.
    return installed[path] ? installed[path].version === version : optional
  })
}

/** Installs the packages of the lock file if one is missing or has another version. */
export function installPackages() {
  if (areAllInstalled()) return
  console.log('Installing packages …')
  execFileSync(npm, ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
}

function findOnPath(names) {
  for (const folder of (process.env.PATH ?? '').split(delimiter)) {
    for (const name of names) {
      const file = join(folder, name)
      try {
        accessSync(file, constants.X_OK)
        return file
      } catch {
        // The program isn't in this folder.
      }
    }
  }
  return undefined
}

const HEADLESS_SHELLS = ['chromium-headless-shell', 'chrome-headless-shell']
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/**
 * Returns the path of the browser for the tests: the one in the variable CHROMIUM, or Chromium's headless shell, which is twice as
 * fast as the full browser. Installs the shell if it is missing; if that fails, uses any Chromium on the PATH. An empty result means
 * that Playwright has installed the shell, and finds it by itself.
 */
export function findBrowser() {
  const found = process.env.CHROMIUM || findOnPath(HEADLESS_SHELLS)
  if (found) return found
  const apt = findOnPath(['apt-get'])
  if (apt && process.getuid?.() === 0) {
    console.log('Installing the headless shell of Chromium …')
    const options = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
    spawnSync(apt, ['update', '-qq'], options)
    spawnSync(apt, ['install', '-y', '-qq', 'chromium-headless-shell', 'fonts-noto-cjk'], options)
    const installed = findOnPath(HEADLESS_SHELLS)
    if (installed) return installed
  }
  // Playwright downloads nothing if its headless shell is already installed.
  const installArguments = [join(root, 'node_modules/playwright/cli.js'), 'install', '--only-shell', 'chromium']
  if (spawnSync(process.execPath, installArguments, { stdio: 'inherit' }).status === 0) return ''
  const browser = findOnPath(BROWSERS)
  if (!browser) throw new Error('Chromium is missing. Install it, or name it in the setting CHROMIUM.')
  return browser
}

/** Returns a folder for files that can be deleted at any time. */
export function cacheFolder(name) {
  const folder = join(root, '.cache', name)
  mkdirSync(folder, { recursive: true })
  return folder
}
