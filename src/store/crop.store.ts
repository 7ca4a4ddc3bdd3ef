import { defineStore } from 'pinia'
import { useFarmerStore } from './farmer.store'
import { useUserStore } from './user.store'

/** The enterprise that is signed in. */
export const useCropStore = defineStore('cropStore', {
  getters: {
    /** Enterprises are checked before they can sign in at all. */
    isRealName: () => useUserStore().hasCrop,
    cropInfo: () => {
      const { headUrl, companyName, mobile, email, detailAddress } = useFarmerStore().farmerInfo
      const companyAddress = [...useUserStore().userAddress.nameStr, detailAddress].join('')
      return { headUrl, companyName, companyAddress, companyPhone: mobile, email }
    },
  },
})
