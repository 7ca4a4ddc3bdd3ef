// What the whole app shares besides the session: the backend's switches, the phone's permissions, a scanned code.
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

export type PermissionKind = 'carmer' | 'album' | 'location' | 'record' | 'call'
/** 0 not asked yet, or refused this time; 1 granted; -1 refused for good. */
export type PermissionAnswer = -1 | 0 | 1

/** What the link of a scanned code carried. */
export interface ScanEntry {
  consultantId?: string
  scanCode?: string
  [field: string]: unknown
}

const off = '0'

export const useGlobalStore = defineStore('globalStore', {
  state: () => ({
    scanInfo: null as ScanEntry | null,
    configEntries: [] as ConfigEntry[],
    /** The backend's settings by key, "1" for on. */
    config: {
      audit_flag: off,
      bank_card_flag: off,
      shop: off,
      openDopra: off,
      openDopraContract: off,
      openRsMobile: off,
      openAppFinance: off,
      openAppletFinance: off,
    } as Record<string, string | undefined>,
    /** Empty texts hide the entries of the adviser programme. */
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
    /** The backend's settings in full. Several parts of the app want them as it starts; they are asked for once. */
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

    /** An expired session. */
    netWorkError(code: string | number) {
      const user = useUserStore()
      if (code !== '401' || !(user.token || user.authorizedToken)) return
      user.tokenError()
      promptSignIn('登录已过期，请重新登录')
    },
  },
})

connectSession({
  onEnd(code) {
    if (String(code) === '401') return useGlobalStore().netWorkError(code)
    useUserStore().tokenError()
    setTimeout(() => toast('当前登录企业已停用，请重新登录！', 3000), 300)
  },
})

onResetAccount(() => {
  useGlobalStore().adviserConfig = { signFlag: '', adviserFlag: '' }
})
