// The signed-in user's record, and the data that the bank-card pages share.
import { defineStore } from 'pinia'
import { bindFarmerAdviser, getFarmerAdviser } from '@/api/adviser'
import type { Adviser } from '@/api/adviser'
import request from '@/api/common/request'
import { queryInfoByPage } from '@/api/home'
import type { Article } from '@/api/home'
import { seasons } from '@/api/user'
import type { BankBranch, Season, UserRecord } from '@/api/user'
import { ColumnType, TerminalType, UserType } from '@/utils/enums'
import { listOrEmpty, recordOrNull, recordToShow } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { useHomeStore } from './home.store'
import { onResetAccount } from './resetAccount'
import { useUserStore } from './user.store'

export interface FarmerInfo extends UserRecord {
  /** The object URL of the portrait, see `getHeadImg`. */
  headUrl?: string
}

export const useFarmerStore = defineStore('farmerStore', {
  state: () => ({
    /** The last portrait that was loaded: its file id and object URL. */
    portrait: { id: '', url: '' },
    /** Whether the farmer's record is complete. */
    isComplete: false,
    /** The farmer's adviser, after `getConsultant` has loaded them. */
    consultant: null as Adviser | null,
    aboutList: [] as Article[],
    seasonsList: [] as Season[],
    /** The bank and the branch chosen for a new card. */
    bankInfo: {} as { bankType?: string; cardName?: string },
    opBankInfo: {} as Partial<BankBranch>,
    chartUrl: '',
  }),

  getters: {
    /** The record of the signed-in user, with their portrait. */
    farmerInfo: ({ portrait }): FarmerInfo => {
      const { token, userInfo } = useUserStore()
      const isCurrentPortrait = !!portrait.id && portrait.id === userInfo.headId
      return token ? { ...userInfo, headUrl: isCurrentPortrait ? portrait.url : '' } : {}
    },
    isRealName: () => useUserStore().isRealName,
    threeFactorVerify: () => useUserStore().threeFactorVerify,
    idCardFrontNum: () => useUserStore().idCardFrontNum,
    idCardBackNum: () => useUserStore().idCardBackNum,
    isFirst: ({ isComplete }) => !isComplete,
    phone(): string | undefined {
      return this.farmerInfo.mobile
    },
    /** The type of user for the mall and its customer service. */
    userType(): 'personal' | 'enterprise' {
      const { userTypes } = this.farmerInfo
      return userTypes && !userTypes.includes(UserType.enterprise) ? 'personal' : 'enterprise'
    },
  },

  actions: {
    /** Loads the portrait. `id` is the `headId` of the user's record. */
    async getHeadImg(id = '') {
      if (id === this.portrait.id) return
      const url = await request.showImg(id).catch(() => '')
      if (!url) return
      // The portrait was changed during the request, so discard this older one.
      if (id !== useUserStore().userInfo.headId) return URL.revokeObjectURL(url)
      URL.revokeObjectURL(this.portrait.url)
      this.portrait = { id, url }
    },

    async getAbout() {
      const page = { pageNo: 1, pageSize: 10 }
      const reply = await queryInfoByPage({ page, terNum: TerminalType.app, colCode: ColumnType.appAbout })
      this.aboutList = recordOrNull(reply)?.list ?? this.aboutList
    },

    /** Loads the seasons. If the backend doesn't say which one is the current season, the server's date decides. */
    async getSeasons() {
      const home = useHomeStore()
      const [reply] = await Promise.all([seasons(), home.systemDate || home.querySystemDate()])
      const today = home.systemDate.slice(0, 10)
      const isCurrent = ({ startDate, endDate }: Season) => startDate.slice(0, 10) <= today && today <= endDate.slice(0, 10)
      this.seasonsList = listOrEmpty(reply).map((season) => ({ ...season, seasonFlag: season.seasonFlag ?? (isCurrent(season) ? 2 : 1) }))
    },

    async getConsultant() {
      return (this.consultant = recordToShow(await getFarmerAdviser()))
    },

    /** Makes this adviser the farmer's own adviser. */
    async updateCounselor(consultantId: string) {
      const reply = await bindFarmerAdviser(consultantId)
      if (isOk(reply)) this.consultant = reply.data
      return reply
    },

    /** Signs out. The account isn't deleted. */
    logout() {
      useUserStore().logout()
    },
  },
})

onResetAccount(() => {
  const farmer = useFarmerStore()
  URL.revokeObjectURL(farmer.portrait.url)
  farmer.$reset()
})
