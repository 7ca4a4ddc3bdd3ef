// The account behind a phone number: the person, the enterprises, and which of them is signed in.
import type { AccountIdentity, CompanyForm, ContactForm, LegalForm, UserRecord } from '@/api/user'
import { day, timestamp, perWorld, refuse } from './core'
import type { Call, World } from './core'
import { sampleFiles } from './files'
import { parentCode, placeName, placesIn } from './regions'

/** What is printed on the person's identity card. */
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
  /** What was last sent in to be changed: in force once a reviewer lets it pass. */
  changes?: Partial<Pick<Enterprise, 'company' | 'legal' | 'contact'>>
}

export interface Account {
  /** Somebody has signed in with the number. */
  registered: boolean
  /** The owner has asked for its deletion. */
  deleting: boolean
  password: string
  /** Of the messaging platform; the person's record has it once it is bound. */
  openId: string
  identityCard: IdentityCard
  person: UserRecord & { userId: string; customerId: string }
  enterprises: Enterprise[]
}

/** Stays the same when the sandbox is started again, as tokens do. */
const idOf = (phone: string, number: number) => `17${phone.padStart(11, '0')}${String(number).padStart(6, '0')}`

const pick = <T>(list: T[], seed: number) => list[seed % list.length]

export const isPhone = (text: unknown) => /^1\d{10}$/.test(String(text))
export const wrongCodeRefusal = () => refuse('验证码错误或已过期')

/** A valid identity number whose last digit is even; verdict.ts says what the others bring about. */
export function createIdentityNumber(district: string, birth: string, seed: number): string {
  for (let order = seed % 900; ; order += 2) {
    const digits = district + birth.replaceAll('-', '') + String(order).padStart(3, '0')
    const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (2 ** (17 - index) % 11), 0)
    const last = '10X98765432'[sum % 11]
    if ('02468'.includes(last)) return digits + last
  }
}

/** The places of a village's code, from the province down, under the names that records use. */
export function regionFields(village: string): UserRecord {
  const streetCode = parentCode(village)
  const districtCode = parentCode(streetCode)
  const cityCode = parentCode(districtCode)
  return withPlaceNames({ provinceCode: parentCode(cityCode), cityCode, districtCode, streetCode, villageCode: village })
}

export function withPlaceNames(record: UserRecord): UserRecord {
  return {
    ...record,
    provinceName: placeName(record.provinceCode),
    cityName: placeName(record.cityCode),
    districtName: placeName(record.districtCode),
    streetName: placeName(record.streetCode),
    villageName: placeName(record.villageCode),
  }
}

const homes = ['230126', '230184', '230125', '231281', '231224', '230281', '230231', '230882', '220122', '220182', '220322']
const surnames = ['王', '李', '张', '刘', '陈', '杨', '赵', '孙', '周', '吴', '徐', '马', '高', '郭', '宋']
const men = ['建国', '德福', '永贵', '长海', '国栋', '树林', '志强', '玉山']
const women = ['秀兰', '桂芝', '淑芬', '玉梅', '春华', '凤英', '艳丽', '晓红']

function drawPapers(seed: number, home: string, address: string): IdentityCard {
  const female = seed % 2 === 0
  const birth = `${1960 + (seed % 25)}-${String((seed % 12) + 1).padStart(2, '0')}-${String((seed % 27) + 1).padStart(2, '0')}`
  return {
    name: pick(surnames, seed) + pick(female ? women : men, Math.floor(seed / 15)),
    // The last digit but one tells a woman (even) from a man.
    idNo: createIdentityNumber(home, birth, (seed % 400) * 2 + (female ? 0 : 1)),
    gender: female ? '女' : '男',
    ethnic: '汉',
    birth,
    address,
    signOrganization: `${placeName(home)}公安局`,
    signDate: '2016-05-18',
    expirationDate: '2036-05-18',
  }
}

function fullAddress(record: UserRecord): string {
  return [record.provinceName, record.cityName, record.districtName, record.streetName, record.villageName].join('')
}

/** What a person's record holds once the identity check has passed. */
export function verifiedFields(name: string, idNo: string, address: string): Partial<UserRecord> {
  return {
    name,
    realName: name,
    idCardNum: idNo,
    identityCardNo: idNo,
    idCardAddress: address,
    realNameTime: timestamp(),
    hasVerify: true,
    // The phone belongs to somebody else when the number ends in 7.
    hasThreeVerify: !idNo.endsWith('7'),
    blockFlag: false,
  }
}

const legalOf = (papers: IdentityCard): LegalForm => ({
  legalIdCardFront: sampleFiles.idCardFront,
  legalIdCardBack: sampleFiles.idCardBack,
  legalName: papers.name,
  legalGender: papers.gender,
  legalIdCardNum: papers.idNo,
  legalNation: papers.ethnic,
  legalBirthday: papers.birth,
  legalIdCardAddress: papers.address,
  legalIssuingAuthority: papers.signOrganization,
  legalIdCardEffectiveDate: papers.signDate,
  legalIdCardExpiringDate: papers.expirationDate,
})

const contactOf = (papers: IdentityCard, phone: string): ContactForm => ({
  phone,
  idCardFront: sampleFiles.idCardFront,
  idCardBack: sampleFiles.idCardBack,
  authorizationLetterOssId: sampleFiles.authorizationLetter,
  name: papers.name,
  gender: papers.gender,
  idCardNum: papers.idNo,
  nation: papers.ethnic,
  birthday: papers.birth,
  idCardAddress: papers.address,
  issuingAuthority: papers.signOrganization,
  idCardEffectiveDate: papers.signDate,
  idCardExpiringDate: papers.expirationDate,
  faceVerifyStatus: 1,
})

export const createCreditCode = (district: string, seed: number) => `91${district}MA1C${String((seed % 90000) + 10000)}X`

function companyOf(name: string, code: string, legalName: string, place: UserRecord): CompanyForm {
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
    residence: `${fullAddress(place)}1号`,
    companyBusinessScope: '粮食种植、收购、烘干、仓储及销售',
    companyProvinceAddress: place.provinceCode,
    companyProvinceAddressName: place.provinceName,
    companyCityAddress: place.cityCode,
    companyCityAddressName: place.cityName,
    companyDistrictAddress: place.districtCode,
    companyDistrictAddressName: place.districtName,
    companyStreetAddress: place.streetCode,
    companyStreetAddressName: place.streetName,
    companyVillageAddress: place.villageCode,
    companyVillageAddressName: place.villageName,
    companyDetailAddress: '1号',
  }
}

/** One enterprise in each state that the choice of the account shows. */
function drawEnterprises(phone: string, seed: number, papers: IdentityCard, place: UserRecord): Enterprise[] {
  const county = place.districtName?.slice(0, -1) ?? ''
  // This one was registered with the office's phone, so changing to it and back asks for a code.
  const office = phone.slice(0, 7) + String((Number(phone.slice(7)) + 5000) % 10000).padStart(4, '0')
  const kinds: [string, Partial<AccountIdentity> & { auditStatus: number }][] = [
    ['丰盈玉米种植专业合作社', { auditStatus: 2 }],
    ['瑞禾粮食贸易有限公司', { auditStatus: 2, account: office }],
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
  return kinds.map(([name, state], index) => {
    const companyName = county + name
    return {
      identity: {
        customerId: idOf(phone, 11 + index),
        customerType: 2,
        account: phone,
        accountId: accountKey(phone),
        customerName: companyName,
        companyName,
        status: 1,
        step: 3,
        companyApplyInfoId: idOf(phone, 31 + index),
        ...state,
      },
      company: companyOf(companyName, createCreditCode(place.districtCode ?? '', seed + index), papers.name, place),
      legal: state.auditStatus ? legalOf(papers) : {},
      contact: state.auditStatus ? contactOf(papers, state.account ?? phone) : {},
    }
  })
}

/** What the sign-in services call `encryptUserId`. */
export const accountKey = (phone: string) => Buffer.from(phone).toString('base64url')
export const phoneFromKey = (key = '') => Buffer.from(key, 'base64url').toString()

/** Who begins with 199 has passed the identity check long ago, so that tests can start behind it. */
export const isExistingCustomer = (phone: string) => phone.startsWith('199')

/** Who has only a phone, and drives for the farmer 199… with the same last digits. */
export const DRIVER_PREFIX = '188'

export const accountOf = perWorld<Account>(({ phone }) => {
  // The driver is somebody else than the farmer.
  const seed = (Number(phone.slice(-6)) || 0) + (phone.startsWith(DRIVER_PREFIX) ? 37 : 0)
  const home = pick(homes, seed)
  const town = placesIn(home)[seed % 3]
  const place = regionFields(pick(placesIn(town.code), seed).code)
  const papers = drawPapers(seed, home, `${fullAddress(place)}${(seed % 80) + 1}号`)
  const nickName = `用户${phone.slice(-4)}`
  return {
    registered: false,
    deleting: false,
    password: '',
    openId: `o${Buffer.from(`tillmora${phone}`).toString('base64url')}`,
    identityCard: papers,
    person: {
      userId: idOf(phone, 1),
      customerId: idOf(phone, 2),
      userTypes: ['farmer'],
      name: nickName,
      nickName,
      mobile: phone,
      phone,
      hasVerify: false,
      hasThreeVerify: false,
      blockFlag: false,
      ...(isExistingCustomer(phone) && {
        ...place,
        detailAddress: `${(seed % 80) + 1}号`,
        ...verifiedFields(papers.name, papers.idNo, papers.address),
        realNameTime: `${day(-400)} 09:30:00`,
        idCardFront: sampleFiles.idCardFront,
        idCardBack: sampleFiles.idCardBack,
      }),
    },
    // Newcomers have registered none yet.
    enterprises: isExistingCustomer(phone) ? drawEnterprises(phone, seed, papers, place) : [],
  }
})

export const findEnterprise = (world: World, customerId: string) =>
  accountOf(world).enterprises.find(({ identity }) => identity.customerId === customerId)

/** Who acts: the person, or the enterprise that the session was opened for. */
export interface ActingIdentity {
  type: 1 | 2
  customerId: string
  name: string
  phone: string
  /** The identity-card number, or the enterprise's credit code. */
  idNumber: string
  enterprise?: Enterprise
}

export function currentIdentity({ world, session }: Caller): ActingIdentity {
  const { person } = accountOf(world)
  const enterprise = session?.type === 2 ? findEnterprise(world, session.customerId) : undefined
  if (enterprise) {
    const { customerId, companyName, account } = enterprise.identity
    const { socialCreditCode = '' } = enterprise.company
    return { type: 2, customerId, name: companyName, phone: account, idNumber: socialCreditCode, enterprise }
  }
  const { customerId, realName, name = '', idCardNum = '' } = person
  return { type: 1, customerId, name: realName ?? name, phone: world.phone, idNumber: idCardNum }
}

export type Caller = Pick<Call, 'world' | 'session'>

/** An area's share of each identity behind a phone number, the person and each of their enterprises, made when it is first asked for. */
export function perIdentity<T>(create: (identity: ActingIdentity, world: World) => T): (call: Caller) => T {
  const all = perWorld(() => new Map<string, T>())
  return (call) => {
    const identity = currentIdentity(call)
    const own = all(call.world)
    if (!own.has(identity.customerId)) own.set(identity.customerId, create(identity, call.world))
    return own.get(identity.customerId)!
  }
}

/** The number of the account on which old customers have their money: a person's isn't that of their enterprise. */
export const bankAccountNumber = ({ type, phone }: Pick<ActingIdentity, 'type' | 'phone'>) => `6228480${type}7123456${phone.slice(-4)}`

/** What stands for a call of somebody behind a phone number, by the identity number or the credit code. */
export function callerByIdNumber(world: World, idNumber: string): Caller {
  const enterprise = accountOf(world).enterprises.find(({ company }) => company.socialCreditCode === idNumber)
  return { world, session: enterprise && { phone: world.phone, type: 2, customerId: enterprise.identity.customerId } }
}

/** Whose grain it is, by the identity number or the credit code. */
export function findOwner(world: World, idNumber?: string): { name: string; phone: string; address?: string } {
  const { person, enterprises } = accountOf(world)
  const enterprise = enterprises.find(({ company }) => company.socialCreditCode === idNumber)
  if (enterprise)
    return { name: enterprise.identity.companyName, phone: enterprise.identity.account, address: enterprise.company.residence }
  return { name: person.realName ?? '', phone: world.phone, address: person.idCardAddress }
}

/** The record that the app keeps of whoever is signed in. */
export function userRecord(call: Caller): UserRecord {
  const { person } = accountOf(call.world)
  const { enterprise, phone, name } = currentIdentity(call)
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
    ...regionFields(company.companyVillageAddress ?? ''),
    detailAddress: company.companyDetailAddress,
  }
}
