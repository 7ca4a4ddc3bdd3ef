// The form for the contacts who register the trucks of a booked grain delivery.
import type { IntakeContact } from '@/api/dopra'
import { isIdCardNumber, isMobileNumber } from '@/utils/validate'

export const createEmptyContact = (): IntakeContact => ({ name: '', phone: '', licenseNum: '' })

/** Leaves out the contacts of which no field was filled in. */
export const withoutEmpty = (contacts: IntakeContact[]): IntakeContact[] =>
  contacts.filter(({ name, phone, licenseNum }) => name || phone || licenseNum)

function getContactError({ name, phone, licenseNum }: IntakeContact): string {
  if (!name || !phone || !licenseNum) return '信息填写不完整'
  if (!isMobileNumber(phone)) return '手机号不正确'
  return isIdCardNumber(licenseNum) ? '' : '身份证号不正确'
}

/** Returns the first error, or an empty text if the contacts can be submitted. */
export function getContactsError(contacts: IntakeContact[]): string {
  const filledContacts = withoutEmpty(contacts)
  if (!filledContacts.length) return '请填写联系人信息后在提交'
  for (const [index, contact] of filledContacts.entries()) {
    const error = getContactError(contact)
    if (error) return `联系人${index + 1}${error}`
  }
  const phones = filledContacts.map(({ phone }) => phone)
  return new Set(phones).size < phones.length ? '联系人手机号不能重复' : ''
}
