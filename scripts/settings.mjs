// The settings of .env and .env.local, and whether a build can work with them.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import { loadEnv } from 'vite'
import { root } from './prepare.mjs'

export const settings = loadEnv('production', root, ['APP_', 'VITE_'])
const environment = `VITE_${settings.VITE_ENV.toUpperCase()}_`

/** Name and value of each that the app reads: not the addresses of the other environments, but for two pictures that all take from one host. */
export const inForce = Object.entries(settings).filter(
  ([name]) => name.startsWith(environment) || name === 'VITE_UAT_PICTURES' || /^VITE_(?!(DEV|UAT|PROD)_)/.test(name),
)

/** Where the pages come from that the app shows inside itself. */
const framed = [`${environment}GATEWAY`, `${environment}WAREHOUSE_PAGES`, `${environment}LOGISTICS`, 'VITE_AGREEMENT_SITE']

/** What the app joins with more text, and would join wrongly in silence. */
const shapes = [
  [`${environment}GATEWAY`, /^(https?:\/)?\/(.*\/)?$/, 'a whole address with a "/" at its end'],
  [`${environment}WAREHOUSE_PAGES`, /^$|#\/.*[^/]$/, 'the address up to "#/pages", in quotes: without them all after the "#" is lost'],
  ['VITE_AGREEMENT_SITE', /^$|\/$/, 'an address with a "/" at its end'],
  ['VITE_GEOCODER', /^$|\/$/, 'an address with a "/" at its end'],
]

/** Refuses what can't work, and tells what is still missing for a real backend. */
export function checkSettings() {
  if (!['dev', 'uat', 'prod'].includes(settings.VITE_ENV)) throw new Error(`VITE_ENV is "${settings.VITE_ENV}", not dev, uat or prod.`)
  for (const [name, shape, rule] of shapes) {
    if (!shape.test(settings[name])) throw new Error(`${name} is "${settings[name]}". It has to be ${rule}.`)
  }
  const sandbox = parseEnv(readFileSync(join(root, '.env'), 'utf8'))
  const open = inForce.filter(([name, value]) => name !== 'VITE_ENV' && (!value || value === sandbox[name])).map(([name]) => name)
  if (open.length === inForce.length - 1) console.log('All settings are the sandbox’s. A real backend needs its own: see the README.')
  else {
    if (open.length) console.log(`Empty or still the sandbox’s: ${open.join(', ')}.`)
    const own = framed.filter((name) => settings[name].startsWith('/'))
    if (own.length) {
      console.warn(`On the app’s own host: ${own.join(', ')}. Pages shown from there can read the user’s session; give them another host.`)
    }
  }
}
