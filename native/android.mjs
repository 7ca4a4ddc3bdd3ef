// What the generated Android project gets of ours.
import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { edit, fill, write } from './files.mjs'
import { permissions } from './permissions.mjs'
import { foreground } from './pictures.mjs'
import { appId, brand, ground, linkScheme, plainHosts, server, version, versionNumber } from './settings.mjs'

/** What Android Studio and Gradle leave in the project for themselves. */
export const kept = ['.gradle', '.idea', 'local.properties', 'build', 'app/build']

export function finish(project) {
  const main = join(project, 'app/src/main')
  const res = join(main, 'res')

  // The oldest Android on which codes can be scanned.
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
    // A session stays on the phone on which it began.
    ['android:allowBackup="true"', 'android:allowBackup="false"\n        android:dataExtractionRules="@xml/transfer"'],
    ['android:supportsRtl="true"', 'android:localeConfig="@xml/languages"\n        android:networkSecurityConfig="@xml/network"'],
    // The app is made for a phone held upright.
    ['android:launchMode="singleTask"', 'android:launchMode="singleTask"\n            android:screenOrientation="portrait"'],
    ['        </activity>', `${opensLinks}        </activity>`],
    ['    <uses-permission', `${asked}    <uses-permission`],
  ])
}

const asked = permissions
  .flatMap(({ android }) => android)
  .map((name) => `    <uses-permission android:name="android.permission.${name}" />\n`)
  .join('')

const opensLinks = `\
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

/** Since Android 12 a new phone takes over what an app may not put into backups, unless each kind of it is named here. */
const transfer = `\
<?xml version="1.0" encoding="utf-8"?>
<data-extraction-rules>
    <device-transfer>
${['root', 'file', 'database', 'sharedpref', 'external'].map((kind) => `        <exclude domain="${kind}" path="." />\n`).join('')}\
    </device-transfer>
</data-extraction-rules>
`
