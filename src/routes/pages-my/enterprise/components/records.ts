// The records of an enterprise. Pictures are known by their file ids; those chosen now have an address on this phone as well.
import { queryCompanyInfo, queryContactInfo, queryCorporateInfo } from '@/api/user'
import type { CompanyApplication, CompanyForm, ContactForm, LegalForm } from '@/api/user'
import { recordOrNull } from '@/utils/replies'

/** A field by the name under which the user knows it. */
interface Named {
  field: string
  label: string
}

export interface Row extends Named {
  /** Chosen, not typed. */
  day?: true
  maxlength?: number
  placeholder?: string
  inputmode?: 'tel'
}

type Pictures<Fields extends string> = Partial<Record<Fields, string>>

/** Where a company's record holds the picture of its licence: in an application, or later. */
export type LicenceUrl = 'companyBusinessLicenceUrl' | 'businessLicenceOssIdUrl'

export type CompanyRecord = CompanyForm & Pictures<LicenceUrl>
export type LegalRecord = LegalForm & Pictures<'legalIdCardFrontUrl' | 'legalIdCardBackUrl'>
export type ContactRecord = ContactForm &
  Pictures<'idCardFrontUrl' | 'idCardBackUrl' | 'authorizationLetterOssIdUrl' | 'faceContrastPictureUrl'>

export const companyRows: Row[] = [
  { field: 'socialCreditCode', label: '社会信用代码', maxlength: 18 },
  { field: 'companyName', label: '单位名称' },
  { field: 'legalName', label: '法人/经营者' },
  { field: 'companyEstablishedDate', label: '成立日期', day: true },
  { field: 'companyValidFrom', label: '营业开始日期', day: true },
  { field: 'companyValidTo', label: '营业截止日期', day: true },
  { field: 'companyType', label: '类型' },
  { field: 'companyRegisteredCapital', label: '注册资本' },
  { field: 'residence', label: '住所/经营地址' },
  { field: 'companyBusinessScope', label: '经营范围' },
]

export const legalRows: Row[] = [
  { field: 'legalName', label: '姓名' },
  { field: 'legalGender', label: '性别' },
  { field: 'legalIdCardNum', label: '身份证号码', maxlength: 18 },
  { field: 'legalNation', label: '民族' },
  { field: 'legalBirthday', label: '出生日期', day: true },
  { field: 'legalIdCardAddress', label: '住址' },
  { field: 'legalIssuingAuthority', label: '签发机关' },
  { field: 'legalIdCardEffectiveDate', label: '签发日期', day: true },
  { field: 'legalIdCardExpiringDate', label: '失效日期', day: true },
]

export const contactRows: Row[] = [
  { field: 'phone', label: '手机号', placeholder: '请输入联系人手机号', inputmode: 'tel' },
  { field: 'name', label: '姓名' },
  { field: 'idCardNum', label: '身份证号码', maxlength: 18 },
  { field: 'gender', label: '性别' },
  { field: 'nation', label: '民族' },
  { field: 'idCardAddress', label: '住址' },
  { field: 'birthday', label: '出生日期', day: true },
  { field: 'issuingAuthority', label: '签发机关' },
  { field: 'idCardEffectiveDate', label: '签发日期', day: true },
  { field: 'idCardExpiringDate', label: '失效日期', day: true },
]

const levels = ['Province', 'City', 'District', 'Street', 'Village'] as const
export const addressCodes = levels.map((level) => `company${level}Address` as const)
export const addressNames = levels.map((level) => `company${level}AddressName` as const)

// ---- what a record can't be sent without ----

/** Not every place has villages; the last level may stay empty. */
const address = [...addressCodes.slice(0, 4), ...addressNames.slice(0, 4), 'companyDetailAddress']

export const companyNeeds: Named[] = [
  { field: 'businessLicenceOssId', label: '营业执照照片' },
  ...companyRows,
  ...address.map((field) => ({ field, label: '联系地址' })),
]

export const legalNeeds: Named[] = [
  { field: 'legalIdCardBack', label: '身份证国徽面' },
  { field: 'legalIdCardFront', label: '身份证人像面' },
  ...legalRows,
]

export const contactNeeds: Named[] = [
  { field: 'idCardBack', label: '身份证国徽面' },
  { field: 'idCardFront', label: '身份证人像面' },
  { field: 'authorizationLetterOssId', label: '授权书' },
  ...contactRows,
]

/** What the user has to fill in next; nothing when the record is complete. */
export const missingIn = (record: object, needs: Named[]): string | undefined => needs.find((need) => !valuesIn(record, [need])[0])?.label

export const valuesIn = (record: object, needs: Named[]): unknown[] => needs.map(({ field }) => (record as Record<string, unknown>)[field])

// ---- stored records ----

type CustomerId = CompanyApplication['customerId']

/** What isn't there is filled in by the user. */
export const readCompany = async (customerId: CustomerId): Promise<CompanyRecord> => ({
  ...recordOrNull(await queryCompanyInfo({ customerId })),
})
export const readLegal = async (customerId: CustomerId): Promise<LegalRecord> => ({
  ...recordOrNull(await queryCorporateInfo({ customerId })),
})
export const readContact = async (customerId: CustomerId): Promise<ContactRecord> => ({
  ...recordOrNull(await queryContactInfo({ customerId })),
})
