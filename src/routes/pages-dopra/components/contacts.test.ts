import { expect, test } from 'vitest'
import { contactsFault } from './contacts'

const li = { name: '李建国', phone: '13904550001', licenseNum: '230126197203051195' }
const wang = { name: '王秀兰', phone: '13904550002', licenseNum: '230126197203051195' }
const none = { name: '', phone: '', licenseNum: '' }

test.each([
  ['nobody', [none, none], '请填写联系人信息后在提交'],
  ['empty blocks are not counted', [none, { ...li, phone: '' }], '联系人1信息填写不完整'],
  ['blanks are no phone', [li, { name: ' ', phone: ' ', licenseNum: ' ' }], '联系人2手机号不正确'],
  ['a number with a wrong check character', [li, { ...wang, licenseNum: '230126197203051196' }], '联系人2身份证号不正确'],
  ['one phone for two people', [li, { ...wang, phone: li.phone }], '联系人手机号不能重复'],
  ['two people', [li, none, wang], ''],
])('%s', (_, contacts, fault) => {
  expect(contactsFault(contacts)).toBe(fault)
})
