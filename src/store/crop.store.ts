import { defineStore } from 'pinia'
import { useFarmerStore } from './farmer.store'
import { useUserStore } from './user.store'

/** The signed-in enterprise. */
export const useCropStore = defineStore('cropStore', {
  getters: {
    /** Enterprises are verified before they can sign in, so this is true for all of them. */
    isRealName: () => useUserStore().hasCrop,
    cropInfo: () => {
      const { headUrl, companyName, mobile, email, detailAddress } = useFarmerStore().farmerInfo
      const companyAddress = [...useUserStore().userAddress.nameStr, detailAddress].join('')
      return { headUrl, companyName, companyAddress, companyPhone: mobile, email }
    },
  },
})
