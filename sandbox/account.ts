// The account of a phone number: a person and their enterprises. The user signs in as one of them.
import type { AccountIdentity, CompanyForm, ContactForm, LegalForm, UserRecord } from '@/api/user'
import { getDateFromToday, getTimestamp, createOncePerUser, refuse } from './core'
import type { Caller, User } from './core'
import { sampleFiles } from './files'
import { getParentCode, getPlaceName, listPlaces } from './regions'

/** The text on a person's identity card. */
export interface IdentityCard {
  name: string
  idNo: string
  gender: string
  ethnic: string
  birth: string
  address: string
  signOrganization: string
  signDate: string
  expirationDate: string
}

export interface Enterprise {
  identity: AccountIdentity & { companyName: string; auditStatus: number }
  company: CompanyForm
  legal: LegalForm
  contact: ContactForm
  /** Submitted changes that aren't approved yet. */
  changes?: Partial<Pick<Enterprise, 'company' | 'legal' | 'contact'>>
}

export interface Account {
  /** True after the first sign-in with this phone number. */
  isRegistered: boolean
  isDeletionRequested: boolean
  password: string
  /** The user's WeChat id. `person` contains it only after the user has linked the WeChat account. */
  openId: string
  identityCard: IdentityCard
  person: UserRecord & { userId: string; customerId: string }
  enterprises: Enterprise[]
}

/** Creates an id that is the same after a restart of the sandbox. Tokens contain such ids, so they stay valid. */
const createStableId = (phone: string, number: number) => `17${phone.padStart(11, '0')}${String(number).padStart(6, '0')}`

const pick = <T>(list: T[], seed: number) => list[seed % list.length]

export const isPhone = (text: unknown) => /^1\d{10}$/.test(String(text))
export const refuseWrongCode = () => refuse('验证码错误或已过期')

/** Creates a valid identity number. Its last digit is even, so it passes the identity check (see identityCheck.ts). */
export function createIdentityNumber(district: string, birth: string, seed: number): string {
  for (let sequence = seed % 900; ; sequence += 2) {
    const digits = district + birth.replaceAll('-', '') + String(sequence).padStart(3, '0')
    const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (2 ** (17 - index) % 11), 0)
    const checkDigit = '10X98765432'[sum % 11]
    if ('02468'.includes(checkDigit)) return digits + checkDigit
  }
}

/** Returns the codes and names of a village and of its town, county, city and province. */
export function getRegionFields(village: string): UserRecord {
  const streetCode = getParentCode(village)
  const districtCode = getParentCode(streetCode)
  const cityCode = getParentCode(districtCode)
  return addPlaceNames({ provinceCode: getParentCode(cityCode), cityCode, districtCode, streetCode, villageCode: village })
}

export function addPlaceNames(record: UserRecord): UserRecord {
  return {
    ...record,
    provinceName: getPlaceName(record.provinceCode),
    cityName: getPlaceName(record.cityCode),
    districtName: getPlaceName(record.districtCode),
    streetName: getPlaceName(record.streetCode),
    villageName: getPlaceName(record.villageCode),
  }
}

const homeDistricts = ['230126', '230184', '230125', '231281', '231224', '230281', '230231', '230882', '220122', '220182', '220322']
const surnames = ['王', '李', '张', '刘', '陈', '杨', '赵', '孙', '周', '吴', '徐', '马', '高', '郭', '宋']
const maleNames = ['建国', '德福', '永贵', '长海', '国栋', '树林', '志强', '玉山']
const femaleNames = ['秀兰', '桂芝', '淑芬', '玉梅', '春华', '凤英', '艳丽', '晓红']

function createIdentityCard(seed: number, district: string, address: string): IdentityCard {
  const female = seed % 2 === 0
  const birth = `${1960 + (seed % 25)}-${String((seed % 12) + 1).padStart(2, '0')}-${String((seed % 27) + 1).padStart(2, '0')}`
  return {
    name: pick(surnames, seed) + pick(female ? femaleNames : maleNames, Math.floor(seed / 15)),
    // The second-last digit of an identity number is even for women and odd for men.
    idNo: createIdentityNumber(district, birth, (seed % 400) * 2 + (female ? 0 : 1)),
    gender: female ? '女' : '男',
    ethnic: '汉',
    birth,
    address,
    signOrganization: `${getPlaceName(district)}公安局`,
    signDate: '2016-05-18',
    expirationDate: '2036-05-18',
  }
}

function formatAddress(record: UserRecord): string {
  return [record.provinceName, record.cityName, record.districtName, record.streetName, record.villageName].join('')
}

/** The fields of the person's record that change when the identity check has passed. */
export function createVerifiedFields(name: string, idNo: string, address: string): Partial<UserRecord> {
  return {
    name,
    realName: name,
    idCardNum: idNo,
    identityCardNo: idNo,
    idCardAddress: address,
    realNameTime: getTimestamp(),
    hasVerify: true,
    // An identity number that ends in 7 simulates a phone number that is registered to another person.
    hasThreeVerify: !idNo.endsWith('7'),
    blockFlag: false,
  }
}

const createLegalForm = (identityCard: IdentityCard): LegalForm => ({
  legalIdCardFront: sampleFiles.idCardFront,
  legalIdCardBack: sampleFiles.idCardBack,
  legalName: identityCard.name,
  legalGender: identityCard.gender,
  legalIdCardNum: identityCard.idNo,
  legalNation: identityCard.ethnic,
  legalBirthday: identityCard.birth,
  legalIdCardAddress: identityCard.address,
  legalIssuingAuthority: identityCard.signOrganization,
  legalIdCardEffectiveDate: identityCard.signDate,
  legalIdCardExpiringDate: identityCard.expirationDate,
})

const createContactForm = (identityCard: IdentityCard, phone: string): ContactForm => ({
  phone,
  idCardFront: sampleFiles.idCardFront,
  idCardBack: sampleFiles.idCardBack,
  authorizationLetterOssId: sampleFiles.authorizationLetter,
  name: identityCard.name,
  gender: identityCard.gender,
  idCardNum: identityCard.idNo,
  nation: identityCard.ethnic,
  birthday: identityCard.birth,
  idCardAddress: identityCard.address,
  issuingAuthority: identityCard.signOrganization,
  idCardEffectiveDate: identityCard.signDate,
  idCardExpiringDate: identityCard.expirationDate,
  faceVerifyStatus: 1,
})

export const createCreditCode = (district: string, seed: number) => `91${district}MA1C${String((seed % 90000) + 10000)}X`

function createCompanyForm(name: string, code: string, legalName: string, region: UserRecord): CompanyForm {
  return {
    businessLicenceOssId: sampleFiles.businessLicence,
    socialCreditCode: code,
    companyName: name,
    legalName,
    companyEstablishedDate: '2017-03-21',
    companyValidFrom: '2017-03-21',
    companyValidTo: '长期',
    companyType: name.endsWith('合作社') ? '农民专业合作社' : '有限责任公司',
    companyRegisteredCapital: '伍佰万元整',
    residence: `${formatAddress(region)}1号`,
    companyBusinessScope: '粮食种植、收购、烘干、仓储及销售',
    companyProvinceAddress: region.provinceCode,
    companyProvinceAddressName: region.provinceName,
    companyCityAddress: region.cityCode,
    companyCityAddressName: region.cityName,
    companyDistrictAddress: region.districtCode,
    companyDistrictAddressName: region.districtName,
    companyStreetAddress: region.streetCode,
    companyStreetAddressName: region.streetName,
    companyVillageAddress: region.villageCode,
    companyVillageAddressName: region.villageName,
    companyDetailAddress: '1号',
  }
}

/** Creates one enterprise in each state that the account selection can show. */
function createEnterprises(phone: string, seed: number, identityCard: IdentityCard, region: UserRecord): Enterprise[] {
  const county = region.districtName?.slice(0, -1) ?? ''
  // The second enterprise is registered with another phone number, so that switching to it requires an SMS code.
  const officePhone = phone.slice(0, 7) + String((Number(phone.slice(7)) + 5000) % 10000).padStart(4, '0')
  const samples: [string, Partial<AccountIdentity> & { auditStatus: number }][] = [
    ['丰盈玉米种植专业合作社', { auditStatus: 2 }],
    ['瑞禾粮食贸易有限公司', { auditStatus: 2, account: officePhone }],
    ['金穗农机服务专业合作社', { auditStatus: 1 }],
    [
      '绿野水稻种植专业合作社',
      {
        auditStatus: 3,
        companyAuditStatusListDTOList: [
          { auditType: 1, auditReason: '营业执照照片不清晰，请重新拍摄' },
          { auditType: 3, auditReason: '授权书未加盖公章' },
        ],
      },
    ],
    ['沃土大豆种植专业合作社', { auditStatus: 2, status: 0 }],
    ['兴旺粮食烘干有限公司', { auditStatus: 0, step: 2 }],
  ]
  return samples.map(([name, fields], index) => {
    const companyName = county + name
    return {
      identity: {
        customerId: createStableId(phone, 11 + index),
        customerType: 2,
        account: phone,
        accountId: encodeAccountKey(phone),
        customerName: companyName,
        companyName,
        status: 1,
        step: 3,
        companyApplyInfoId: createStableId(phone, 31 + index),
        ...fields,
      },
      company: createCompanyForm(companyName, createCreditCode(region.districtCode ?? '', seed + index), identityCard.name, region),
      legal: fields.auditStatus ? createLegalForm(identityCard) : {},
      contact: fields.auditStatus ? createContactForm(identityCard, fields.account ?? phone) : {},
    }
  })
}

/** The account's id in sign-in requests, where it is called `encryptUserId`. */
export const encodeAccountKey = (phone: string) => Buffer.from(phone).toString('base64url')
export const decodeAccountKey = (key = '') => Buffer.from(key, 'base64url').toString()

/** Users whose first phone number starts with 199 are verified customers with sample data. */
export const isExistingCustomer = ({ firstPhone }: User) => firstPhone.startsWith('199')

/** Phone numbers with this prefix belong to drivers. The driver 188… works for the farmer 199… with the same last eight digits. */
export const DRIVER_PREFIX = '188'

export const getAccount = createOncePerUser<Account>((user) => {
  const { phone } = user
  // Gives a driver another name than the farmer with the same last digits.
  const seed = (Number(phone.slice(-6)) || 0) + (phone.startsWith(DRIVER_PREFIX) ? 37 : 0)
  const homeDistrict = pick(homeDistricts, seed)
  const town = listPlaces(homeDistrict)[seed % 3]
  const place = getRegionFields(pick(listPlaces(town.code), seed).code)
  const identityCard = createIdentityCard(seed, homeDistrict, `${formatAddress(place)}${(seed % 80) + 1}号`)
  const nickName = `用户${phone.slice(-4)}`
  return {
    isRegistered: false,
    isDeletionRequested: false,
    password: '',
    openId: `o${Buffer.from(`tillmora${phone}`).toString('base64url')}`,
    identityCard,
    person: {
      userId: createStableId(phone, 1),
      customerId: createStableId(phone, 2),
      userTypes: ['farmer'],
      name: nickName,
      nickName,
      mobile: phone,
      phone,
      hasVerify: false,
      hasThreeVerify: false,
      blockFlag: false,
      ...(isExistingCustomer(user) && {
        ...place,
        detailAddress: `${(seed % 80) + 1}号`,
        ...createVerifiedFields(identityCard.name, identityCard.idNo, identityCard.address),
        realNameTime: `${getDateFromToday(-400)} 09:30:00`,
        idCardFront: sampleFiles.idCardFront,
        idCardBack: sampleFiles.idCardBack,
      }),
    },
    enterprises: isExistingCustomer(user) ? createEnterprises(phone, seed, identityCard, place) : [],
  }
})

export const findEnterprise = (user: User, customerId: string) =>
  getAccount(user).enterprises.find(({ identity }) => identity.customerId === customerId)

/** The person or enterprise as which the user is signed in. */
export interface ActingIdentity {
  type: 1 | 2
  customerId: string
  name: string
  phone: string
  /** The identity-card number, or the enterprise's credit code. */
  idNumber: string
  enterprise?: Enterprise
}

export function getCurrentIdentity({ user, session }: Caller): ActingIdentity {
  const { person } = getAccount(user)
  const enterprise = session?.type === 2 ? findEnterprise(user, session.customerId) : undefined
  if (enterprise) {
    const { customerId, companyName, account } = enterprise.identity
    const { socialCreditCode = '' } = enterprise.company
    return { type: 2, customerId, name: companyName, phone: account, idNumber: socialCreditCode, enterprise }
  }
  const { customerId, realName, name = '', idCardNum = '' } = person
  return { type: 1, customerId, name: realName ?? name, phone: user.phone, idNumber: idCardNum }
}

/** Like `createOncePerUser`, but with separate data for the person and for each of their enterprises. */
export function createOncePerIdentity<T>(create: (identity: ActingIdentity, user: User) => T): (caller: Caller) => T {
  const getValuesByCustomer = createOncePerUser(() => new Map<string, T>())
  return (request) => {
    const identity = getCurrentIdentity(request)
    const valuesByCustomer = getValuesByCustomer(request.user)
    if (!valuesByCustomer.has(identity.customerId)) valuesByCustomer.set(identity.customerId, create(identity, request.user))
    return valuesByCustomer.get(identity.customerId)!
  }
}

/** The bank account number of a sample customer. A person and their enterprises have different ones. */
export const getBankAccountNumber = ({ type, phone }: Pick<ActingIdentity, 'type' | 'phone'>) => `6228480${type}7123456${phone.slice(-4)}`

/** Creates a caller for the person or enterprise with this identity number or credit code, for steps that run without a request. */
export function createCaller(user: User, idNumber: string): Caller {
  const enterprise = getAccount(user).enterprises.find(({ company }) => company.socialCreditCode === idNumber)
  return { user, session: enterprise && { phone: user.phone, type: 2, customerId: enterprise.identity.customerId } }
}

/** The person or enterprise with this identity number or credit code. */
export function findOwner(user: User, idNumber?: string): { name: string; phone: string; address?: string } {
  const { person, enterprises } = getAccount(user)
  const enterprise = enterprises.find(({ company }) => company.socialCreditCode === idNumber)
  if (enterprise)
    return { name: enterprise.identity.companyName, phone: enterprise.identity.account, address: enterprise.company.residence }
  return { name: person.realName ?? '', phone: user.phone, address: person.idCardAddress }
}

/** The user record that the app stores after the sign-in. */
export function getUserRecord(caller: Caller): UserRecord {
  const { person } = getAccount(caller.user)
  const { enterprise, phone, name } = getCurrentIdentity(caller)
  if (!enterprise) return { ...person, address: person.detailAddress, ext: { userId: person.userId, realName: person.realName } }
  const { company, contact, identity } = enterprise
  return {
    userId: identity.customerId,
    customerId: identity.customerId,
    userTypes: ['enterprise'],
    name,
    mobile: phone,
    openId: person.openId,
    companyName: name,
    socialCreditCode: company.socialCreditCode,
    conName: contact.name,
    type: '联系人',
    realName: contact.name,
    idCardNum: contact.idCardNum,
    hasVerify: true,
    hasThreeVerify: true,
    // Pass every region code: the village's code isn't enough, because an enterprise's address can have no village.
    ...addPlaceNames({
      provinceCode: company.companyProvinceAddress,
      cityCode: company.companyCityAddress,
      districtCode: company.companyDistrictAddress,
      streetCode: company.companyStreetAddress,
      villageCode: company.companyVillageAddress,
    }),
    detailAddress: company.companyDetailAddress,
  }
}
