// This import makes Vant's components known to the type check of templates.
import 'vant'

/**
 * The import above makes this file a module. Without this block, the interface would be local to
 * the file and would not merge with the global one that types import.meta.env.
 */
declare global {
  interface ImportMetaEnv {
    readonly VITE_ENV: 'dev' | 'uat' | 'prod'
    readonly VITE_CONTRACT_HOSTS: string
    readonly VITE_ACTIVITY_BANNER: string
    readonly VITE_AGREEMENT_SITE: string
    readonly VITE_FINANCE_CLIENT: string
    readonly VITE_FINANCE_KEY: string
    readonly VITE_FINANCE_VECTOR: string
    readonly VITE_ONE_TAP_ANDROID: string
    readonly VITE_ONE_TAP_IOS: string
    readonly VITE_ARTICLE_MINI_PROGRAM: string
    readonly VITE_INSURANCE_MINI_PROGRAM: string
    readonly VITE_CREDIT_MINI_PROGRAM: string
    readonly VITE_APP_STORE_PAGE: string
    readonly VITE_GEOCODER: string
    readonly VITE_GEOCODER_KEY: string
    readonly VITE_SERVICE_PHONE: string
    readonly VITE_LAND_CONTACT: string
    readonly VITE_LAND_CONTACT_PHONE: string
    readonly VITE_FILING: string
    /**
     * Matches 3 × 4 = 12 names, such as VITE_UAT_GATEWAY, so a name put together from these parts
     * has the type string.
     */
    readonly [setting: `VITE_${'DEV' | 'UAT' | 'PROD'}_${'GATEWAY' | 'WAREHOUSE_PAGES' | 'PICTURES' | 'LOGISTICS'}`]: string
  }
}
