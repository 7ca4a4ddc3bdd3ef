// Creates both native projects twice, as `npm run android` and `npm run ios` do, and checks their content.
import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { permissions } from '../native/permissions.mjs'
import { root } from './prepare.mjs'

/**
 * The Java paths expected below spell this id as folders, example/check/app, so change both
 * together.
 */
const id = 'example.check.app'
const host = 'gateway.check.example'
/**
 * These values come after `process.env`, so they win over the caller's own.
 */
const env = { ...process.env, APP_ID: id, VITE_ENV: 'prod', VITE_PROD_GATEWAY: `http://${host}/` }

/** Creates a project and returns its files by path. */
function createProject(system) {
  // Throws if the script exits with an error, which ends the whole check.
  execFileSync(process.execPath, ['scripts/native.mjs', system], { cwd: root, env, stdio: 'inherit' })
  const project = join(root, system)
  const files = readdirSync(project, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile())
  // Reads the contents at once, because the next run replaces the folder. The keys are relative to
  // the project, such as app/build.gradle.
  return new Map(
    files.map(({ parentPath, name }) => join(parentPath, name)).map((path) => [path.slice(project.length + 1), readFileSync(path)]),
  )
}

function check(system, webFolder, expected) {
  const files = createProject(system)
  const getNativeFiles = (all) =>
    Object.fromEntries([...all].filter(([path]) => !path.startsWith(webFolder)).map(([path, content]) => [path, String(content)]))
  // The second run finds the first one's project and takes its kept files over, so this also
  // covers what is carried along.
  assert.deepEqual(getNativeFiles(createProject(system)), getNativeFiles(files), `${system}: the second run creates a different project`)

  // For src="/assets/a.js", `script` is assets/a.js. Without a match it is undefined, and the '?'
  // below makes the assertion fail with its message instead of an error from `join`.
  const [, script] = /src="\/(assets\/.*?\.js)"/.exec(files.get(join(webFolder, 'index.html'))) ?? []
  assert(files.has(join(webFolder, script ?? '?')), `${system}: the app is missing`)
  // Searches the whole web folder, because the build decides which file holds the gateway's
  // address.
  assert(
    [...files].some(([path, content]) => path.startsWith(webFolder) && content.includes(`http://${host}/`)),
    `${system}: the app has other settings`,
  )
  for (const [path, texts] of Object.entries(expected)) {
    // A missing file gives undefined and fails like a missing text.
    for (const text of texts) assert(files.get(path)?.includes(text), `${system}: ${path} lacks ${text}`)
  }
  console.log(`${system}: everything is in it`)
}

// '${applicationId}' is in plain quotes because the manifest must contain it literally, as a
// placeholder for Gradle.
check('android', 'app/src/main/assets/public', {
  'app/build.gradle': [`applicationId "${id}"`],
  // The file provider gives the phone's installer access to a downloaded update.
  'app/src/main/AndroidManifest.xml': [...permissions.flatMap(({ android }) => android), '${applicationId}.fileprovider'],
  'app/src/main/res/xml/file_paths.xml': ['<cache-path name="my_cache_images" path="." />'],
  'app/src/main/res/xml/network.xml': [host],
  'app/src/main/assets/capacitor.config.json': ['"errorPath": "outdated.html"'],
  'app/src/main/assets/public/outdated.html': ['更新手机系统'],
  'app/src/main/java/example/check/app/PhonePermissions.java': [`package ${id};`],
  'app/src/main/java/example/check/app/PhoneInstaller.java': [`package ${id};`],
})
// Info.plist must name each permission's iOS keys and also its purpose.
check('ios', 'App/App/public', {
  'App/App/SceneDelegate.swift': ['class MainFrameViewController:', 'rootViewController = MainFrameViewController()'],
  'App/App.xcodeproj/project.pbxproj': [`PRODUCT_BUNDLE_IDENTIFIER = ${id};`],
  'App/App/Info.plist': [host, ...permissions.flatMap(({ ios, purpose }) => ios.flatMap((key) => [key, purpose]))],
})
