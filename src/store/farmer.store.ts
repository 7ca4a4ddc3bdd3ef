// The signed-in user as most pages see them, and what the bank-card pages hand to one another.
import { defineStore } from 'pinia'
import { bindCounselor, getCounselor } from '@/api/adviser'
import type { Counselor } from '@/api/adviser'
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
  /** A local address of the portrait; see `getHeadImg`. */
  headUrl?: string
}

export const useFarmerStore = defineStore('farmerStore', {
  state: () => ({
    /** The last one that was fetched: its file id, and its local address. */
    portrait: { id: '', url: '' },
    isComplete: false,
    /** The adviser who looks after the farmer, once `getConsultant` has asked. */
    consultant: null as Counselor | null,
    aboutList: [] as Article[],
    seasonsList: [] as Season[],
    /** The bank and the branch chosen for a new card. */
    bankInfo: {} as { bankType?: string; cardName?: string },
    opBankInfo: {} as Partial<BankBranch>,
    chartUrl: '',
  }),

  getters: {
    /** The record of whoever is signed in, with their portrait. */
    farmerInfo: ({ portrait }): FarmerInfo => {
      const { token, userInfo } = useUserStore()
      const isTheirs = !!portrait.id && portrait.id === userInfo.headId
      return token ? { ...userInfo, headUrl: isTheirs ? portrait.url : '' } : {}
    },
    isRealName: () => useUserStore().isRealName,
    threeFactorVerify: () => useUserStore().threeFactorVerify,
    idCardFrontNum: () => useUserStore().idCardFrontNum,
    idCardBackNum: () => useUserStore().idCardBackNum,
    isFirst: ({ isComplete }) => !isComplete,
    phone(): string | undefined {
      return this.farmerInfo.mobile
    },
    /** What the mall and its customer service take the user for. */
    userType(): 'personal' | 'enterprise' {
      const { userTypes } = this.farmerInfo
      return userTypes && !userTypes.includes(UserType.enterprise) ? 'personal' : 'enterprise'
    },
  },

  actions: {
    /** Fetches the portrait `headId` of the record. Pages that show it ask for it. */
    async getHeadImg(id = '') {
      if (id === this.portrait.id) return
      const url = await request.showImg(id).catch(() => '')
      if (!url) return
      // The record may have another portrait by now, which has come sooner.
      if (id !== useUserStore().userInfo.headId) return URL.revokeObjectURL(url)
      URL.revokeObjectURL(this.portrait.url)
      this.portrait = { id, url }
    },

    async getAbout() {
      const page = { pageNo: 1, pageSize: 10 }
      const reply = await queryInfoByPage({ page, terNum: TerminalType.app, colCode: ColumnType.appAbout })
      this.aboutList = recordOrNull(reply)?.list ?? this.aboutList
    },

    /** The backend doesn't always say which season runs now: the server's date does. */
    async getSeasons() {
      const home = useHomeStore()
      const [reply] = await Promise.all([seasons(), home.systemDate || home.querySystemDate()])
      const today = home.systemDate.slice(0, 10)
      const runs = ({ startDate, endDate }: Season) => startDate.slice(0, 10) <= today && today <= endDate.slice(0, 10)
      this.seasonsList = listOrEmpty(reply).map((season) => ({ ...season, seasonFlag: season.seasonFlag ?? (runs(season) ? 2 : 1) }))
    },

    async getConsultant() {
      return (this.consultant = recordToShow(await getCounselor()))
    },

    /** Binds an adviser. */
    async updateCounselor(consultantId: string) {
      const reply = await bindCounselor(consultantId)
      if (isOk(reply)) this.consultant = reply.data
      return reply
    },

    /** Ends the session on this phone. The account stays. */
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
