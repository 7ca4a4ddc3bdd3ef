// Layout, types, lint and unit tests. What they keep in .cache/ makes the next run quicker.
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { cacheFolder, root } from './prepare.mjs'

/** Starts a tool, and hands on what it prints. Resolves with whether it found nothing. */
function start(command, args, env, print) {
  const tool = join(root, 'node_modules/.bin', command)
  const child = spawn(tool, args, { cwd: root, env: { ...process.env, ...env }, shell: process.platform === 'win32' })
  for (const stream of [child.stdout, child.stderr]) stream.setEncoding('utf8').on('data', print)
  return new Promise((resolve) => child.on('close', (code) => resolve(!code)))
}

/** Shows what a tool printed when it is done, so that tools side by side don't mix. */
export async function run(title, command, args) {
  const begin = Date.now()
  let output = ''
  const fine = await start(command, args, {}, (text) => (output += text))
  console.log(`\n── ${title}: ${fine ? 'fine' : 'FAILED'} (${Math.round((Date.now() - begin) / 1000)} s)\n${output.trim()}`)
  return fine
}

/** Shows what a long tool prints as it comes, once the `others` are done. */
async function runInSight(title, command, args, env, others) {
  let output = `\n── ${title}\n`
  let print = (text) => (output += text)
  const running = start(command, args, env, (text) => print(text))
  await others
  process.stdout.write(output)
  print = (text) => process.stdout.write(text)
  return running
}

const DAY = 86_400_000

/** A folder for one build. Also removes those that interrupted runs left behind. */
function buildFolder() {
  const cache = cacheFolder('')
  for (const name of readdirSync(cache)) {
    const folder = join(cache, name)
    if (name.startsWith('build-') && statSync(folder).mtimeMs < Date.now() - DAY) rmSync(folder, { recursive: true, force: true })
  }
  return mkdtempSync(join(cache, 'build-'))
}

/**
 * Builds the app and runs the browser tests that the command names. Prints their output once the `others` are done.
 * Each run has its own build folder, so that several can run at once. The last build stays in .cache/tested, where
 * `npx playwright test` finds it.
 */
export async function runBrowserTests(others) {
  const folder = buildFolder()
  if (!(await run('build', 'vite', ['build', '--outDir', folder, '--logLevel', 'warn']))) return false
  const isPassed = await runInSight('browser tests', 'playwright', ['test', ...process.argv.slice(2)], { TEST_BUILD: folder }, others)
  const tested = join(cacheFolder('tested'))
  rmSync(tested, { recursive: true })
  renameSync(folder, tested)
  return isPassed
}

/** Where unit tests keep what they have compiled. It names the files it imports, so all of it goes when one has come or gone. */
function compiled() {
  const files = ['src', 'sandbox'].flatMap((folder) => readdirSync(join(root, folder), { recursive: true })).join('\n')
  const known = join(cacheFolder('compiled'), 'files')
  if (!existsSync(known) || readFileSync(known, 'utf8') !== files) {
    rmSync(cacheFolder('compiled'), { recursive: true })
    writeFileSync(join(cacheFolder('compiled'), 'files'), files)
  }
  return cacheFolder('compiled')
}

async function lint() {
  const fine = await run('lint', 'eslint', ['.', '--cache', '--cache-location', '.cache/lint'])
  // What it found in a file may be mended in another one, as circles of imports are.
  if (!fine) rmSync(join(root, '.cache/lint'), { force: true })
  return fine
}

/** Side by side, each with whether it found nothing. */
export const quickChecks = () => [
  run('layout (npm run format mends it)', 'prettier', [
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
    `--experimental.fsModuleCachePath=${compiled()}`,
  ]),
]
