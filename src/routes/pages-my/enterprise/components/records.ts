// The records of an enterprise, with the pictures that a form shows of them.
import request from '@/api/common/request'
import type { CompanyForm, ContactForm, LegalForm } from '@/api/user'

export interface Row {
  field: string
  label: string
  /** Chosen, not typed. */
  day?: true
  maxlength?: number
}

type Pictures<Fields extends string> = Partial<Record<Fields, string>>

export type CompanyRecord = CompanyForm & Pictures<'companyBusinessLicenceUrl' | 'businessLicenceOssIdUrl'>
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
  { field: 'phone', label: '手机号' },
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

/** Not every place has villages; the last level may stay empty. */
export const addressFields = [...addressCodes.slice(0, 4), ...addressNames.slice(0, 4), 'companyDetailAddress']

export const isFilled = (record: object, fields: string[]): boolean =>
  fields.every((field) => (record as Record<string, unknown>)[field])

export const fieldsOf = (rows: Row[]): string[] => rows.map(({ field }) => field)

/** A stored record with the pictures that its file ids stand for; `urls` names the fields that hold them. */
export async function withPictures<Form extends object>(
  record: Form | null | undefined,
  urls: Partial<Record<keyof Form & string, string>>,
): Promise<Form> {
  const pictures = await Promise.all(
    Object.entries(urls).map(async ([field, url]) => [
      url,
      await request.showImg((record as Record<string, string> | undefined)?.[field]),
    ]),
  )
  return { ...record, ...Object.fromEntries(pictures) }
}
