/*
 * Checks the validators with accepted and rejected texts, then the errors for empty numbers and
 * the order in which form rules are evaluated.
 */
import { expect, test, vi } from 'vitest'
import {
  checkEmail,
  checkForm,
  checkIdCard,
  checkNumber,
  checkPhone,
  checkPwd,
  errcheckalert,
  isIdCardNumber,
  isMobileNumber,
} from './validate'

// For 11010519491231002X the weighted sum is 167, and 167 % 11 is 2, which selects X as the check
// character. The longest accepted password has 20 characters, the longest rejected one 21.
test.each<[(text: string) => boolean, string[], string[]]>([
  [
    isMobileNumber,
    ['13800138000', '14712345678', '16612345678', '19912345678'],
    ['1380013800', '12345678901', '15412345678', '138001380001', ''],
  ],
  [
    isIdCardNumber,
    ['11010519491231002X', '11010519491231002x', '440524188001010014'],
    // A wrong check character, 30 February, no such province, an old number of 15 digits, an empty field.
    ['110105194912310021', '11010519900230001X', '990105194912310023', '110105491231002', ''],
  ],
  [checkEmail, ['li.ming@nong-ye.com.cn', 'a_1@b.cn'], ['li..ming@a.cn', 'li@a.c', 'li@a', '@a.cn']],
  [checkNumber, ['0', '0012'], ['', '1.5', '-1', '12 ']],
  [checkPwd, ['Grain2024', 'aB3!aB3!aB3!aB3!aB3!'], ['grain2024', 'GRAIN2024', 'GrainGrain', 'Grain24', 'Grain2024Grain2024Gra']],
])('%o accepts valid and rejects invalid inputs', (check, valid, invalid) => {
  // Comparing the wrongly judged texts with an empty list makes a failure name them.
  expect(valid.filter((text) => !check(text))).toEqual([])
  expect(invalid.filter(check)).toEqual([])
})

test('checkPhone and checkIdCard throw a message for the user if the number is empty', () => {
  expect(() => checkPhone('')).toThrow('请输入手机号在校验')
  expect(() => checkIdCard('')).toThrow('请输入身份证号再校验')
  expect([checkPhone('13800138000'), checkPhone('1380013800')]).toEqual([true, false])
  expect([checkIdCard('11010519491231002X'), checkIdCard('110105194912310021')]).toEqual([true, false])
})

test('reports the first broken rule of a form', () => {
  // The search stops at the second rule, so this function must never run. A plain text such as 'Li
  // Ming' meets its rule by being truthy.
  const laterRule = vi.fn()
  expect(() =>
    checkForm([
      { passFlag: 'Li Ming', msg: '请输入姓名' },
      { passFlag: () => '', msg: '请输入手机号' },
      { passFlag: laterRule, msg: '请输入验证码' },
    ]),
  ).toThrow('请输入手机号')
  expect(laterRule).not.toHaveBeenCalled()
  expect(() => checkForm([])).not.toThrow()

  // Here true means that the rule is broken, the opposite of `passFlag`.
  const rules = [
    { func: () => false, errmsg: '请选择粮食品种' },
    { func: () => true, errmsg: '请输入吨数' },
  ]
  expect(errcheckalert(rules)).toBe('请输入吨数')
  // Only the unbroken rule is left, so the result is true instead of a message.
  expect(errcheckalert(rules.slice(0, 1))).toBe(true)
})
