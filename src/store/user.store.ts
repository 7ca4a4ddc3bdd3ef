// The session: the signed-in user, who acts as a person or for an enterprise.
import { defineStore } from 'pinia'
import { cancelLogoff, customerLoginApi, enterpriseLoginApi, getUserInfo, logoff, userLogin } from '@/api/user'
import type { AccountIds, AuthorizedInfo, LoginFields, LoginKind, SessionInfo, UserRecord } from '@/api/user'
import { connectSession } from '@/api/common/request'
import { getStorage, removeStorage, setStorageExpansion } from '@/device/storage'
import { isTabRoute, pageStack } from '@/navigation'
import { Cancelled } from '@/utils/cancelled'
import { ReturnCode } from '@/utils/enums'
import { alert, toast } from '@/utils/feedback'
import { firstLaunchVerify } from '@/utils/firstLaunchVerify'
import { requireFound, recordOrNull, recordToShow } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { promptSignIn } from '@/utils/promptSignIn'
import { sameId } from '@/utils/sameId'
import { shareRunningRequest } from '@/api/common/shareRunningRequest'
import { showFailure } from '@/utils/showFailure'
import { hideAccount, onResetAccount, resetAccount, restoreAccount } from './resetAccount'

interface Session {
  /** Empty for guests. */
  token: string
  /** The token of the first sign-in step. With it the user chooses the person or enterprise to act for. */
  authorizedToken: string
  authorizedInfo: Partial<AuthorizedInfo>
  /** 1: person, 2: enterprise, 0: guest. */
  externalUserTypeCode: number
  /** The customer id of the chosen identity. Unlike the token, it doesn't change with each sign-in. */
  actingAs: string
}

export interface IdentityChoice extends AccountIds {
  externalUserTypeCode: number | string
}

const ENTERPRISE = 2
/** The backend's refusal of a request that needs a sign-in. */
const notSignedIn = { code: '401' }

export const useUserStore = defineStore('userStore', {
  state: () => ({
    token: getStorage<string>('token'),
    authorizedToken: getStorage<string>('authorizedToken'),
    authorizedInfo: getStorage<Partial<AuthorizedInfo>>('authorizedInfo') || {},
    externalUserTypeCode: Number(getStorage('externalUserTypeCode')),
    actingAs: getStorage<string>('actingAs'),
    /** The user's record. It stays after the session has expired, because the user's pages are still open. */
    userInfo: {} as UserRecord,
    /** The `accountKey` of the previous user if their pages are still open, also after a reload. Empty otherwise. */
    openPagesOwner: getStorage('token') ? '' : getStorage<string>('actingAs'),
  }),

  getters: {
    /** Whether an enterprise is signed in. `useAccount` calls this `isEnterprise`. */
    hasCrop: ({ token, externalUserTypeCode }) => !!token && externalUserTypeCode === ENTERPRISE,
    /** The customer id of the signed-in account, or of the last one whose session has expired. */
    accountId: ({ actingAs, userInfo }) => actingAs || userInfo.customerId,
    /** Identifies the account, even before the user's record is loaded. Empty for guests. */
    accountKey(): string {
      return this.token && (this.accountId || this.token)
    },
    isRealName: ({ token, userInfo }) => !!token && !!userInfo.hasVerify,
    threeFactorVerify: ({ userInfo }) => !!userInfo.hasThreeVerify,
    idCardFrontNum: ({ userInfo }) => userInfo.idCardFront ?? '',
    idCardBackNum: ({ userInfo }) => userInfo.idCardBack ?? '',
    /** The codes and names of the address, from province to village. */
    userAddress: ({ userInfo: address }) => ({
      codes: [address.provinceCode, address.cityCode, address.districtCode, address.streetCode, address.villageCode],
      nameStr: [address.provinceName, address.cityName, address.districtName, address.streetName, address.villageName],
    }),
  },

  actions: {
    /** Changes the session and stores it on the phone. */
    storeSession(session: Partial<Session & SessionInfo>) {
      Object.assign(this, session)
      setStorageExpansion(session)
    },

    setAuthorizedInfo(authorizedInfo: Partial<AuthorizedInfo>) {
      this.storeSession({ authorizedInfo, authorizedToken: authorizedInfo.token ?? '' })
    },

    /** The first sign-in step: identifies the user by their phone. */
    async doLogin({ loginType, ...fields }: LoginFields & { loginType: LoginKind }) {
      const infoAtStart = this.authorizedInfo
      const reply = await userLogin(loginType, fields)
      this.assertSignInIsCurrent(infoAtStart)
      if (isOk(reply) && reply.data) {
        // Another person signs in, so delete the previous one's data before they choose an identity.
        if (reply.data.phone !== infoAtStart.phone) this.clearToken()
        this.setAuthorizedInfo(reply.data)
      }
      return reply
    },

    /** The second sign-in step: the user has chosen a person or enterprise. If the backend refuses, the session doesn't change. */
    async doSecondLogin({ externalUserTypeCode, customerId, encryptUserId }: IdentityChoice) {
      const infoAtStart = this.authorizedInfo
      const type = Number(externalUserTypeCode)
      const identity = { ...this.authorizedInfo, ...(encryptUserId && { encryptUserId }) }
      const reply = await (type === ENTERPRISE ? enterpriseLoginApi({ ...identity, customerId }) : this.customerLogin(identity))
      this.assertSignInIsCurrent(infoAtStart)
      if (!isOk(reply) || !reply.data) {
        toast(reply.message)
        return reply
      }
      const { token, expireTime } = reply.data
      const authorizedInfo = type === ENTERPRISE ? this.authorizedInfo : { ...this.authorizedInfo, token: '' }
      this.rememberPagesOwner()
      if (type === this.externalUserTypeCode && sameId(customerId, this.accountId)) restoreAccount()
      else resetAccount()
      this.storeSession({ token, expireTime, externalUserTypeCode: type, actingAs: customerId })
      this.setAuthorizedInfo(authorizedInfo)
      // The user is signed in even if their record fails to load. Pages that need it load it again.
      await this.getUserInfo().catch(showFailure)
      return reply
    },

    /**
     * Throws `Cancelled` if the user has left the sign-in or started another one since the request. Its response must not change the
     * session then.
     */
    assertSignInIsCurrent(infoAtStart: Partial<AuthorizedInfo>) {
      if (infoAtStart !== this.authorizedInfo) throw new Cancelled()
    },

    /** Signs in as a person. The backend identifies them by `encryptUserId`; the request must not contain the token of the first step. */
    async customerLogin(identity: Partial<AuthorizedInfo>) {
      this.authorizedToken = ''
      try {
        return await customerLoginApi({ ...identity, token: '' })
      } finally {
        this.authorizedToken = this.authorizedInfo.token ?? ''
      }
    },

    /** Loads the user's record. If the backend refuses the request, the user is signed out. After any other failure they stay signed in. */
    getUserInfo(type?: number | string) {
      return loadUserInfo(Number(type ?? this.externalUserTypeCode))
    },

    /** Returns the user's record, and loads it first if necessary. Rejects for guests. */
    async awaitUserInfo() {
      if (this.token && !this.userInfo.userId) await this.getUserInfo()
      if (!this.token) throw notSignedIn
      return this.userInfo
    },

    /**
     * Whether the user has passed the identity check. Use this rather than `isRealName`: the record may not be loaded yet, or the user
     * may have passed since then, by a review or on another phone. Rejects for guests, and if the record can't be loaded.
     */
    async isVerified(): Promise<boolean> {
      if (this.hasCrop) return true
      if (!this.token) throw notSignedIn
      if (!this.isRealName) await this.getUserInfo()
      return this.isRealName
    },

    updateUserInfo({ ext, ...fields }: UserRecord) {
      // The identity-card number may be in any of three fields.
      const idCardNum = fields.idCardNum || fields.identityCardNo || ext?.idCardNum
      this.userInfo = { ...ext, ...fields, idCardNum }
    },

    /** Whether to ask the user for the contact address: once a day, until they have entered it. */
    async judgeFirstAndCompleteAddress() {
      if (!(await firstLaunchVerify())) return false
      const { userId, provinceCode } = await this.awaitUserInfo()
      return !!userId && !provinceCode
    },

    /** Call this before the session ends. Stores to which account the open pages belong. Tab pages don't belong to any account. */
    rememberPagesOwner() {
      if (this.token) this.openPagesOwner = pageStack.every(({ route }) => isTabRoute(route)) ? '' : this.accountKey
    },

    /**
     * Ends an expired session. The account's data stays for its next sign-in. Also removes `authorizedToken`, because with that token even
     * requests that guests may send would fail.
     */
    tokenError() {
      this.rememberPagesOwner()
      const endedSession = { token: '', authorizedToken: '', authorizedInfo: { ...this.authorizedInfo, token: '' } }
      // The user may have signed in again in another tab. Then the stored session is a new one and stays.
      if (getStorage('token') !== this.token) return Object.assign(this, endedSession)
      this.storeSession(endedSession)
      // The token for the finance platform ends with the session.
      removeStorage('auth')
    },

    /** Ends a sign-in that isn't complete. The user continues as a guest, who must not see the data of an expired session. */
    leaveSignIn() {
      this.tokenError()
      // The user may have signed in in another tab.
      if (getStorage('token')) return
      this.storeSession({ authorizedInfo: { phone: this.authorizedInfo.phone } })
      hideAccount()
    },

    /** Ends the session and deletes the account's data. */
    clearToken() {
      this.rememberPagesOwner()
      resetAccount()
      this.storeSession({ token: '', authorizedToken: '', authorizedInfo: {}, expireTime: '', externalUserTypeCode: 0, actingAs: '' })
    },

    /** Signs out at the user's request. The home tab then loads the menus for guests. */
    logout() {
      this.clearToken()
    },

    /** Requests the deletion of the account. */
    async logoff() {
      const { code, message } = await logoff()
      const isDeleted = code === ReturnCode.OK
      await alert({ title: isDeleted ? '注销用户成功' : '注销用户失败', content: message })
      if (isDeleted) this.logout()
    },

    /** Cancels the deletion of the account. */
    async cancelLogoff(fields: { client?: number } = {}) {
      const infoAtStart = this.authorizedInfo
      const reply = await cancelLogoff({ ...fields, ...infoAtStart })
      this.assertSignInIsCurrent(infoAtStart)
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
  assertSignedIn() {
    if (!useUserStore().token) throw notSignedIn
  },
})

const loadUserInfo = shareRunningRequest(async (externalUserTypeCode: number) => {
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
