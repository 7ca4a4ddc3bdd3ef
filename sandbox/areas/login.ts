// Sign-in, sign-out, passwords, and the deletion of accounts.
import {
  isSmsCodeValid,
  revokeToken,
  createToken,
  getTimestamp,
  emptyResponse,
  ok,
  createOncePerUser,
  refuse,
  requireSignIn,
  getUser,
} from '../core'
import type { RouteTable, ApiRequest, Handler, Session } from '../core'
import { encodeAccountKey, getAccount, findEnterprise, isPhone, decodeAccountKey, refuseWrongCode } from '../account'

/** Creates the response to the first sign-in step, after which the user selects a person or enterprise. Registers new phone numbers. */
function startSignIn(phone: string) {
  const account = getAccount(getUser(phone))
  account.isRegistered = true
  return ok({
    token: createToken({ phone, type: 0, customerId: '' }),
    encryptUserId: encodeAccountKey(phone),
    phone,
    openId: account.openId,
    status: account.isDeletionRequested ? 0 : 1,
  })
}

const getSignInAttempts = createOncePerUser(() => ({ failures: 0, unlockTime: 0 }))

/** Runs the first sign-in step with an SMS code or a password. Five wrong entries in a row lock the account for ten minutes. */
function trySignIn(phone: string, isCorrect: boolean, refusal: object) {
  const attempts = getSignInAttempts(getUser(phone))
  const refuseLockedAccount = () => refuse('账号已锁定，请稍后再试', '10003', { unlockTime: attempts.unlockTime })
  if (attempts.unlockTime > Date.now()) return refuseLockedAccount()
  attempts.failures = isCorrect ? 0 : attempts.failures + 1
  if (attempts.failures < 5) return isCorrect ? startSignIn(phone) : refusal
  Object.assign(attempts, { failures: 0, unlockTime: Date.now() + 600_000 })
  return refuseLockedAccount()
}

const openSession = (session: Session) => ok({ token: createToken(session), expireTime: getTimestamp(30 * 24 * 60) })

/** Finds the phone number in a sign-in token. The simulated one-tap sign-in and the simulated WeChat put it there. */
const findPhoneInTokens = (...tokens: unknown[]) => /1\d{10}/.exec(tokens.join(' '))?.[0] ?? '13800000000'

const signOut: Handler = ({ token }) => {
  if (token) revokeToken(token)
  return ok()
}

function cancelDeletion(phone: string) {
  const account = getAccount(getUser(phone))
  if (!account.isDeletionRequested) return refuse('该账户没有待处理的注销申请')
  account.isDeletionRequested = false
  return ok()
}

export default {
  'POST user-base/api/external-user/login/sms': ({ body: { mobile, validCode } }) => {
    if (!isPhone(mobile)) return refuse('请输入正确的手机号')
    return trySignIn(mobile, isSmsCodeValid(mobile, validCode), refuseWrongCode())
  },

  'POST user-base/api/external-user/login/pwd': ({ body: { mobile, password } }) => {
    if (!isPhone(mobile) || !password) return refuse('手机号或密码错误')
    const account = getAccount(getUser(mobile))
    // The first password that is entered for a phone number becomes its password, so that tests need no preparation.
    account.password ||= password
    return trySignIn(mobile, account.password === password, refuse('手机号或密码错误'))
  },

  'POST user-base/api/external-user/login/mobile': ({ body }) => startSignIn(findPhoneInTokens(body.accessToken)),
  'POST user-base/api/external-user/login/weChat': ({ body }) => startSignIn(findPhoneInTokens(body.encryptedData, body.authCode)),

  'POST user-base/api/external-user/login/:kind': () => refuse('不支持的登录方式'),

  // The second sign-in step, for a person. The request contains no token, so the account key identifies the user.
  'POST user-base/api/external-user/login/customerPersonal': ({ body }) => {
    const phone = decodeAccountKey(body.encryptUserId)
    if (!isPhone(phone)) return refuse('账号信息已失效，请重新登录')
    const { isDeletionRequested, person } = getAccount(getUser(phone))
    if (isDeletionRequested) return refuse('账号注销中，请先取消注销')
    return openSession({ phone, type: 1, customerId: person.customerId })
  },

  'POST user-base/api/external-user/changePassword': ({ body: { mobile, password, validCode } }) => {
    if (!isSmsCodeValid(mobile, validCode)) return refuseWrongCode()
    getAccount(getUser(mobile)).password = password
    return ok()
  },

  'POST user-base/api/external-user/logout/cancel': ({ body, user }) => cancelDeletion(decodeAccountKey(body.encryptUserId) || user.phone),
  'POST user-center/api/logout/cancel': ({ body, user }) => cancelDeletion(body.mobile || user.phone),

  ...requireSignIn({
    'POST user-base/api/companyaccount/companyLogin': ({ body, user }: ApiRequest<{ customerId: string }>) => {
      const enterprise = findEnterprise(user, body.customerId)
      if (!enterprise) return refuse('没有找到该企业')
      if (getAccount(user).isDeletionRequested) return refuse('账号注销中，请先取消注销')
      if (!enterprise.identity.status) return refuse('当前企业资料已停用')
      if (enterprise.identity.auditStatus !== 2) return refuse('当前企业资料尚未生效')
      return openSession({ phone: user.phone, type: 2, customerId: body.customerId })
    },
    'POST user-base/api/external-user-logout-buff/logout': ({ user }) => {
      getAccount(user).isDeletionRequested = true
      return ok(null, '您的账户将在30天后注销，期间登录可取消注销')
    },
    'POST user-center/api/logout': signOut,
    'POST user-center/api/userOperLogOut': signOut,
  }),

  'POST user-center/api/login/mobile': emptyResponse,
  'POST user-center/api/login/sms': emptyResponse,
  'POST user-center/api/login/pwd': emptyResponse,
  'POST bff-farmer/weChat/mini/login': emptyResponse,
  'POST user-center/api/app/customer/create': emptyResponse,
} satisfies RouteTable
