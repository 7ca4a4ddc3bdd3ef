import { defineStore } from 'pinia'
import { getStorage, setStorage } from '@/device/storage'

export const useUserStore = defineStore('userStore', {
  state: () => ({
    token: getStorage<string>('token'),
    authorizedToken: getStorage<string>('authorizedToken'),
  }),
  actions: {
    tokenError() {
      this.token = ''
      setStorage('token', '')
    },
  },
})
