// Addresses of the backend in each environment. They come from the settings in .env. A build contains only those of its own environment
// and the picture host of "uat"; all others are undefined (see `envPrefix` in vite.config.ts).

const settings = import.meta.env

export type EnvironmentName = 'dev' | 'uat' | 'prod'

/** Gateway origins by environment, each ending in "/". */
export const envMatch: Record<EnvironmentName, string> = {
  dev: settings.VITE_DEV_GATEWAY,
  uat: settings.VITE_UAT_GATEWAY,
  prod: settings.VITE_PROD_GATEWAY,
}
/** Pages of the warehouse platform. */
export const dopraMatch: Record<EnvironmentName, string> = {
  dev: settings.VITE_DEV_WAREHOUSE_PAGES,
  uat: settings.VITE_UAT_WAREHOUSE_PAGES,
  prod: settings.VITE_PROD_WAREHOUSE_PAGES,
}
/** Picture hosts, without a trailing "/". */
export const envPicMatch: Record<EnvironmentName, string> = {
  dev: settings.VITE_DEV_PICTURES,
  uat: settings.VITE_UAT_PICTURES,
  prod: settings.VITE_PROD_PICTURES,
}
export const logisticsMatch: Record<EnvironmentName, string> = {
  dev: settings.VITE_DEV_LOGISTICS,
  uat: settings.VITE_UAT_LOGISTICS,
  prod: settings.VITE_PROD_LOGISTICS,
}
export const financeMatch: Record<EnvironmentName, string> = {
  dev: `${envMatch.dev}gw/finance-platform/`,
  uat: `${envMatch.uat}gw/finance-platform/`,
  prod: `${envMatch.prod}gw/finance-platform/`,
}

export const appEnv: EnvironmentName = settings.VITE_ENV
export const baseUrl = `${envMatch[appEnv]}gw/`
export const financeBaseUrl = financeMatch[appEnv]
export const dopraBaseUrl = dopraMatch[appEnv]
export const picUrl = envPicMatch[appEnv]
export const logisticsUrl = logisticsMatch[appEnv]

/** Hosts, separated by spaces, whose contract pages the app may open. The gateway and the picture host are always allowed. */
export const contractHosts = settings.VITE_CONTRACT_HOSTS

/** The picture at the top of the page about the voucher campaign. */
export const activityBanner = settings.VITE_ACTIVITY_BANNER

/** The agreement site is the same in every environment. */
export const agreementSite = settings.VITE_AGREEMENT_SITE

/** Contact data of the customer service. */
export const customer = { telephoneNo: settings.VITE_SERVICE_PHONE }
