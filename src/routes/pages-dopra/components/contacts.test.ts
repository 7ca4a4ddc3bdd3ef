/*
 * The cases run `getContactsError` through its checks: no contact at all, then the errors of each
 * filled contact in order, and last the comparison of phone numbers.
 */
import { expect, test } from 'vitest'
import { getContactsError } from './contacts'

/**
 * This contact and the next share an identity number and still pass together, because only phone
 * numbers must differ.
 */
const li = { name: '李建国', phone: '13904550001', licenseNum: '230126197203051195' }
const wang = { name: '王秀兰', phone: '13904550002', licenseNum: '230126197203051195' }
const empty = { name: '', phone: '', licenseNum: '' }

test.each([
  ['no contact', [empty, empty], '请填写联系人信息后在提交'],
  ['the number in the error skips empty blocks', [empty, { ...li, phone: '' }], '联系人1信息填写不完整'],
  ['spaces are not a phone number', [li, { name: ' ', phone: ' ', licenseNum: ' ' }], '联系人2手机号不正确'],
  ['an identity number with a wrong check character', [li, { ...wang, licenseNum: '230126197203051196' }], '联系人2身份证号不正确'],
  ['two contacts with the same phone number', [li, { ...wang, phone: li.phone }], '联系人手机号不能重复'],
  ['two valid contacts', [li, empty, wang], ''],
])('%s', (_, contacts, error) => {
  expect(getContactsError(contacts)).toBe(error)
})
