// The signed-in person's record, identity check, phone number and address.
import type { RealNameForm, UserRecord } from '@/api/user'
import { isSmsCodeValid, schedule, moveWorld, emptyResponse, ok, refuse, requireSignIn, signInRequired, getWorld } from '../core'
import type { RouteTable, Call, World } from '../core'
import { accountKey, accountOf, userRecord, verifiedFields, withPlaceNames, wrongCodeRefusal } from '../account'
import { refusalAfterFaceCheck, refusalBeforeFaceCheck, recordFailedFaceCheck, issueCertificate, redeemCertificate } from '../identityCheck'

function saveVerification(world: World, { realName, idCardNum, idCardAddress, idCardFront }: Omit<RealNameForm, 'metaInfo'>) {
  const { person } = accountOf(world)
  Object.assign(person, verifiedFields(realName, idCardNum, idCardAddress), idCardFront && { idCardFront })
  return ok({ id: person.customerId, realName })
}

function saveAddress(world: World, address: UserRecord) {
  const { person } = accountOf(world)
  const { provinceCode, cityCode, districtCode, detailAddress = person.detailAddress } = address
  // Some pages send no village. Keep the saved one unless the district has changed.
  const { streetCode, villageCode } = 'villageCode' in address || districtCode !== person.districtCode ? address : person
  Object.assign(person, withPlaceNames({ provinceCode, cityCode, districtCode, streetCode, villageCode, detailAddress }))
  return ok(null, '更新成功')
}

const isTaken = (mobile: string, world: World) => mobile === world.phone || accountOf(getWorld(mobile)).registered

/** The face check needs the photo of an earlier identity check. */
const requireVerified = (world: World) => (accountOf(world).person.hasVerify ? undefined : refuse('您还未实名认证，请先完成实名认证'))

const isMobileTaken = ({ world, body }: Call<{ mobile: string }>) =>
  isTaken(body.mobile, world) ? ok() : refuse('该手机号未注册', '10002')

export default {
  // Guests send this request, too, each time the app starts. After the first sign-in step no identity is selected yet.
  'POST user-base/api/customer-personal/getCurrentUserPersonal': (call) => (call.session?.type ? ok(userRecord(call)) : signInRequired()),

  // The simulated phone reports a failed face check.
  'POST sandbox/failed-face': recordFailedFaceCheck,

  ...requireSignIn({
    'GET user-center/api/customer/current': (call) => ok(userRecord(call)),

    // ---- identity check ----
    'POST user-base/api/customer-personal/getCertifyId': ({ body }: Call<RealNameForm>) =>
      refusalBeforeFaceCheck(body.idCardNum) ?? issueCertificate(),
    'POST user-base/api/customer-personal/realNameAuthApp': ({ world, body }: Call<RealNameForm>) =>
      redeemCertificate(body.certifyId ?? '') ?? refusalAfterFaceCheck(body.idCardNum) ?? saveVerification(world, body),
    'POST user-base/api/customer-personal/realNameAuthWechat': ({ world, body }: Call<RealNameForm>) => {
      const refusal = refusalAfterFaceCheck(body.idCardNum)
      // The app sends this data on for a manual review.
      return refusal ? { ...refusal, data: { ...body, id: accountOf(world).person.userId } } : saveVerification(world, body)
    },
    'POST bff-farmer/app/manualReview': ({ world, body }: Call<RealNameForm>) => {
      accountOf(world).person.blockFlag = true
      schedule(world, 30, () => saveVerification(world, body))
      return ok()
    },
    'POST user-base/api/customer-personal/threeFactorVerify': ({ world, body }: Call<RealNameForm & { mobile: string }>) => {
      const { realName, idCardNum, mobile, hasThreeVerify } = accountOf(world).person
      const isMatch = hasThreeVerify && body.realName === realName && body.idCardNum === idCardNum && body.mobile === mobile
      return isMatch ? ok(true) : { ...ok(false), message: '姓名、身份证号与手机号不一致，请核对个人信息' }
    },
    'POST bff-farmer/weChat/realNameAuth': emptyResponse,
    'POST user-center/api/customer/updateCustIdCard': emptyResponse,

    // ---- changing the phone number ----
    'POST user-base/api/customer-personal/checkMobileRegister': isMobileTaken,
    'POST user-center/api/user/checkMobileRegister': isMobileTaken,
    'POST user-base/api/customer-personal/changeUserMobile': ({ world, body }) => {
      const { mobile, validCode } = body
      if (!isSmsCodeValid(mobile, validCode)) return wrongCodeRefusal()
      if (isTaken(mobile, world)) return refuse('该手机号已经被其他账号绑定，请联系客服')
      const { person, enterprises } = accountOf(world)
      Object.assign(person, { mobile, phone: mobile })
      for (const { identity } of enterprises) {
        if (identity.account === world.phone) identity.account = mobile
        identity.accountId = accountKey(mobile)
      }
      moveWorld(world, mobile)
      return ok()
    },
    'POST bff-farmer/weChat/realNameAuthForChangePhone': ({ world }) => requireVerified(world) ?? ok(),
    'POST bff-farmer/app/getCertifyIdForChangePhone': ({ world }) => requireVerified(world) ?? issueCertificate(),
    'POST bff-farmer/app/checkRealNameForChangePhone': ({ body }) => redeemCertificate(body.certifyId) ?? ok(),
    'POST user-center/api/customer/updateCustomerExtPhone': emptyResponse,

    // ---- address, messaging account, adviser ----
    'POST user-center/api/customer/updateCust': ({ world, body }: Call<UserRecord>) =>
      saveAddress(world, { ...body, detailAddress: body.address }),
    'POST user-base/api/customer-personal/updateCustomerAddress': ({ world, body }) => saveAddress(world, body),
    'POST user-center/api/customer/updateCustomerAddress': ({ world, body }) => saveAddress(world, body),
    'POST user-base/api/customer/bindOpenId': ({ world, query }) => {
      if (!isSmsCodeValid(query.mobile, query.validCode)) return wrongCodeRefusal()
      accountOf(world).person.openId = query.openId
      return ok()
    },
    'POST user-base/api/customer/unbindOpenId': ({ world, query }) => {
      const { person } = accountOf(world)
      if (!person.openId || person.openId !== query.openId) return refuse('该微信尚未绑定')
      person.openId = ''
      return ok()
    },
    'POST user-center/api/scanCode/farmer': ok(),
    'POST misc-center/api/dingtalk/getFarmerShadowAccount': emptyResponse,
  }),
} satisfies RouteTable
