// An enterprise's data: company, legal representative, contact person. Pictures are file ids; a new one also has a local URL.
import { queryCompanyInfo, queryContactInfo, queryCorporateInfo } from '@/api/user'
import type { CompanyApplication, CompanyForm, ContactForm, LegalForm } from '@/api/user'
import { recordOrNull } from '@/utils/replies'

interface LabelledField {
  field: string
  label: string
}

export interface InputRow extends LabelledField {
  /** Shows a date picker instead of a text field. */
  isDate?: true
  maxlength?: number
  placeholder?: string
  inputmode?: 'tel'
}

type PictureUrls<Fields extends string> = Partial<Record<Fields, string>>

/** Name of the field with the licence photo's URL: the first in applications, the second in approved companies. */
export type LicenceUrlField = 'companyBusinessLicenceUrl' | 'businessLicenceOssIdUrl'

export type CompanyRecord = CompanyForm & PictureUrls<LicenceUrlField>
export type LegalRecord = LegalForm & PictureUrls<'legalIdCardFrontUrl' | 'legalIdCardBackUrl'>
export type ContactRecord = ContactForm &
  PictureUrls<'idCardFrontUrl' | 'idCardBackUrl' | 'authorizationLetterOssIdUrl' | 'faceContrastPictureUrl'>

export const companyRows: InputRow[] = [
  { field: 'socialCreditCode', label: '社会信用代码', maxlength: 18 },
  { field: 'companyName', label: '单位名称' },
  { field: 'legalName', label: '法人/经营者' },
  { field: 'companyEstablishedDate', label: '成立日期', isDate: true },
  { field: 'companyValidFrom', label: '营业开始日期', isDate: true },
  { field: 'companyValidTo', label: '营业截止日期', isDate: true },
  { field: 'companyType', label: '类型' },
  { field: 'companyRegisteredCapital', label: '注册资本' },
  { field: 'residence', label: '住所/经营地址' },
  { field: 'companyBusinessScope', label: '经营范围' },
]

export const legalRows: InputRow[] = [
  { field: 'legalName', label: '姓名' },
  { field: 'legalGender', label: '性别' },
  { field: 'legalIdCardNum', label: '身份证号码', maxlength: 18 },
  { field: 'legalNation', label: '民族' },
  { field: 'legalBirthday', label: '出生日期', isDate: true },
  { field: 'legalIdCardAddress', label: '住址' },
  { field: 'legalIssuingAuthority', label: '签发机关' },
  { field: 'legalIdCardEffectiveDate', label: '签发日期', isDate: true },
  { field: 'legalIdCardExpiringDate', label: '失效日期', isDate: true },
]

export const contactRows: InputRow[] = [
  { field: 'phone', label: '手机号', placeholder: '请输入联系人手机号', inputmode: 'tel' },
  { field: 'name', label: '姓名' },
  { field: 'idCardNum', label: '身份证号码', maxlength: 18 },
  { field: 'gender', label: '性别' },
  { field: 'nation', label: '民族' },
  { field: 'idCardAddress', label: '住址' },
  { field: 'birthday', label: '出生日期', isDate: true },
  { field: 'issuingAuthority', label: '签发机关' },
  { field: 'idCardEffectiveDate', label: '签发日期', isDate: true },
  { field: 'idCardExpiringDate', label: '失效日期', isDate: true },
]

const levels = ['Province', 'City', 'District', 'Street', 'Village'] as const
export const addressCodes = levels.map((level) => `company${level}Address` as const)
export const addressNames = levels.map((level) => `company${level}AddressName` as const)

// ---- required fields ----

/** Some regions have no villages, so the last of the five levels may stay empty. */
const requiredAddressFields = [...addressCodes.slice(0, 4), ...addressNames.slice(0, 4), 'companyDetailAddress']

export const requiredCompanyFields: LabelledField[] = [
  { field: 'businessLicenceOssId', label: '营业执照照片' },
  ...companyRows,
  ...requiredAddressFields.map((field) => ({ field, label: '联系地址' })),
]

export const requiredLegalFields: LabelledField[] = [
  { field: 'legalIdCardBack', label: '身份证国徽面' },
  { field: 'legalIdCardFront', label: '身份证人像面' },
  ...legalRows,
]

export const requiredContactFields: LabelledField[] = [
  { field: 'idCardBack', label: '身份证国徽面' },
  { field: 'idCardFront', label: '身份证人像面' },
  { field: 'authorizationLetterOssId', label: '授权书' },
  ...contactRows,
]

/** Returns the label of the first required field that is empty, or undefined if the record is complete. */
export const findMissingLabel = (record: object, fields: LabelledField[]): string | undefined =>
  fields.find((field) => !getFieldValues(record, [field])[0])?.label

export const getFieldValues = (record: object, fields: LabelledField[]): unknown[] =>
  fields.map(({ field }) => (record as Record<string, unknown>)[field])

// ---- stored records ----

type CustomerId = CompanyApplication['customerId']

/**
 * Removes the local picture URLs, which the backend stores with the record. They are invalid after a reload, so the pictures are loaded by
 * their file ids.
 */
export const withoutLocalUrls = <Form extends object>(record: Form | null): Partial<Form> =>
  Object.fromEntries(Object.entries(record ?? {}).filter(([field]) => !field.endsWith('Url'))) as Partial<Form>

export const fetchCompany = async (customerId: CustomerId): Promise<CompanyRecord> =>
  withoutLocalUrls(recordOrNull(await queryCompanyInfo({ customerId })))
export const fetchLegalPerson = async (customerId: CustomerId): Promise<LegalRecord> =>
  withoutLocalUrls(recordOrNull(await queryCorporateInfo({ customerId })))
export const fetchContact = async (customerId: CustomerId): Promise<ContactRecord> =>
  withoutLocalUrls(recordOrNull(await queryContactInfo({ customerId })))
