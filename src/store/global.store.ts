// Data of the whole app besides the session: the backend's settings, the phone's permissions, a scanned code.
import { defineStore } from 'pinia'
import { connectSession } from '@/api/common/request'
import { getAdviserConfig, getMiniConfig, getSignConfig } from '@/api/basics'
import type { ConfigEntry } from '@/api/basics'
import { system } from '@/device/platform'
import { getStorage, setStorage } from '@/device/storage'
import { toast } from '@/utils/feedback'
import { promptSignIn } from '@/utils/promptSignIn'
import { onResetAccount } from './resetAccount'
import { useThemeStore } from './theme.store'
import { useUserStore } from './user.store'

/** `carmer` is the camera: the phone's stored answers have this spelling. */
export type PermissionKind = 'carmer' | 'album' | 'location' | 'record' | 'call'
/** 0: not asked yet, or denied this time; 1: granted; -1: denied for good. */
export type PermissionAnswer = -1 | 0 | 1

/** The query of the link in a scanned code. */
export interface ScannedLinkQuery {
  consultantId?: string
  scanCode?: string
  [field: string]: unknown
}

const OFF = '0'

export const useGlobalStore = defineStore('globalStore', {
  state: () => ({
    scanInfo: null as ScannedLinkQuery | null,
    configEntries: [] as ConfigEntry[],
    /** The backend's settings by key. "1" means on. */
    config: {
      audit_flag: OFF,
      bank_card_flag: OFF,
      shop: OFF,
      openDopra: OFF,
      openDopraContract: OFF,
      openRsMobile: OFF,
      openAppFinance: OFF,
      openAppletFinance: OFF,
    } as Record<string, string | undefined>,
    /** Which parts of the adviser programme the user may open. If a flag is empty, the app hides the menu entry for that part. */
    adviserConfig: { signFlag: '', adviserFlag: '' } as { signFlag: unknown; adviserFlag: unknown },
    permissions: { carmer: 0, album: 0, location: 0, record: 0, call: 0 } as Record<PermissionKind, PermissionAnswer>,
  }),

  getters: {
    realNameSwitch: () => true,
    bankCardSwitch: () => true,
    shopSwitch: ({ config }) => config.shop === '1',
    dopraSwitch: ({ config }) => config.openDopra === '1',
    dopraContractSwitch: ({ config }) => config.openDopraContract === '1',
    financeSwitch: ({ config }) => system !== 'ios' || config.openAppFinance === '1',
  },

  actions: {
    /** Loads the backend's settings once. Several parts of the app need them at the start. */
    async initConfig(): Promise<ConfigEntry[]> {
      if (this.configEntries.length) return this.configEntries
      const { data } = await getMiniConfig()
      if (data) {
        this.configEntries = data
        this.config = Object.fromEntries(data.map(({ configKey, configValue }) => [configKey, configValue]))
      }
      useThemeStore().changeGrey(this.config.isGrey === '1')
      return this.configEntries
    },

    async initSignConfig() {
      const { data: signFlag } = await getSignConfig()
      const { data } = await getAdviserConfig()
      this.adviserConfig = { signFlag, adviserFlag: data?.configFlag }
    },

    queryPermission() {
      for (const kind of Object.keys(this.permissions) as PermissionKind[]) {
        this.permissions[kind] = getStorage<PermissionAnswer>(`${kind}_permission`) || 0
      }
    },

    setPermission(kind: PermissionKind, answer: PermissionAnswer) {
      this.permissions[kind] = answer
      setStorage(`${kind}_permission`, answer)
    },

    /** Handles an expired session, code "401". */
    netWorkError(code: string | number) {
      const user = useUserStore()
      if (code !== '401' || !(user.token || user.authorizedToken)) return
      user.tokenError()
      promptSignIn('登录已过期，请重新登录')
    },
  },
})

connectSession({
  onSessionEnd(code) {
    if (String(code) === '401') return useGlobalStore().netWorkError(code)
    useUserStore().tokenError()
    setTimeout(() => toast('当前登录企业已停用，请重新登录！', 3000), 300)
  },
})

onResetAccount(() => {
  useGlobalStore().adviserConfig = { signFlag: '', adviserFlag: '' }
})
