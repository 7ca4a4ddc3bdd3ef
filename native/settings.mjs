// What the native projects are told of the settings in .env and .env.local.
import { readFileSync } from 'node:fs'
import { inForce, settings } from '../scripts/settings.mjs'

export const { APP_ID: appId, APP_TEAM: team, APP_SERVER: server } = settings
export const appName = 'Tillmora'
export const brand = '#D80C1E'
export const ground = '#F8F8F8'
/** Links that open the app: tillmora://open?sharePath=/pages/consult/index */
export const linkScheme = 'tillmora'

/** The version that people see, and the number by which the systems and stores order versions. */
export const { version } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'))
export const versionNumber = version.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0)

const addresses = [server, ...inForce.map(([, value]) => value)]
/** Hosts that the app may ask without encryption: those whose address is set with http. */
export const plainHosts = [...new Set(addresses.filter((text) => text?.startsWith('http://')).map((text) => new URL(text).hostname))]

/** Settings with an address that has no host. Only the sandbox answers there, and a phone has none. */
export const unreachable = server ? [] : inForce.filter(([, value]) => value.startsWith('/')).map(([name]) => name)
