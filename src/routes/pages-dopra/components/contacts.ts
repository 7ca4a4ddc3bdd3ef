// The people who register the trucks of a booking, as they are typed.
import type { IntakeContact } from '@/api/dopra'
import { checkIdCard, checkPhone } from '@/utils/validate'

export const emptyContact = (): IntakeContact => ({ name: '', phone: '', licenseNum: '' })

/** Blocks in which something was typed. */
export const filled = (contacts: IntakeContact[]): IntakeContact[] =>
  contacts.filter(({ name, phone, licenseNum }) => name || phone || licenseNum)

function faultOf({ name, phone, licenseNum }: IntakeContact): string {
  if (!name || !phone || !licenseNum) return '信息填写不完整'
  if (!checkPhone(phone)) return '手机号不正确'
  return checkIdCard(licenseNum) ? '' : '身份证号不正确'
}

/** The first thing that is wrong; nothing when they can be sent. */
export function contactsFault(contacts: IntakeContact[]): string {
  const typed = filled(contacts)
  if (!typed.length) return '请填写联系人信息后在提交'
  for (const [index, contact] of typed.entries()) {
    const fault = faultOf(contact)
    if (fault) return `联系人${index + 1}${fault}`
  }
  const phones = typed.map(({ phone }) => phone)
  return new Set(phones).size < phones.length ? '联系人手机号不能重复' : ''
}
