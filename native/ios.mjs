// Adds our settings and native code to the iOS project that Capacitor has generated.
import { readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { edit, fill, write } from './files.mjs'
import { permissions } from './permissions.mjs'
import { iosIcon, launchScreen } from './pictures.mjs'
import { appId, linkScheme, plainHosts, team, version, versionNumber } from './settings.mjs'

/** Xcode's files for the current user, which are kept when the project is created again. */
export const keptFiles = ['App/App.xcodeproj/xcuserdata', 'App/App.xcodeproj/project.xcworkspace/xcuserdata']

export function configureProject(project) {
  const app = join(project, 'App/App')

  edit(join(app, 'Info.plist'), [
    ['<string>en</string>', '<string>zh-Hans</string>'],
    // The app supports portrait only.
    ['\t\t<string>UIInterfaceOrientationLandscapeLeft</string>\n\t\t<string>UIInterfaceOrientationLandscapeRight</string>\n', ''],
    ['</dict>\n</plist>', `${plistEntries(ownInfo)}</dict>\n</plist>`],
  ])

  // A new file would have to be listed in the Xcode project, so our view controller goes into this existing one.
  edit(join(app, 'SceneDelegate.swift'), [
    ['import Capacitor\n', fill('ios/MainFrameViewController.swift')],
    ['= CAPBridgeViewController()', '= MainFrameViewController()'],
  ])

  edit(join(project, 'App/App.xcodeproj/project.pbxproj'), [
    ['MARKETING_VERSION = 1.0;', `MARKETING_VERSION = ${version};`],
    ['CURRENT_PROJECT_VERSION = 1;', `CURRENT_PROJECT_VERSION = ${versionNumber};\n\t\t\t\tDEVELOPMENT_TEAM = "${team}";`],
    // The oldest iOS that supports all features the code uses.
    ['IPHONEOS_DEPLOYMENT_TARGET = 15.0;', 'IPHONEOS_DEPLOYMENT_TARGET = 15.4;'],
    ['TARGETED_DEVICE_FAMILY = "1,2";', 'TARGETED_DEVICE_FAMILY = 1;'],
    ['developmentRegion = en;', 'developmentRegion = "zh-Hans";'],
    ['knownRegions = (\n\t\t\t\ten,', 'knownRegions = (\n\t\t\t\t"zh-Hans",'],
    ...listed('PrivacyInfo.xcprivacy'),
  ])
  write(join(app, 'PrivacyInfo.xcprivacy'), fill('ios/PrivacyInfo.xcprivacy'))

  write(join(app, 'Assets.xcassets/AppIcon.appiconset/AppIcon-512@2x.png'), iosIcon())
  const splash = join(app, 'Assets.xcassets/Splash.imageset')
  for (const file of readdirSync(splash)) rmSync(join(splash, file))
  write(join(splash, 'launch.png'), launchScreen())
  const images = [{ idiom: 'universal', filename: 'launch.png' }]
  write(join(splash, 'Contents.json'), JSON.stringify({ images, info: { version: 1, author: 'xcode' } }))
}

const ownInfo = {
  CFBundleLocalizations: ['zh-Hans'],
  CFBundleURLTypes: [{ CFBundleURLName: appId, CFBundleURLSchemes: [linkScheme] }],
  UIUserInterfaceStyle: 'Light',
  ...Object.fromEntries(permissions.flatMap(({ ios, purpose }) => ios.map((key) => [key, purpose]))),
  ...(plainHosts.length && {
    NSAppTransportSecurity: {
      // Needed for numeric IP addresses, which can't be listed as exception domains below.
      NSAllowsLocalNetworking: true,
      NSExceptionDomains: Object.fromEntries(plainHosts.map((host) => [host, { NSExceptionAllowsInsecureHTTPLoads: true }])),
    },
  }),
}

function toPlist(value) {
  if (value === true) return '<true/>'
  if (typeof value === 'string') return `<string>${value}</string>`
  if (Array.isArray(value)) return `<array>${value.map(toPlist).join('')}</array>`
  return `<dict>\n${plistEntries(value)}\t</dict>`
}

const plistEntries = (dictionary) =>
  Object.entries(dictionary)
    .map(([key, value]) => `\t<key>${key}</key>\n\t${toPlist(value)}\n`)
    .join('')

/** Xcode includes a file in the app only if the project lists it in four places. The entries are added next to existing ones. */
function listed(name) {
  const file = 'A11A00000000000000000001'
  const use = 'A11A00000000000000000002'
  return [
    ['/* End PBXBuildFile section */', `\t\t${use} = {isa = PBXBuildFile; fileRef = ${file}; };\n/* End PBXBuildFile section */`],
    [
      '/* End PBXFileReference section */',
      `\t\t${file} = {isa = PBXFileReference; lastKnownFileType = text.xml; path = ${name}; sourceTree = "<group>"; };\n` +
        '/* End PBXFileReference section */',
    ],
    ['/* Info.plist */,\n', `/* Info.plist */,\n\t\t\t\t${file} /* ${name} */,\n`],
    ['/* public in Resources */,\n', `/* public in Resources */,\n\t\t\t\t${use} /* ${name} in Resources */,\n`],
  ]
}
