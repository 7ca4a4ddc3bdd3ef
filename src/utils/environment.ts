// Where the backend is. One row of addresses for each environment, all of them settings of the build, which holds only the row in
// force: `envPrefix` in vite.config.ts leaves out the others, but for the picture host of "uat".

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

/** Where contracts are kept and signed, beside the gateway and the picture host. */
export const contractHosts = settings.VITE_CONTRACT_HOSTS

/** The picture over the activity for sellers who bring grain. */
export const activityBanner = settings.VITE_ACTIVITY_BANNER

/** The agreement site is the same in every environment. */
export const agreementSite = settings.VITE_AGREEMENT_SITE

/** Customer service by phone. */
export const customer = { telephoneNo: settings.VITE_SERVICE_PHONE }
