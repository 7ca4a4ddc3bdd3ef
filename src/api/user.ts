// Accounts, customers, enterprises and bank cards.
import type { PagedList, PageRequest } from './common/page'
import { guestOptions, path } from './common/request'
import type { RequestOptions } from './common/request'
import { createClient } from './common/createClient'
import type { ConfigEntry, RegionFields } from './basics'

const request = createClient({
  // prettier-ignore
  numbers: [
    'status', 'unlockTime', 'total', 'customerType', 'auditStatus', 'step', 'auditType', 'faceVerifyStatus', 'sex',
    'rating', 'extraRef', 'seasonFlag', 'num',
  ],
  flags: ['hasVerify', 'hasThreeVerify', 'blockFlag'],
  lists: ['userTypes', 'list', 'companyAuditStatusListDTOList'],
})

export interface UserRecord extends RegionFields {
  userId?: string
  customerId?: string
  name?: string
  nickName?: string
  realName?: string
  mobile?: string
  phone?: string
  headId?: string
  openId?: string
  userTypes?: string[]
  /** Street and house number of the contact address. In `ext`, this field is called `address`. */
  detailAddress?: string
  address?: string
  /** Passed the identity check. */
  hasVerify?: boolean
  /** Name, identity number and phone were verified to belong to the same person. */
  hasThreeVerify?: boolean
  /** A manual identity review is in progress. */
  blockFlag?: boolean
  idCardNum?: string
  identityCardNo?: string
  idCardAddress?: string
  /** File ids of the two sides of the identity card. */
  idCardFront?: string
  idCardBack?: string
  realNameTime?: string
  customerName?: string
  /** The next fields are only set for an enterprise. */
  companyName?: string
  socialCreditCode?: string
  email?: string
  conName?: string
  type?: string
  /** More data of the same farmer. Fields that are missing in the outer record are read from here. */
  ext?: UserRecord
}

// ---- sign-in: first the phone number, then the person or enterprise account ----

export type LoginKind = 'mobile' | 'pwd' | 'sms' | 'weChat'

export interface LoginFields {
  mobile?: string
  password?: string
  validCode?: string
  /** Token of the one-tap sign-in. */
  accessToken?: string
  /** The next fields are for the sign-in with WeChat. */
  encryptedData?: string
  iv?: string
  authCode?: string
}

/** Result of the first sign-in step: the account that belongs to the phone number. */
export interface AuthorizedInfo {
  /** Only valid for the second sign-in step, in which the user chooses the person or enterprise account. */
  token: string
  encryptUserId: string
  phone: string
  openId?: string
  /** 0: deletion of the account was requested. */
  status?: number
}

/** After too many wrong passwords or codes, sign-in is blocked until `unlockTime` (milliseconds since 1970). */
export interface Lockout {
  unlockTime?: number
}

/** Ids of the person or enterprise account that the user has chosen. */
export interface AccountIds {
  encryptUserId?: string
  customerId?: string
}

export interface SessionInfo {
  token: string
  expireTime: string
}

export const userLogin = (kind: LoginKind, body: LoginFields) =>
  request.post<(AuthorizedInfo & Lockout) | null>(path`user-base/api/external-user/login/${kind}`, body)

export const customerLoginApi = (body: Partial<AuthorizedInfo> & AccountIds) =>
  request.post<SessionInfo | null>('user-base/api/external-user/login/customerPersonal', body)

export const enterpriseLoginApi = (body: Partial<AuthorizedInfo> & AccountIds) =>
  request.post<SessionInfo | null>('user-base/api/companyaccount/companyLogin', body)

/** Returns the signed-in user's record. `externalUserTypeCode`: 1 person, 2 enterprise. */
export const getUserInfo = (body: { externalUserTypeCode?: number | string } = {}, options: RequestOptions = {}) =>
  request.read<UserRecord | null>('user-base/api/customer-personal/getCurrentUserPersonal', body, options)

/** Requests the deletion of the account. To sign out, use the `logout` of the user store. */
export const logoff = () => request.post('user-base/api/external-user-logout-buff/logout')
export { logoff as customerLogout }

/** Cancels the deletion of the account after the first sign-in step. `logoutCancel` does the same, but needs only the phone number. */
export const cancelLogoff = (body: Partial<AuthorizedInfo> & { client?: number }) =>
  request.post('user-base/api/external-user/logout/cancel', body)

export const logoutCancel = (body: { mobile: string; client: number }) => request.post('user-center/api/logout/cancel', body)

/** Checks whether name, identity number and phone belong to the same person. */
export const threeFactorVerify = (body: { idCardNum: string; realName: string; mobile: string }) =>
  request.post<boolean>('user-base/api/customer-personal/threeFactorVerify', body)

/** Notifies the adviser whose QR code the user has scanned. */
export const scanCode = (body: {
  farmerId?: string
  farmerName?: string
  farmerPhone?: string
  consultantName?: string
  [scanned: string]: unknown
}) => request.post('user-center/api/scanCode/farmer', body)

// ---- identity ----

export interface RealNameForm {
  realName: string
  idCardNum: string
  idCardAddress: string
  idCardFrontHref?: string
  facePicture?: string
  /** Device data from the face check's plug-in. */
  metaInfo: string
  certifyId?: string
  idCardFront?: string
}

/** Starts a face check. Code "0035": the identity card belongs to another account. */
export const getCertifyId = (body: RealNameForm) =>
  request.post<{ certifyId: string } | null>('user-base/api/customer-personal/getCertifyId', body)

export const realNameAuthApp = (body: RealNameForm) =>
  request.post<{ realName?: string } | null>('user-base/api/customer-personal/realNameAuthApp', body)

/** Asks staff to review an identity check that failed. `body` is the request or the response of that check. */
export const manualReview = (body: object) => request.post('bff-farmer/app/manualReview', body)

export const realNameAuthWechat = (body: {
  realName: string
  idCardNum: string
  idCardAddress: string
  faceContrastPictureId: string
  idCardFront?: string
}) => request.post<{ realName?: string | false; id?: string } | null>('user-base/api/customer-personal/realNameAuthWechat', body)

/** Texts that were recognised in the photo of a document. Each kind of document has other fields. */
export interface RecognisedDocument {
  /** The next fields are read from the front of an identity card (the side with the portrait). */
  name?: string
  idNo?: string
  address?: string
  gender?: string
  ethnic?: string
  birth?: string
  /** The next fields are read from the back of an identity card (the side with the emblem). */
  signOrganization?: string
  signDate?: string
  expirationDate?: string
  /** The next fields are read from a bank card. */
  bankCardNo?: string
  bankName?: string
  /** The next fields are read from a business licence. The company's address is in `address`. */
  unitName?: string
  socialCode?: string
  legalPerson?: string
  type?: string
  registeredCapital?: string
  businessNature?: string
  incorporationDate?: string
  validityStartDte?: string
  validityPeriod?: string
}

/** Reads the texts in the photo of a document. `type`: "11" identity card, "21" bank card, "31" business licence. */
export const ocrRecognize = (body: {
  type: '11' | '21' | '31'
  ossId: string
  source: 'order'
  traceId: string
  idCardSide?: 'front' | 'back'
}) => request.read<RecognisedDocument | null>('user-center/api/common/ocrRecognize', body)

export const updateUserInfo = (body: UserRecord) => request.post('user-center/api/customer/updateCust', body)

export const updateCustomerAddressInfo = (body: {
  provinceCode?: string
  cityCode?: string
  districtCode?: string
  detailAddress?: string
}) => request.post('user-base/api/customer-personal/updateCustomerAddress', body)

/** Checks whether a phone number already belongs to an account. If so, the reply has the code "10000". */
export const checkMobileRegister = (body: { mobile: string }) => request.read('user-base/api/customer-personal/checkMobileRegister', body)

export const changeUserMobile = (body: { mobile: string; validCode: string }) =>
  request.post('user-base/api/customer-personal/changeUserMobile', body)
export { changeUserMobile as changeCustomerMobile }

export const updatePwd = (body: { mobile: string; password: string; validCode: string }) =>
  request.post('user-base/api/external-user/changePassword', body)

/** Sends an SMS code. `bizCode`: 10 for switching the account, 11 for linking the WeChat account. */
export const sendByVis = (params: { bizCode: number; phoneNum: string }) =>
  request.post('user-base/api/customer/sendByVis', null, { params })

export const bindOpenId = (params: { openId: string; mobile: string; validCode: string }) =>
  request.post('user-base/api/customer/bindOpenId', null, { params })

export const unBindOpenId = (openId: string) => request.post('user-base/api/customer/unbindOpenId', null, { params: { openId } })

export const updateCustIdCard = (body?: object) => request.post('user-center/api/customer/updateCustIdCard', body)
export const updateCustomerAddress = (body?: object) => request.post('/user-center/api/customer/updateCustomerAddress', body)

// ---- bank cards ----

export interface BankCard {
  id: string
  cardNo: string
  /** Code of the bank; "9999" for a passbook, for which the user enters the bank's name. */
  bankType: string
  bankName?: string
  /** Bank name that the user entered. Show it if `bankName` is empty. */
  bankDesc?: string
  opBankName?: string
  cnapsNo?: string
  /** File id of the photo. */
  bankCardFront?: string
  masterName?: string
  reservePhone?: string
}

export interface Bank {
  bankName: string
  bankNo: string
}

export interface BankBranch {
  opBankName: string
  cnapsNo: string
}

export const getBankCardList = () => request.get<BankCard[] | null>('user-center/api/bank/list')
export const getBankCardCode = (id: string) => request.get<BankCard | null>(path`user-center/api/bank/getDetail/${id}`)
export const getBankList = () => request.get<Bank[] | null>('user-center/api/bank/getBankList')

export const getOpenBankList = (body: { bankType: string; opBankName: string; page: { pageNo: number; pageSize: number } }) =>
  request.read<{ list: BankBranch[]; total: number } | null>('user-center/api/bank/getOpenBankList', body)

export interface BankCardForm {
  cardNo: string
  cardName: string
  bankType: string
  opBankName: string
  cnapsNo: string
  bankCardFront?: string
  reservePhone: string
  farmerId: string
  /** The SMS code. */
  verify: string
}

export const addBankCard = (body: BankCardForm) => request.post('bff-farmer/bankcard4Mate/create', body)

export interface PassbookForm {
  cardNo: string
  cardNocom?: string
  bankType: string
  bankDesc: string
  bankFile: (string | number)[]
  reservePhone: string
  farmerId: string
  verify: string
}

export const addBankPass = (body: PassbookForm) => request.post('user-center/api/bank/create', body)

export const editBankCard = (body: Pick<BankCard, 'id' | 'opBankName' | 'cnapsNo' | 'cardNo' | 'bankCardFront'>) =>
  request.post('user-center/api/bank/updateOpBankNameAndBankCardFront', body)

export const delBankCard = (body: { id: string }) => request.post('user-center/api/bank/remove', body)

// ---- registration of an enterprise: company, legal representative and contact are saved one after the other, then submitted ----

export interface AccountIdentity {
  customerId: string
  /** 1 person, 2 enterprise. */
  customerType: number
  /** The phone number. */
  account: string
  /** The second sign-in step sends this id as `encryptUserId`. */
  accountId: string
  customerName?: string
  companyName?: string
  /** 0 suspended, 1 active. */
  status: number
  /** 0 incomplete, 1 in review, 2 approved, 3 refused. */
  auditStatus?: number
  /** Last completed step of the enterprise's registration form. */
  step?: number
  companyApplyInfoId?: string
  /** Reasons of a refusal. `auditType` is the step of the form, 1 to 3. */
  companyAuditStatusListDTOList?: { auditType: number; auditReason: string }[]
}

export interface CompanyForm {
  businessLicenceOssId?: string
  socialCreditCode?: string
  companyName?: string
  legalName?: string
  companyEstablishedDate?: string
  companyValidFrom?: string
  companyValidTo?: string
  companyType?: string
  companyRegisteredCapital?: string
  residence?: string
  companyBusinessScope?: string
  companyProvinceAddress?: string
  companyProvinceAddressName?: string
  companyCityAddress?: string
  companyCityAddressName?: string
  companyDistrictAddress?: string
  companyDistrictAddressName?: string
  companyStreetAddress?: string
  companyStreetAddressName?: string
  companyVillageAddress?: string
  companyVillageAddressName?: string
  companyDetailAddress?: string
  auditStatus?: number
  auditReason?: string
}

export interface LegalForm {
  legalIdCardFront?: string
  legalIdCardBack?: string
  legalName?: string
  legalGender?: string
  legalIdCardNum?: string
  legalNation?: string
  legalBirthday?: string
  legalIdCardAddress?: string
  legalIssuingAuthority?: string
  legalIdCardEffectiveDate?: string
  legalIdCardExpiringDate?: string
}

export interface ContactForm {
  idCardFront?: string
  idCardBack?: string
  authorizationLetterOssId?: string
  phone?: string
  name?: string
  idCardNum?: string
  gender?: string
  nation?: string
  idCardAddress?: string
  birthday?: string
  issuingAuthority?: string
  idCardEffectiveDate?: string
  idCardExpiringDate?: string
  /** 1: passed the face check; 0: staff review the photo. */
  faceVerifyStatus?: number
  faceContrastPictureId?: string
  auditStatus?: number
  auditReason?: string
}

/** Ids of an enterprise's registration. Both are empty before the form is saved for the first time. */
export interface CompanyApplication {
  customerId?: string | number
  companyApplyInfoId?: string
}

export const getCurrentAccountAllUserInfo = () =>
  request.read<AccountIdentity[] | null>('user-base/api/customer/getCurrentAccountAllUserInfo')

export const getEnterpriseList = (body: Partial<AuthorizedInfo>) =>
  request.read<AccountIdentity[] | null>('user-base/api/companyaccount/get', body)

export const deleteCompany = (customerId: string) =>
  request.get(path`user-base/api/companyaccount/delete?customerId=${customerId}`, {}, { isWrite: true })

export const addOrUpdateCompanyInfo = (body: CompanyForm & CompanyApplication & { encryptUserId: string }) =>
  request.post<CompanyApplication | null>('user-base/api/companyaccount/companyApplyInfo/addOrUpdateForNotReview', body)

export const addOrUpdateLegalInfo = (body: LegalForm & CompanyApplication) =>
  request.post<CompanyApplication | null>('user-base/api/companyaccount/companyLegalApplyInfo/addOrUpdateForNotReview', body)

export const addOrUpdateContactsInfo = (body: ContactForm & CompanyApplication) =>
  request.post('user-base/api/companyaccount/companyContactsApplyInfo/addOrUpdateForNotReview', body)

export const submitCompanyAllInfo = (body: CompanyApplication) => request.post('user-base/api/companyaccount/submitCompanyAllInfo', body)

export const queryCompanyInfo = (body: Pick<CompanyApplication, 'customerId'>) =>
  request.read<CompanyForm | null>('user-base/api/customer-company-apply-info/get', body)

export const queryCorporateInfo = (body: Pick<CompanyApplication, 'customerId'>) =>
  request.read<LegalForm | null>('user-base/api/customer-company-apply-info/companyLegalApplyInfo/get', body)

export const queryContactInfo = (body: Pick<CompanyApplication, 'customerId'>) =>
  request.read<ContactForm | null>('user-base/api/customer-company-contacts-apply-info/get', body)

export const updateCompanyLegalChange = (body: CompanyForm & LegalForm & { customerId: string }) =>
  request.post('user-base/api/customer-company-apply-info/addOrUpdateForNotChange', body)

export const updateContactsChange = (body: ContactForm & { customerId: string }) =>
  request.post('user-base/api/customer-company-contacts-apply-info/addOrUpdateForChange', body)

interface ContactPerson {
  metaInfo: string
  idCardNum: string
  realName: string
}

export const getCertifyIdForCompanyContact = (body: ContactPerson) =>
  request.post<{ certifyId: string } | null>('user-base/api/customer-personal/getCertifyIdForCompanyContact', body)

export const checkRealNameForCompanyContact = (body: ContactPerson & { certifyId: string }) =>
  request.post('user-base/api/customer-personal/checkRealNameForCompanyContact', body)

/** Checks whether a template of the authorisation letter can be downloaded. If not, the reply is a refusal. */
export const judgeCompanyAuthorizationLetter = () =>
  request.read('user-base/api/company-authorization-letter-config/judgeCompanyAuthorizationLetter')

export interface PhoneOwner {
  realName?: string
  idCardNum?: string
  /** 1 male, 2 female. */
  sex?: number
  idCardFront?: string
  idCardBack?: string
  idCardAddress?: string
  birthday?: string
  issuingAuthority?: string
  idCardEffectiveDate?: string
  idCardExpiringDate?: string
}

export const getUserInfoByPhone = (phone: string) =>
  request.read<PhoneOwner | null>('user-base/api/customer/getContacts', null, { params: { phone } })

// ---- settings, and the evaluation of work that staff did for the user ----

export const getConfigByKey = (configKey: string) =>
  request.read<ConfigEntry | null>('user-center/api/sys/config/getConfigByKey', { configKey }, guestOptions)

/** A task that staff did for the user, and the user's evaluation of it. */
export interface Evaluation {
  /** Task id; `nodeId` is the task's step. */
  insId: string
  nodeId: string
  /** Ids of the task's form, for `getFormConfig` and `getConfigRecord`. */
  versionId: string
  enId: string
  recordId: string
  /** "New" until the user has evaluated it. */
  status: string
  templateName: string
  assigneeName: string
  submitTime: string
  /** "rating": the user gives stars; "conform": the user says whether the staff member filled in the form correctly. */
  evaluateModel: string
  /** Two points per star. */
  rating?: number
  /** The user's answer. "1": the form is correct; "2": the form isn't correct. */
  conform?: string
  description?: string
}

const taskRequest = createClient({ numbers: ['total', 'rating'], lists: ['list'], texts: ['conform'] })

export const taskEvaluatePage = (body: PageRequest) =>
  taskRequest.read<PagedList<Evaluation> | null>('task-center/api/task/taskEvaluate/page', body)

export const taskEvaluateSubmit = (body: {
  evaluateModel: string
  description: string
  instanceId: string
  nodeId: string
  rating?: number
  conform?: string
}) => request.post('task-center/api/task/taskEvaluate/submit', body)

/** Whether a task has a second form (`extraRef`), and where the values of that form are. */
export interface FormReference {
  extraRef?: number
  extraRefId?: string
  extraRefUrl?: string
  domainUrl?: string
  refBizId?: string
}

export const getFormRef = (id: string) => request.read<FormReference | null>('task-center/api/task-instance/detailById', { id })

/** How the backend describes a field of a form. `label` has the field's value. */
export interface FormField {
  /** "array" is a table, "object" a group of fields; otherwise "boolean" or a plain value. */
  type?: string
  title?: string
  properties?: FormFields
  items?: { 'ui:order'?: string[]; properties?: Record<string, { title?: string }> }
  'ui:widget'?: string
  'ui:options'?: { type?: string }
  /** Options to choose from. */
  static?: { label: string; value: unknown }[]
  format?: string
  label?: unknown
}

export type FormFields = Record<string, FormField>

/** Returns the definition of a form. `config` is JSON text; its `schema.properties` has the form's fields, in order. */
export const getFormConfig = (formVersionId: string) =>
  request.get<{ config: string } | null>(path`task-center/api/form-config-version/${formVersionId}`)

/** Returns the saved values of a form, by the names of its fields. */
export const getConfigRecord = (entityId: string, entityDataId: string) =>
  request.get<Record<string, unknown> | null>(path`task-center/api/dataModule/content/${entityId}/${entityDataId}`)

export interface Season {
  id: string
  startDate: string
  endDate: string
  /** 2: the current season. */
  seasonFlag?: number
}

export const seasons = () => request.get<Season[] | null>('/product-center/api/farmerSeason/seasons')

/** Returns the number of bookings with each status, such as "inTransit". */
export const getTransUnit = () => request.get<{ numType: string; num: number }[]>('order-center/api/grain/saleBook/bookStatusCount')

// ---- endpoints that no page uses yet ----

export const userLogout = (body?: object) => request.post('/user-center/api/logout', body)
export const webLogout = (body?: object) => request.post('user-center/api/userOperLogOut', body)
export const miniLogin = (body?: object) => request.post('bff-farmer/weChat/mini/login', body)
export const webLogin = (body?: object) => request.post('user-center/api/login/pwd', body, { operFrom: '1' })
export const userRegister = (body?: object) => request.post('user-center/api/app/customer/create', body)
export const updateRealName = (body?: object) => request.post('bff-farmer/weChat/realNameAuth', body)
export const getCurrentCustomer = (query?: object) => request.get<UserRecord | null>('user-center/api/customer/current', query)
export const getCAccount = () => request.post('misc-center/api/dingtalk/getFarmerShadowAccount')
export const fastLogin = (body?: object) => request.post('user-center/api/login/mobile', body)
export const loginBySms = (body?: object) => request.post('user-center/api/login/sms', body)
