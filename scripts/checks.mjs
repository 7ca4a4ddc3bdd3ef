// Runs the checks and tests. Their caches in .cache/ make the next run faster.
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { constants, setPriority } from 'node:os'
import { join } from 'node:path'
import { cacheFolder, root } from './prepare.mjs'

/** Starts a tool and passes its output to `print`. Resolves with true if the tool succeeds. */
function start(command, args, env, print) {
  const tool = join(root, 'node_modules/.bin', command)
  const child = spawn(tool, args, { cwd: root, env: { ...process.env, ...env }, shell: process.platform === 'win32' })
  // Tests go first, because they have time limits. The other checks use the time that they leave free.
  if (!['playwright', 'vitest'].includes(command) && child.pid) setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL)
  for (const stream of [child.stdout, child.stderr]) stream.setEncoding('utf8').on('data', print)
  return new Promise((resolve) => child.on('close', (code) => resolve(!code)))
}

/** Prints a tool's output when the tool has finished, so that the output of parallel tools doesn't mix. */
export async function run(title, command, args) {
  const startedAt = Date.now()
  let output = ''
  const isPassed = await start(command, args, {}, (text) => (output += text))
  console.log(`\n── ${title}: ${isPassed ? 'passed' : 'FAILED'} (${Math.round((Date.now() - startedAt) / 1000)} s)\n${output.trim()}`)
  return isPassed
}

/** Prints a tool's output line by line, but only after the `others` have finished. */
async function runAndStream(title, command, args, env, others) {
  let output = `\n── ${title}\n`
  let print = (text) => (output += text)
  const running = start(command, args, env, (text) => print(text))
  await others
  process.stdout.write(output)
  print = (text) => process.stdout.write(text)
  return running
}

const DAY = 86_400_000

/** Creates a folder for one build, and removes old ones that interrupted runs have left behind. */
function createBuildFolder() {
  const cache = cacheFolder('')
  for (const name of readdirSync(cache)) {
    const folder = join(cache, name)
    if (name.startsWith('build-') && statSync(folder).mtimeMs < Date.now() - DAY) rmSync(folder, { recursive: true, force: true })
  }
  return mkdtempSync(join(cache, 'build-'))
}

/**
 * Builds the app and runs the browser tests that the command names. Prints their output after the `others` have finished.
 * Each run has its own build folder, so several can run at the same time. The last build stays in .cache/tested, where
 * `npx playwright test` finds it.
 */
export async function runBrowserTests(others) {
  const folder = createBuildFolder()
  if (!(await run('build', 'vite', ['build', '--outDir', folder, '--logLevel', 'warn']))) return false
  const isPassed = await runAndStream('browser tests', 'playwright', ['test', ...process.argv.slice(2)], { TEST_BUILD: folder }, others)
  const tested = join(cacheFolder('tested'))
  rmSync(tested, { recursive: true })
  renameSync(folder, tested)
  return isPassed
}

/**
 * Returns the cache folder of compiled modules for the unit tests. Its entries refer to other files by name, so it is deleted when a file was
 * added or removed.
 */
function compiledModulesFolder() {
  const files = ['src', 'sandbox'].flatMap((folder) => readdirSync(join(root, folder), { recursive: true })).join('\n')
  const fileList = join(cacheFolder('compiled'), 'files')
  if (!existsSync(fileList) || readFileSync(fileList, 'utf8') !== files) {
    rmSync(cacheFolder('compiled'), { recursive: true })
    writeFileSync(join(cacheFolder('compiled'), 'files'), files)
  }
  return cacheFolder('compiled')
}

async function lint() {
  const isPassed = await run('lint', 'eslint', ['.', '--cache', '--cache-location', '.cache/lint'])
  // An error in one file can be fixed in another, for example a circular import. The cache would still report it.
  if (!isPassed) rmSync(join(root, '.cache/lint'), { force: true })
  return isPassed
}

/** Starts the quick checks in parallel. Returns a promise for each check, which resolves with true if the check succeeds. */
export const quickChecks = () => [
  run('formatting (fix it with npm run format)', 'prettier', [
    '--check',
    '.',
    '--cache',
    '--cache-location',
    '.cache/layout',
    '--log-level',
    'warn',
  ]),
  run('types', 'vue-tsc', ['--noEmit', '-p', '.']),
  lint(),
  run('unit tests', 'vitest', [
    'run',
    '--reporter=minimal',
    '--experimental.fsModuleCache',
    `--experimental.fsModuleCachePath=${compiledModulesFolder()}`,
  ]),
]
