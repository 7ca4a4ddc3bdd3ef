// The session: who is signed in, and whether as a person or for an enterprise.
import { defineStore } from 'pinia'
import { cancelLogoff, customerLoginApi, enterpriseLoginApi, getUserInfo, logoff, userLogin } from '@/api/user'
import type { AuthorizedInfo, Identity, LoginFields, LoginKind, SessionInfo, UserRecord } from '@/api/user'
import { connectSession } from '@/api/common/request'
import { getStorage, setStorageExpansion } from '@/device/storage'
import { isTabRoute, stack } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { ReturnCode } from '@/utils/enums'
import { alert, toast } from '@/utils/feedback'
import { firstLaunchVerify } from '@/utils/firstLaunchVerify'
import { requireFound, recordOrNull, recordToShow } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { promptSignIn } from '@/utils/promptSignIn'
import { shareInFlight } from '@/api/common/shareInFlight'
import { showFailure } from '@/utils/showFailure'
import { onResetAccount, resetAccount } from './resetAccount'

interface Session {
  /** Empty while nobody is signed in. */
  token: string
  /** Of the first sign-in step: good for choosing the identity to act as. */
  authorizedToken: string
  authorizedInfo: Partial<AuthorizedInfo>
  /** 1 a person, 2 an enterprise, 0 nobody. */
  externalUserTypeCode: number
  /** The identity that was chosen: it stays the same after a new sign-in. */
  actingAs: string
}

export interface IdentityChoice extends Identity {
  externalUserTypeCode: number | string
}

const ENTERPRISE = 2
/** As the backend refuses who isn't signed in. */
const signInFirst = { code: '401' }

export const useUserStore = defineStore('userStore', {
  state: () => ({
    token: getStorage<string>('token'),
    authorizedToken: getStorage<string>('authorizedToken'),
    authorizedInfo: getStorage<Partial<AuthorizedInfo>>('authorizedInfo') || {},
    externalUserTypeCode: Number(getStorage('externalUserTypeCode')),
    actingAs: getStorage<string>('actingAs'),
    /** Outlives a session that has run out: the pages of whoever it was are still open. */
    userInfo: {} as UserRecord,
    /** Whose pages are still open, once somebody else may be signed in. */
    openPagesOwner: '',
  }),

  getters: {
    /** An enterprise is signed in: what `useAccount` calls `isEnterprise`. */
    hasCrop: ({ token, externalUserTypeCode }) => !!token && externalUserTypeCode === ENTERPRISE,
    /** Tells one customer from another, also before the record has come. Empty for guests. */
    accountKey: ({ token, actingAs, userInfo }) => token && (actingAs || userInfo.customerId || token),
    isRealName: ({ token, userInfo }) => !!token && !!userInfo.hasVerify,
    threeFactorVerify: ({ userInfo }) => !!userInfo.hasThreeVerify,
    idCardFrontNum: ({ userInfo }) => userInfo.idCardFront ?? '',
    idCardBackNum: ({ userInfo }) => userInfo.idCardBack ?? '',
    /** Province to village. */
    userAddress: ({ userInfo: place }) => ({
      codes: [place.provinceCode, place.cityCode, place.districtCode, place.streetCode, place.villageCode],
      nameStr: [place.provinceName, place.cityName, place.districtName, place.streetName, place.villageName],
    }),
  },

  actions: {
    /** What outlives the app's run. */
    storeSession(session: Partial<Session & SessionInfo>) {
      Object.assign(this, session)
      setStorageExpansion(session)
    },

    setAuthorizedInfo(authorizedInfo: Partial<AuthorizedInfo>) {
      this.storeSession({ authorizedInfo, authorizedToken: authorizedInfo.token ?? '' })
    },

    /** The first step: whose phone is it? */
    async doLogin({ loginType, ...fields }: LoginFields & { loginType: LoginKind }) {
      const begun = this.authorizedInfo
      const reply = await userLogin(loginType, fields)
      this.assertSignInIsCurrent(begun)
      if (isOk(reply) && reply.data) this.setAuthorizedInfo(reply.data)
      return reply
    },

    /** The second step: as whom do they act? Until the backend agrees, the session stays as it was. */
    async doSecondLogin({ externalUserTypeCode, customerId, encryptUserId }: IdentityChoice) {
      const begun = this.authorizedInfo
      const type = Number(externalUserTypeCode)
      const identity = { ...this.authorizedInfo, ...(encryptUserId && { encryptUserId }) }
      const reply = await (type === ENTERPRISE ? enterpriseLoginApi({ ...identity, customerId }) : this.customerLogin(identity))
      this.assertSignInIsCurrent(begun)
      if (!isOk(reply) || !reply.data) {
        toast(reply.message)
        return reply
      }
      const { token, expireTime } = reply.data
      const authorizedInfo = type === ENTERPRISE ? this.authorizedInfo : { ...this.authorizedInfo, token: '' }
      this.rememberPagesOwner()
      resetAccount()
      this.storeSession({ token, expireTime, externalUserTypeCode: type, actingAs: customerId })
      this.setAuthorizedInfo(authorizedInfo)
      // Whoever has chosen is signed in, also while their record is lost on the way: who needs it asks again.
      await this.getUserInfo().catch(showFailure)
      return reply
    },

    /** Who has left the sign-in, or begun another, gets nothing from the answer to an earlier call. */
    assertSignInIsCurrent(begun: Partial<AuthorizedInfo>) {
      if (begun !== this.authorizedInfo) throw new Cancelled()
    },

    /** A person is known by the account's key; the call must not carry the token of the first step. */
    async customerLogin(identity: Partial<AuthorizedInfo>) {
      this.authorizedToken = ''
      try {
        return await customerLoginApi({ ...identity, token: '' })
      } finally {
        this.authorizedToken = this.authorizedInfo.token ?? ''
      }
    },

    /** Fetches the record of whoever is signed in. Rejects when it doesn't come: only the backend's refusal ends the session. */
    getUserInfo(type?: number | string) {
      return loadUserInfo(Number(type ?? this.externalUserTypeCode))
    },

    /** The record, which may still be on its way after the app has started. Rejects when there is none: nobody is signed in. */
    async awaitUserInfo() {
      if (this.token && !this.userInfo.userId) await this.getUserInfo()
      if (!this.token) throw signInFirst
      return this.userInfo
    },

    /**
     * Has whoever acts passed the identity check? Ask here before anything that hangs on it: the record may still be on its
     * way, and who hadn't may have passed meanwhile, by a review or elsewhere. Rejects for guests, and when that can't be
     * found out.
     */
    async isVerified(): Promise<boolean> {
      if (this.hasCrop) return true
      if (!this.token) throw signInFirst
      if (!this.isRealName) await this.getUserInfo()
      return this.isRealName
    },

    updateUserInfo({ ext, ...own }: UserRecord) {
      // The number may stand in any of three places, with the others empty.
      const idCardNum = own.idCardNum || own.identityCardNo || ext?.idCardNum
      this.userInfo = { ...ext, ...own, idCardNum }
    },

    /** Whether to ask for the contact address: once a day, until there is one. */
    async judgeFirstAndCompleteAddress() {
      if (!(await firstLaunchVerify())) return false
      const { userId, provinceCode } = await this.awaitUserInfo()
      return !!userId && !provinceCode
    },

    /** The pages that are open stay those of whoever is signed in until now. Tabs are everybody's. */
    rememberPagesOwner() {
      if (this.token) this.openPagesOwner = stack.every(({ route }) => isTabRoute(route)) ? '' : this.accountKey
    },

    /** The session has ended by itself. The token of the first step would spoil the calls that a guest may make. */
    tokenError() {
      this.rememberPagesOwner()
      const ended = { token: '', authorizedToken: '', authorizedInfo: { ...this.authorizedInfo, token: '' } }
      // Another tab may have signed in anew: what is stored is its session then, and stays.
      if (getStorage('token') === this.token) this.storeSession(ended)
      else Object.assign(this, ended)
    },

    /** Forgets whoever is signed in, or about to be. */
    clearToken() {
      this.rememberPagesOwner()
      resetAccount()
      this.storeSession({ token: '', authorizedToken: '', authorizedInfo: {}, externalUserTypeCode: 0, actingAs: '' })
    },

    /** The user's own wish. The functions on the home tab follow by themselves. */
    logout() {
      this.clearToken()
    },

    /** Deletes the account. */
    async logoff() {
      const { code, message } = await logoff()
      const done = code === ReturnCode.OK
      await alert({ title: done ? '注销用户成功' : '注销用户失败', content: message })
      if (done) this.logout()
    },

    /** Withdraws the deletion. */
    async cancelLogoff(fields: { client?: number } = {}) {
      const begun = this.authorizedInfo
      const reply = await cancelLogoff({ ...fields, ...begun })
      this.assertSignInIsCurrent(begun)
      if (isOk(reply)) this.clearToken()
      else toast(reply.message, 3000)
      return reply
    },
  },
})

onResetAccount(() => {
  useUserStore().userInfo = {}
})

connectSession({
  token: () => useUserStore().token,
  authorizedToken: () => useUserStore().authorizedToken,
})

const loadUserInfo = shareInFlight(async (externalUserTypeCode: number) => {
  const user = useUserStore()
  const reply = await getUserInfo({ externalUserTypeCode })
  if (!isOk(reply) && !recordOrNull(reply)) {
    user.logout()
    promptSignIn('获取用户信息失败，请重新登录')
    throw new Cancelled()
  }
  const record = requireFound(recordToShow(reply), '没有找到账号信息，请稍后再试')
  user.updateUserInfo(record)
  return { ...record, ...user.userInfo }
})
