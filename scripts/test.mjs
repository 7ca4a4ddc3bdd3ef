// Types, lint, unit tests, and whole roads through the production build in a real browser.
// Words after "npm test --" go to the roads: npm test -- sign-in
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { findChromium, installPackages, root } from './prepare.mjs'

installPackages()
const chromium = findChromium()
const bin = (name) => join(root, 'node_modules/.bin', name)

/** Runs a tool and shows what it printed when it is done, so that tools side by side don't mix. */
function run(title, command, args, env = {}) {
  const begin = Date.now()
  return new Promise((resolve) => {
    const child = spawn(bin(command), args, { cwd: root, env: { ...process.env, ...env }, shell: process.platform === 'win32' })
    let output = ''
    child.stdout.on('data', (text) => (output += text))
    child.stderr.on('data', (text) => (output += text))
    child.on('close', (code) => {
      console.log(`\n── ${title}: ${code ? 'FAILED' : 'fine'} (${Math.round((Date.now() - begin) / 1000)} s)\n${output.trim()}`)
      resolve(!code)
    })
  })
}

const roads = async () =>
  (await run('build', 'vite', ['build', '--outDir', process.env.TEST_BUILD || '.cache/tested', '--logLevel', 'warn'])) &&
  (await run('roads', 'playwright', ['test', ...process.argv.slice(2)], { CHROMIUM: chromium }))

const results = await Promise.all([
  run('types', 'vue-tsc', ['--noEmit', '-p', '.']),
  run('lint', 'eslint', ['.']),
  run('unit tests', 'vitest', ['run']),
  roads(),
])
process.exitCode = results.every(Boolean) ? 0 : 1
