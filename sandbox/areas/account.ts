// The signed-in person's record, identity check, phone number and address.
import type { RealNameForm, UserRecord } from '@/api/user'
import {
  isSmsCodeValid,
  schedule,
  changePhoneNumber,
  emptyResponse,
  ok,
  refuse,
  requireSignIn,
  refuseWithoutSignIn,
  getUser,
} from '../core'
import type { RouteTable, ApiRequest, User } from '../core'
import { encodeAccountKey, getAccount, getUserRecord, createVerifiedFields, addPlaceNames, refuseWrongCode } from '../account'
import { refuseAfterFaceCheck, refuseBeforeFaceCheck, recordFailedFaceCheck, issueCertificate, redeemCertificate } from '../identityCheck'

/**
 * The app's check, the WeChat check and the delayed manual review all end here. The function
 * changes the shared `person` object in place, and `createVerifiedFields` also resets `blockFlag`,
 * which ends a manual review. A form without a photo keeps the saved one, because `Object.assign`
 * ignores an undefined source.
 */
function saveVerification(user: User, { realName, idCardNum, idCardAddress, idCardFront }: Omit<RealNameForm, 'metaInfo'>) {
  const { person } = getAccount(user)
  Object.assign(person, createVerifiedFields(realName, idCardNum, idCardAddress), idCardFront && { idCardFront })
  return ok({ id: person.customerId, realName })
}

/**
 * Only a missing `detailAddress` falls back to the saved one; an empty string replaces it. Place
 * names in the request are ignored, because `addPlaceNames` derives them from the codes.
 */
function saveAddress(user: User, address: UserRecord) {
  const { person } = getAccount(user)
  const { provinceCode, cityCode, districtCode, detailAddress = person.detailAddress } = address
  // Some pages send no village. Keep the saved village unless the district has changed.
  const { streetCode, villageCode } = 'villageCode' in address || districtCode !== person.districtCode ? address : person
  // Town and village come from the same source, so they stay a matching pair. If the district has
  // changed and the request names no village, `villageCode` is undefined here and overwrites the
  // old village, which would otherwise remain under the wrong district.
  Object.assign(person, addPlaceNames({ provinceCode, cityCode, districtCode, streetCode, villageCode, detailAddress }))
  return ok(null, '更新成功')
}

/**
 * The user's own current number counts as taken too. Looking up a number that nobody has used yet
 * creates an account for it, but with `isRegistered` false, so the number still counts as free.
 */
const isPhoneTaken = (mobile: string, user: User) => mobile === user.phone || getAccount(getUser(mobile)).isRegistered

/** Refuses users who haven't passed the identity check, because the face check needs the identity card's photo from it. */
const refuseUnverified = (user: User) => (getAccount(user).person.hasVerify ? undefined : refuse('您还未实名认证，请先完成实名认证'))

/**
 * Success means that the number is registered. `changeUserMobile` below uses the same test the
 * other way round and refuses a registered number.
 */
const checkPhoneRegistered = ({ user, body }: ApiRequest<{ mobile: string }>) =>
  isPhoneTaken(body.mobile, user) ? ok() : refuse('该手机号未注册', '10002')

/**
 * Handlers chain their checks with `??`: a check returns a refusal, or nothing if it passes, and
 * the first refusal becomes the response. The saving step must therefore stay last in its chain.
 * Routes outside `requireSignIn` have to deal with a missing session themselves.
 */
export default {
  // The app sends this request at every start, even without a session. After the first sign-in step, the session has no identity yet.
  'POST user-base/api/customer-personal/getCurrentUserPersonal': (request) =>
    request.session?.type ? ok(getUserRecord(request)) : refuseWithoutSignIn(),

  // The simulated phone sends this request after a failed face check.
  'POST sandbox/failed-face': recordFailedFaceCheck,

  ...requireSignIn({
    'GET user-center/api/customer/current': (request) => ok(getUserRecord(request)),

    // ---- identity check ----
    'POST user-base/api/customer-personal/getCertifyId': ({ body }: ApiRequest<RealNameForm>) =>
      refuseBeforeFaceCheck(body.idCardNum) ?? issueCertificate(),
    'POST user-base/api/customer-personal/realNameAuthApp': ({ user, body }: ApiRequest<RealNameForm>) =>
      redeemCertificate(body.certifyId ?? '') ?? refuseAfterFaceCheck(body.idCardNum) ?? saveVerification(user, body),
    'POST user-base/api/customer-personal/realNameAuthWechat': ({ user, body }: ApiRequest<RealNameForm>) => {
      // Unlike `realNameAuthApp`, this route has no certificate to redeem, so the outcome depends
      // on the identity number alone.
      const refusal = refuseAfterFaceCheck(body.idCardNum)
      // The app sends this data back when it requests a manual review.
      return refusal ? { ...refusal, data: { ...body, id: getAccount(user).person.userId } } : saveVerification(user, body)
    },
    'POST bff-farmer/app/manualReview': ({ user, body }: ApiRequest<RealNameForm>) => {
      // `blockFlag` stays true while the review is pending. After 30 seconds `saveVerification`
      // stores the submitted data and sets the flag back to false. This simulated review has no
      // negative outcome.
      getAccount(user).person.blockFlag = true
      schedule(user, 30, () => saveVerification(user, body))
      return ok()
    },
    'POST user-base/api/customer-personal/threeFactorVerify': ({ user, body }: ApiRequest<RealNameForm & { mobile: string }>) => {
      const { realName, idCardNum, mobile, hasThreeVerify } = getAccount(user).person
      // `hasThreeVerify` has to be tested as well. It is false before the identity check and for
      // an identity number that ends in 7, so such a user gets no match even if name, number and
      // phone are all equal to the record.
      const isMatch = hasThreeVerify && body.realName === realName && body.idCardNum === idCardNum && body.mobile === mobile
      // A mismatch isn't a refusal: the response is a successful one with `false` as its data and
      // an explanation as its message.
      return isMatch ? ok(true) : { ...ok(false), message: '姓名、身份证号与手机号不一致，请核对个人信息' }
    },
    'POST bff-farmer/weChat/realNameAuth': emptyResponse,
    'POST user-center/api/customer/updateCustIdCard': emptyResponse,

    // ---- changing the phone number ----
    'POST user-base/api/customer-personal/checkMobileRegister': checkPhoneRegistered,
    'POST user-center/api/user/checkMobileRegister': checkPhoneRegistered,
    'POST user-base/api/customer-personal/changeUserMobile': ({ user, body }) => {
      const { mobile, validCode } = body
      // The code is checked against the new number, not the current one, so the user must have
      // received the SMS on the new phone.
      if (!isSmsCodeValid(mobile, validCode)) return refuseWrongCode()
      if (isPhoneTaken(mobile, user)) return refuse('该手机号已经被其他账号绑定，请联系客服')
      const { person, enterprises } = getAccount(user)
      Object.assign(person, { mobile, phone: mobile })
      for (const { identity } of enterprises) {
        // Only enterprises registered with the user's own number move to the new one. For
        // 19900001234, the sample enterprise with the office number 19900006234 keeps it.
        // `accountId` changes for all of them, because it encodes the number of the account they
        // belong to.
        if (identity.account === user.phone) identity.account = mobile
        identity.accountId = encodeAccountKey(mobile)
      }
      // Keep this after the loop, which needs the old number in `user.phone` to recognize the
      // enterprises to update.
      changePhoneNumber(user, mobile)
      return ok()
    },
    'POST bff-farmer/weChat/realNameAuthForChangePhone': ({ user }) => refuseUnverified(user) ?? ok(),
    'POST bff-farmer/app/getCertifyIdForChangePhone': ({ user }) => refuseUnverified(user) ?? issueCertificate(),
    'POST bff-farmer/app/checkRealNameForChangePhone': ({ body }) => redeemCertificate(body.certifyId) ?? ok(),
    'POST user-center/api/customer/updateCustomerExtPhone': emptyResponse,

    // ---- address, WeChat account, adviser ----
    'POST user-center/api/customer/updateCust': ({ user, body }: ApiRequest<UserRecord>) =>
      saveAddress(user, { ...body, detailAddress: body.address }),
    'POST user-base/api/customer-personal/updateCustomerAddress': ({ user, body }) => saveAddress(user, body),
    'POST user-center/api/customer/updateCustomerAddress': ({ user, body }) => saveAddress(user, body),
    'POST user-base/api/customer/bindOpenId': ({ user, query }) => {
      if (!isSmsCodeValid(query.mobile, query.validCode)) return refuseWrongCode()
      getAccount(user).person.openId = query.openId
      return ok()
    },
    'POST user-base/api/customer/unbindOpenId': ({ user, query }) => {
      const { person } = getAccount(user)
      // The first condition matters for a user without a linked account: if the request also lacks
      // an `openId`, the second would compare undefined with undefined and find no difference.
      if (!person.openId || person.openId !== query.openId) return refuse('该微信尚未绑定')
      person.openId = ''
      return ok()
    },
    'POST user-center/api/scanCode/farmer': ok(),
    'POST misc-center/api/dingtalk/getFarmerShadowAccount': emptyResponse,
  }),
} satisfies RouteTable
