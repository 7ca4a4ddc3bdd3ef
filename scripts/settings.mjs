// The settings of .env and .env.local, and whether a build can work with them.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseEnv } from 'node:util'
import { loadEnv } from 'vite'
import { root } from './prepare.mjs'

export const settings = loadEnv('production', root, ['APP_', 'VITE_'])
const environment = `VITE_${settings.VITE_ENV.toUpperCase()}_`

/** Name and value of each that the app reads: not the addresses of the other environments. */
export const inForce = Object.entries(settings).filter(([name]) => name.startsWith(environment) || /^VITE_(?!(DEV|UAT|PROD)_)/.test(name))

/** Refuses what can't work, and tells what is still missing for a real backend. */
export function checkSettings() {
  if (!['dev', 'uat', 'prod'].includes(settings.VITE_ENV)) throw new Error(`VITE_ENV is "${settings.VITE_ENV}", not dev, uat or prod.`)
  const gateway = settings[`${environment}GATEWAY`]
  if (!/^(https?:\/)?\/(.*\/)?$/.test(gateway)) {
    throw new Error(`${environment}GATEWAY is "${gateway}". It has to be a whole address with a "/" at its end.`)
  }
  const sandbox = parseEnv(readFileSync(join(root, '.env'), 'utf8'))
  const open = inForce.filter(([name, value]) => name !== 'VITE_ENV' && (!value || value === sandbox[name])).map(([name]) => name)
  if (open.length === inForce.length - 1) console.log('All settings are the sandbox’s. A real backend needs its own: see the README.')
  else if (open.length) console.log(`Empty or still the sandbox’s: ${open.join(', ')}.`)
}
