// Checks the user's input: single fields and whole forms. `checkForm` reports only the first error of a form.
import { focusField } from './focusField'
import { UserError } from './userError'

const PHONE = /^1(3\d|4[579]|5[0-35-9]|6[25-7]|7[0-35-8]|[89]\d)\d{8}$/

export const isMobileNumber = (text: string): boolean => PHONE.test(text)

const PROVINCES = '11 12 13 14 15 21 22 23 31 32 33 34 35 36 37 41 42 43 44 45 46 50 51 52 53 54 61 62 63 64 65 71 81 82 83 91'.split(' ')
const WEIGHTS = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]

/** Checks an identity-card number by its check character, date of birth and province. */
export function isIdCardNumber(number: string): boolean {
  if (!/^\d{17}[\dXx]$/.test(number)) return false
  const sum = WEIGHTS.reduce((total, weight, index) => total + weight * Number(number[index]), 0)
  const [, year, month, day] = number.match(/^.{6}(.{4})(.{2})(.{2})/)!.map(Number)
  const birth = new Date(year, month - 1, day)
  return (
    '10X98765432'[sum % 11] === number[17].toUpperCase() &&
    birth.getMonth() === month - 1 &&
    birth.getDate() === day &&
    PROVINCES.includes(number.slice(0, 2))
  )
}

/** Throws a message for the user if the number is empty. In `useFormErrors`, that would break the page: use `isMobileNumber` there. */
export function checkPhone(phone: string): boolean {
  if (!phone) throw new UserError('请输入手机号在校验')
  return isMobileNumber(phone)
}

/** Throws a message for the user if the number is empty. In `useFormErrors`, that would break the page: use `isIdCardNumber` there. */
export function checkIdCard(number: string): boolean {
  if (!number) throw new UserError('请输入身份证号再校验')
  return isIdCardNumber(number)
}

export const checkEmail = (text: string): boolean => /^[A-Za-z\d]+([-_.][A-Za-z\d]+)*@([A-Za-z\d]+[-.])+[A-Za-z\d]{2,5}$/.test(text)

export const checkNumber = (text: string): boolean => /^\d+$/.test(text)

/** A password has 8 to 20 characters, with at least one upper-case letter, one lower-case letter and one digit. */
export const checkPwd = (password: string): boolean => /^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)\S{8,20}$/.test(password)

export interface FormRule {
  /** Truthy if the rule is met; or a function that returns this. */
  passFlag: unknown
  msg: string
  /** The label of the field, which gets the focus if the rule is broken. */
  field?: string
}

/** Throws the message of the first broken rule. */
export function checkForm(rules: FormRule[]): void {
  const broken = rules.find(({ passFlag }) => !(typeof passFlag === 'function' ? passFlag() : passFlag))
  if (!broken) return
  if (broken.field) focusField(broken.field)
  throw new UserError(broken.msg)
}

/** Returns the message of the first broken rule, or true if there is none. `func` returns true if its rule is broken. Not used yet. */
export function errcheckalert(rules: { func: () => boolean; errmsg: string }[]): true | string {
  return rules.find(({ func }) => func() === true)?.errmsg ?? true
}
