// The settings of .env and .env.local that the native projects need.
import { readFileSync } from 'node:fs'
import { appSettings, settings } from '../scripts/settings.mjs'

export const { APP_ID: appId, APP_TEAM: team, APP_SERVER: server } = settings
export const appName = 'Tillmora'
export const brand = '#D80C1E'
export const ground = '#F8F8F8'
/** Links that open the app: tillmora://open?sharePath=/pages/consult/index */
export const linkScheme = 'tillmora'

/** The version that users see. `versionNumber` is the integer by which Android, iOS and the stores compare versions. */
export const { version } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'))
export const versionNumber = version.split('.').reduce((sum, part) => sum * 1000 + Number(part), 0)

const addresses = [server, ...appSettings.map(([, value]) => value)]
/** Hosts that the app may access without encryption: those whose setting starts with http://. */
export const plainHosts = [...new Set(addresses.filter((text) => text?.startsWith('http://')).map((text) => new URL(text).hostname))]

/** Settings whose address has no host. They work only with the sandbox's server, which a phone doesn't have. */
export const unreachable = server ? [] : appSettings.filter(([, value]) => value.startsWith('/')).map(([name]) => name)
