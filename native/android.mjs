// Adds our settings and native code to the Android project that Capacitor has generated.
import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { edit, fill, write } from './files.mjs'
import { permissions } from './permissions.mjs'
import { foreground } from './pictures.mjs'
import { appId, brand, ground, linkScheme, plainHosts, server, version, versionNumber } from './settings.mjs'

/** Files of Android Studio and Gradle, which are kept when the project is created again. */
export const keptFiles = ['.gradle', '.idea', 'local.properties', 'build', 'app/build']

export function configureProject(project) {
  const main = join(project, 'app/src/main')
  const res = join(main, 'res')

  // The barcode scanner needs Android 8 (API level 26).
  edit(join(project, 'variables.gradle'), [['minSdkVersion = 24', 'minSdkVersion = 26']])
  edit(join(project, 'app/build.gradle'), [
    ['versionCode 1', `versionCode ${versionNumber}`],
    ['versionName "1.0"', `versionName "${version}"`],
  ])

  for (const name of readdirSync(new URL('android', import.meta.url)).filter((file) => file.endsWith('.java'))) {
    write(join(main, 'java', ...appId.split('.'), name), fill(`android/${name}`, { APP_ID: appId }))
  }

  if (!server) {
    write(join(main, 'assets/public/outdated.html'), fill('android/outdated.html'))
    const config = join(main, 'assets/capacitor.config.json')
    write(config, JSON.stringify({ ...JSON.parse(readFileSync(config, 'utf8')), server: { errorPath: 'outdated.html' } }, null, 2))
  }

  for (const folder of readdirSync(res)) if (/^drawable|^mipmap-.*dpi$/.test(folder)) rmSync(join(res, folder), { recursive: true })
  rmSync(join(res, 'values/ic_launcher_background.xml'))
  write(join(res, 'mipmap-xxxhdpi/ic_launcher_foreground.png'), foreground())
  write(join(res, 'drawable/launch_icon.xml'), fill('android/launch_icon.xml'))
  write(join(res, 'values/styles.xml'), fill('android/styles.xml', { GROUND: ground, BRAND: brand }))
  write(join(res, 'xml/languages.xml'), languages)
  write(join(res, 'xml/network.xml'), network)
  write(join(res, 'xml/transfer.xml'), transfer)

  edit(join(main, 'AndroidManifest.xml'), [
    // Keeps the user's session out of backups and of the transfer to a new phone.
    ['android:allowBackup="true"', 'android:allowBackup="false"\n        android:dataExtractionRules="@xml/transfer"'],
    ['android:supportsRtl="true"', 'android:localeConfig="@xml/languages"\n        android:networkSecurityConfig="@xml/network"'],
    // The app supports portrait only.
    ['android:launchMode="singleTask"', 'android:launchMode="singleTask"\n            android:screenOrientation="portrait"'],
    ['        </activity>', `${linkFilter}        </activity>`],
    ['    <uses-permission', `${permissionEntries}    <uses-permission`],
  ])
}

const permissionEntries = permissions
  .flatMap(({ android }) => android)
  .map((name) => `    <uses-permission android:name="android.permission.${name}" />\n`)
  .join('')

const linkFilter = `\
            <intent-filter>
                <action android:name="android.intent.action.VIEW" />
                <category android:name="android.intent.category.DEFAULT" />
                <category android:name="android.intent.category.BROWSABLE" />
                <data android:scheme="${linkScheme}" />
            </intent-filter>

`

const languages = `\
<?xml version="1.0" encoding="utf-8"?>
<locale-config xmlns:android="http://schemas.android.com/apk/res/android">
    <locale android:name="zh-CN" />
</locale-config>
`

const network = `\
<?xml version="1.0" encoding="utf-8"?>
<network-security-config>
    <base-config cleartextTrafficPermitted="false" />
${plainHosts.map((host) => `    <domain-config cleartextTrafficPermitted="true"><domain>${host}</domain></domain-config>\n`).join('')}\
</network-security-config>
`

/** Since Android 12, data are transferred to a new phone even if backups are forbidden. To prevent it, each kind must be listed. */
const transfer = `\
<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
    <device-transfer>
${['root', 'file', 'database', 'sharedpref', 'external'].map((kind) => `        <exclude domain="${kind}" path="." />\n`).join('')}\
    </device-transfer>
</data-extraction-rules>
`
