// Service advisers (服务顾问): a farmer's own adviser, and the application to become one.
import type { AdviserApplication, AdviserContract, Adviser } from '@/api/adviser'
import { getAccount, isExistingCustomer } from '../account'
import { getDateFromToday, schedule, createId, ok, createOncePerUser, refuse, sendSms, requireSignIn } from '../core'
import type { User } from '../core'
import { storeDocument } from '../pages/documents'

const contactRegion = { contactProvinceName: '黑龙江省', contactCityName: '绥化市' }

/** The advisers by `consultantId`, which their QR codes contain. */
const advisers: Record<string, Adviser> = {
  '1001': {
    ...contactRegion,
    phone: '13800451001',
    username: '李建国',
    headUrl: '/pictures/adviser/li-jianguo.svg',
    email: 'lijianguo@tillmora.example',
    contactDistrictName: '北林区',
    contactStreetName: '西长发镇',
    contactVillageName: '永安村',
    contactAddress: '村委会东侧120米',
    addressDetailInfoReqList: [
      { address: '黑龙江省绥化市北林区西长发镇永安村' },
      { address: '黑龙江省绥化市北林区西长发镇长发村' },
      { address: '黑龙江省绥化市北林区永安满族镇' },
    ],
  },
  '1002': {
    ...contactRegion,
    phone: '13800451002',
    username: '王秀兰',
    headUrl: '/pictures/adviser/wang-xiulan.svg',
    email: '',
    contactDistrictName: '望奎县',
    contactStreetName: '通江镇',
    contactVillageName: '坤头村',
    contactAddress: '',
    addressDetailInfoReqList: [{ address: '黑龙江省绥化市望奎县通江镇' }],
  },
}

/**
 * An application starts as REVIEWING and becomes REFUSED or SIGNING. An update of a refused
 * application leads back to REVIEWING, and SIGNING ends in CONFIRMED. Without an application, the
 * stage is undefined.
 */
type Stage = 'REVIEWING' | 'REFUSED' | 'SIGNING' | 'CONFIRMED'

/**
 * `adviser` is the person who serves this user, while the other fields describe the user's own
 * application to become one. `stage` and `contracts` belong to `application` and are cleared
 * together with it. `contracts` stays empty until the review has passed.
 */
interface AdviserData {
  adviser: Adviser | null
  application: AdviserApplication | null
  stage?: Stage
  contracts: AdviserContract[]
}

/**
 * Handlers and scheduled steps change this one object per user directly. The adviser in it is a
 * shared entry of `advisers`, not a copy, so changing its fields would change it for every user
 * who has that adviser.
 */
const getAdviserData = createOncePerUser<AdviserData>((user) => ({
  // New users have no adviser. Users whose phone number ends in 0 have none either, so that choosing an adviser can be tested.
  adviser: !isExistingCustomer(user) || user.firstPhone.endsWith('0') ? null : advisers['1001'],
  application: null,
  contracts: [],
}))

/** Time for the user to choose an adviser by QR code, before one is assigned automatically. */
const ASSIGNMENT_SECONDS = 30

/**
 * The adviser is checked again when the step runs, because the user may have chosen one in the
 * meantime. The check also makes repeated steps harmless: each request for the current adviser
 * schedules one while there is none, but only the first assigns an adviser and sends the SMS.
 */
function assignAdviser(user: User): void {
  const adviserData = getAdviserData(user)
  if (adviserData.adviser) return
  adviserData.adviser = advisers['1001']
  sendSms(user.phone, `您的服务顾问是${adviserData.adviser.username}，电话${adviserData.adviser.phone}，有事随时联系。`)
}

/** Returns the status of the user's application to become an adviser, or an empty string. The app's menu depends on it. */
export const getAdviserApplicationStatus = (user: User): string => getAdviserData(user).stage ?? ''

/**
 * The keys are the agreement types, and `createContracts` makes one contract for each. Their order
 * matters: the contract for the first key gets its document immediately.
 */
const agreementTitles: Record<string, string> = {
  promotion: '服务顾问推广合作服务协议',
  standard: '服务顾问服务规范',
  calstandard: '服务顾问推广合作费用计算规范',
  regimen: '服务顾问管理制度',
}

/**
 * Stores a new document at each call and returns its id. Without `signedOn` it is the text to
 * read, whose id goes into `contractOssId`; with a date it is the signed copy, whose id goes into
 * `signFileId`.
 */
function createAgreement(user: User, agreementType: string, signedOn?: string): string {
  const title = agreementTitles[agreementType]
  // The name comes from the identity card, which every account has, and not from the person's
  // record, where `realName` is missing before the identity check.
  const signer = getAccount(user).identityCard.name
  const paragraphs = [
    '甲方：Varrow粮食集团有限公司',
    `乙方：${signer}`,
    `乙方自愿担任甲方的服务顾问，双方就“${title}”约定如下。`,
    '一、乙方向本村农户介绍售粮、存粮和农资服务，价格与流程以Tillmora中公布的为准，不得夸大。',
    '二、乙方不得向农户收取任何费用，不得代管农户的银行卡、密码和验证码。',
    '三、甲方每月核对乙方服务的农户和粮食数量，次月十五日前把服务费付至乙方本人的银行卡。',
    '四、农户的投诉经查属实的，甲方可以暂停或者终止合作。',
    '五、合作期限为一年，期满前双方均无异议的，自动延续一年。',
    '六、本文件自双方签署之日起生效，电子签名与手写签名具有同等效力。',
  ]
  return storeDocument({ title, paragraphs, signer, signedOn })
}

/** Creates the contracts that an adviser must sign. Only the first has a document; the others get one when the user previews them. */
const createContracts = (user: User): AdviserContract[] =>
  (Object.keys(agreementTitles) as AdviserContract['agreementType'][]).map((agreementType, index) => ({
    id: createId(),
    agreementType,
    signFileId: null,
    contractOssId: index === 0 ? createAgreement(user, agreementType) : null,
  }))

/**
 * A reason of exactly 10 characters passes and one of 9 is refused. The refusal SMS quotes this
 * number as well.
 */
const MIN_REASON_LENGTH = 10

/** Simulates the review of an application. It refuses an application whose reason is too short. */
function reviewApplication(user: User): void {
  const adviserData = getAdviserData(user)
  adviserData.stage = 'REVIEWING'
  schedule(user, 8, () => {
    // The application is read when the step runs, not when it is scheduled. If the user edits the
    // reason within these 8 seconds, the new text is judged.
    if (adviserData.application!.applyReasion.length < MIN_REASON_LENGTH) {
      adviserData.stage = 'REFUSED'
      sendSms(user.phone, `您的服务顾问申请未通过审核：申请理由不足${MIN_REASON_LENGTH}个字，请在“成为顾问”中补充后重新提交。`)
    } else {
      adviserData.stage = 'SIGNING'
      adviserData.contracts = createContracts(user)
      sendSms(user.phone, '您的服务顾问申请已通过审核，请在“顾问签约”中阅读并签署合同。')
    }
  })
}

/**
 * Searches only this user's contracts, so the id of another user's contract is treated as unknown.
 */
const findContract = (user: User, id: string) => getAdviserData(user).contracts.find((contract) => contract.id === id)
const refuseUnknownContract = () => refuse('合同不存在，请返回后重试')

export default requireSignIn({
  'GET bff-farmer/app/counselor/current': ({ user }) => {
    const { adviser } = getAdviserData(user)
    // This response still contains null. The app sees the assigned adviser only when it asks again
    // after the step has run.
    if (!adviser) schedule(user, ASSIGNMENT_SECONDS, () => assignAdviser(user))
    return ok(adviser)
  },

  'POST bff-farmer/app/counselor/bind': ({ user, body }) => {
    const adviser = advisers[body.consultantId]
    if (!adviser) return refuse('没有找到这位服务顾问，请核对二维码')
    // Replaces an adviser the user already has, too. An assignment that is still pending then does
    // nothing.
    getAdviserData(user).adviser = adviser
    return ok(adviser)
  },

  'POST bff-consultant/api/badRecord/add': ({ body }) => (body.violationDesc ? ok() : refuse('请填写举报理由')),

  'POST bff-consultant/api/recruit/recruit-operator-apply/detailByUserId': ({ user }) => ok(getAdviserData(user).application),

  'POST bff-consultant/api/recruit/recruit-operator-apply/currentPoolStatus': ({ user }) => ok(getAdviserData(user).stage === 'CONFIRMED'),

  'POST bff-consultant/api/recruit/recruit-operator-apply/add-wechat': ({ user, body }) => {
    const adviserData = getAdviserData(user)
    if (adviserData.application) return refuse('您已提交过申请，请勿重复提交')
    // `id` comes after the spread, so that an id in the request can't replace the new one. The
    // later routes compare their `id` with this value.
    adviserData.application = { ...body, id: createId() }
    reviewApplication(user)
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/update': ({ user, body }) => {
    const adviserData = getAdviserData(user)
    if (adviserData.application?.id !== body.id) return refuse('申请不存在，请重新填写')
    // The request replaces the whole application; fields that it leaves out are lost, not merged
    // from the old one.
    adviserData.application = body
    // Only a refused application needs a new review. During REVIEWING the pending step reads the
    // new text anyway, and in the later stages an edit doesn't change the stage.
    if (adviserData.stage === 'REFUSED') reviewApplication(user)
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/applyWithContractList': ({ user }) => {
    // What remains after the three refusals is SIGNING or CONFIRMED, so the contracts can still be
    // listed after the user has become an adviser.
    const { application, stage, contracts } = getAdviserData(user)
    if (!application) return refuse('您还没有提交服务顾问申请')
    if (stage === 'REVIEWING') return refuse('您的申请正在审核，通过后即可签订合同')
    if (stage === 'REFUSED') return refuse('您的申请未通过审核，请补充申请理由后重新提交')
    return ok({ id: application.id, recruitContractSignDTOList: contracts })
  },

  'POST bff-consultant/api/recruit/recruit-contract-sign/previewContract': ({ user, body }) => {
    const contract = findContract(user, body.id)
    if (!contract) return refuseUnknownContract()
    // Creates the document at the first preview only. Later previews return the same id.
    contract.contractOssId ??= createAgreement(user, contract.agreementType)
    return ok({ contractOssId: contract.contractOssId })
  },

  'POST bff-consultant/api/recruit/recruit-contract-sign/signContract': ({ user, body }) => {
    const contract = findContract(user, body.id)
    if (!contract) return refuseUnknownContract()
    if (contract.signFileId) return refuse('该合同已签署')
    sendSms(user.phone, '您有一份服务顾问合同待签署，请点击短信中的链接完成签署。')
    // Simulates the user's signature through the link in the SMS.
    schedule(user, 8, () => (contract.signFileId ??= createAgreement(user, contract.agreementType, getDateFromToday())))
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/apply_Wechat_refuse_sign': ({ user, body }) => {
    const adviserData = getAdviserData(user)
    if (adviserData.application?.id !== body.id) return refuse('申请不存在')
    // Clearing the application lets `add-wechat` accept a new one. The user's own adviser isn't
    // affected.
    Object.assign(adviserData, { application: null, stage: undefined, contracts: [] })
    return ok()
  },

  'POST bff-consultant/api/recruit/recruit-operator-apply/apply_Wechat_Update_confirming': ({ user, body }) => {
    const adviserData = getAdviserData(user)
    if (adviserData.application?.id !== body.id) return refuse('申请不存在')
    if (adviserData.contracts.some((contract) => !contract.signFileId)) return refuse('请先签署全部合同')
    if (!body.bankId) return refuse('请选择银行卡')
    // From now on `currentPoolStatus` returns true, and `getAdviserApplicationStatus` reports the
    // new stage to the app's menu.
    adviserData.stage = 'CONFIRMED'
    sendSms(user.phone, '欢迎您成为Varrow服务顾问！')
    return ok()
  },
})
