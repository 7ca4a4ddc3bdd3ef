import { defineStore } from 'pinia'
import { useUserStore } from './user.store'

export const useGlobalStore = defineStore('globalStore', {
  actions: {
    netWorkError(code: string | number) {
      if (code === '401') useUserStore().tokenError()
    },
  },
})
