// The signed-in user as most pages see them, and what the bank-card pages hand to one another. `farmerInfo` is the record
// of `userStore` with the portrait; `getUserInfo` of that store renews both.
import { defineStore } from 'pinia'
import { bindCounselor, getCounselor } from '@/api/adviser'
import type { Counselor } from '@/api/adviser'
import request from '@/api/common/request'
import { queryInfoByPage } from '@/api/home'
import type { Article } from '@/api/home'
import { seasons } from '@/api/user'
import type { BankBranch, Season, UserRecord } from '@/api/user'
import { ColumnType, TerminalType, UserType } from '@/utils/enums'
import { isOk, listIn, recordOf } from '@/utils/isOk'
import { useHomeStore } from './home.store'
import { onResetAccount } from './resetAccount'
import { useUserStore } from './user.store'

export interface FarmerInfo extends UserRecord {
  /** A local address of the portrait `headId`. */
  headUrl?: string
  farmerName?: string
  partnersLicenseNum?: string
  variety?: string
  email?: string
}

export const useFarmerStore = defineStore('farmerStore', {
  state: () => ({
    farmerInfo: {} as FarmerInfo,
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
    isRealName: ({ farmerInfo }) => !!farmerInfo.hasVerify,
    threeFactorVerify: ({ farmerInfo }) => !!farmerInfo.hasThreeVerify,
    idCardFrontNum: ({ farmerInfo }) => farmerInfo.idCardFront ?? '',
    idCardBackNum: ({ farmerInfo }) => farmerInfo.idCardBack ?? '',
    isFirst: ({ isComplete }) => !isComplete,
    phone: ({ farmerInfo }) => farmerInfo.mobile,
    /** What the mall and its customer service take the user for. */
    userType: ({ farmerInfo: { userTypes } }) => (userTypes && !userTypes.includes(UserType.enterprise) ? 'personal' : 'enterprise'),
  },

  actions: {
    /** Takes over a record. What is already known of the same person stays; another person starts afresh. */
    updateFarmerInfo(record: UserRecord) {
      if (record.userId !== this.farmerInfo.userId) this.tokenError()
      this.farmerInfo = { ...this.farmerInfo, ...record }
      this.getHeadImg(record.headId)
    },

    async getHeadImg(id?: string) {
      if (!id || id === portrait.id) return
      portrait.id = id
      const url = await request.showImg(id).catch(() => '')
      if (id !== portrait.id) return URL.revokeObjectURL(url)
      // The next record asks again for a picture that didn't come.
      if (!url) return dropPortrait()
      URL.revokeObjectURL(portrait.url)
      portrait.url = url
      this.farmerInfo.headUrl = url
    },

    async getAbout() {
      const page = { pageNo: 1, pageSize: 10 }
      const { data } = await queryInfoByPage({ page, terNum: TerminalType.app, colCode: ColumnType.appAbout })
      this.aboutList = data?.list ?? this.aboutList
    },

    /** The backend doesn't always say which season runs now: the server's date does. */
    async getSeasons() {
      const home = useHomeStore()
      const [reply] = await Promise.all([seasons(), home.systemDate || home.querySystemDate()])
      const today = home.systemDate.slice(0, 10)
      const runs = ({ startDate, endDate }: Season) => startDate.slice(0, 10) <= today && today <= endDate.slice(0, 10)
      this.seasonsList = listIn(reply).map((season) => ({ ...season, seasonFlag: season.seasonFlag ?? (runs(season) ? 2 : 1) }))
    },

    async getConsultant() {
      return (this.consultant = recordOf(await getCounselor()))
    },

    /** Binds an adviser. */
    async updateCounselor(consultantId: string) {
      const reply = await bindCounselor(consultantId)
      if (isOk(reply)) this.consultant = reply.data
      return reply
    },

    /** The session has ended by itself: nothing of the person stays. */
    tokenError() {
      dropPortrait()
      this.farmerInfo = {}
      this.isComplete = false
      this.consultant = null
    },

    /** Ends the session on this phone. The account stays. */
    logout() {
      return useUserStore().logout()
    },
  },
})

/** The portrait that `headUrl` shows or that is being fetched. */
const portrait = { id: '', url: '' }

function dropPortrait(): void {
  URL.revokeObjectURL(portrait.url)
  Object.assign(portrait, { id: '', url: '' })
}

onResetAccount(() => {
  dropPortrait()
  useFarmerStore().$reset()
})
