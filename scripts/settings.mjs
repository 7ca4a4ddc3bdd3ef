// Reads the settings of .env and .env.local, and checks whether a build can work with them.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import { loadEnv } from 'vite'
import { root } from './prepare.mjs'

export const settings = loadEnv('production', root, ['APP_', 'VITE_'])
const environmentPrefix = `VITE_${settings.VITE_ENV.toUpperCase()}_`

/**
 * Names and values of the settings that are built into the app. The addresses of other environments aren't among them, except one
 * picture host: all environments load the icons of two banks from there.
 */
export const appSettings = Object.entries(settings).filter(
  ([name]) => name.startsWith(environmentPrefix) || name === 'VITE_UAT_PICTURES' || /^VITE_(?!(DEV|UAT|PROD)_)/.test(name),
)

/** Settings with the addresses of pages that the app shows in frames. */
const frameSettings = [
  `${environmentPrefix}GATEWAY`,
  `${environmentPrefix}WAREHOUSE_PAGES`,
  `${environmentPrefix}LOGISTICS`,
  'VITE_AGREEMENT_SITE',
]

/** The app appends paths to these URLs. If one had the wrong format, the app would request wrong URLs without any error message. */
const addressFormats = [
  [`${environmentPrefix}GATEWAY`, /^(https?:\/)?\/(.*\/)?$/, 'a whole address with a "/" at its end'],
  [
    `${environmentPrefix}WAREHOUSE_PAGES`,
    /^$|#\/.*[^/]$/,
    'the address up to "#/pages", in quotes: without quotes, everything after the "#" is lost',
  ],
  ['VITE_AGREEMENT_SITE', /^$|\/$/, 'an address with a "/" at its end'],
  ['VITE_GEOCODER', /^$|\/$/, 'an address with a "/" at its end'],
]

/** Throws an error for invalid settings, and prints which ones a real backend still needs. */
export function checkSettings() {
  if (!['dev', 'uat', 'prod'].includes(settings.VITE_ENV)) throw new Error(`VITE_ENV is "${settings.VITE_ENV}", not dev, uat or prod.`)
  for (const [name, format, rule] of addressFormats) {
    if (!format.test(settings[name])) throw new Error(`${name} is "${settings[name]}". It has to be ${rule}.`)
  }
  const sandbox = parseEnv(readFileSync(join(root, '.env'), 'utf8'))
  const unset = appSettings.filter(([name, value]) => name !== 'VITE_ENV' && (!value || value === sandbox[name])).map(([name]) => name)
  if (unset.length === appSettings.length - 1) console.log('All settings are the sandbox’s. A real backend needs its own: see the README.')
  else {
    if (unset.length) console.log(`Empty or still the sandbox’s: ${unset.join(', ')}.`)
    const sameHost = frameSettings.filter((name) => settings[name].startsWith('/'))
    if (sameHost.length) {
      console.warn(
        `On the app’s own host: ${sameHost.join(', ')}. Pages shown from there can read the user’s session; give them another host.`,
      )
    }
  }
}
