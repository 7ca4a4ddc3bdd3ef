// What the native projects are told of the settings in .env and .env.local.
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { loadEnv } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const settings = loadEnv('production', root, ['APP_', 'VITE_'])

export const { APP_ID: appId, APP_TEAM: team, APP_SERVER: server } = settings
export const appName = 'Tillmora'
export const brand = '#D80C1E'
export const ground = '#F8F8F8'
/** Links that open the app: tillmora://open?sharePath=/pages/consult/index */
export const linkScheme = 'tillmora'

/** The version that people see, and the number by which the systems and stores order versions. */
export const { version } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'))
export const versionNumber = version.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0)

const environment = `VITE_${settings.VITE_ENV.toUpperCase()}_`
const addresses = Object.entries(settings)
  .filter(([name]) => name.startsWith(environment) || !/^VITE_(DEV|UAT|PROD)_/.test(name))
  .map(([, value]) => value)

/** Hosts that the app may ask without encryption: those whose address is set with http. */
export const plainHosts = [...new Set(addresses.filter((text) => text.startsWith('http://')).map((text) => new URL(text).hostname))]

/** The sandbox has no address of its own that a phone could ask. */
export const needsAddresses = !server && !settings[`${environment}GATEWAY`].startsWith('http')
