// Validates the plates of trucks, and container numbers.

const PROVINCE = '[京津沪渝冀豫云辽黑湘皖鲁新苏浙赣鄂桂甘晋蒙陕吉闽贵粤青藏川宁琼使领A-Z]'
/** The letters and digits of plates. I and O are missing, because they look like 1 and 0. */
const CHARACTER = '[A-HJ-NP-Z\\d]'
/** Letters that mark electric and hybrid trucks. */
const ELECTRIC = '[DABCEFGHJK]'
const plateFormats = [`[A-Z]${CHARACTER}{4}(${CHARACTER}|[挂学警港澳])`, `[A-Z]\\d{5}${ELECTRIC}`, `[A-Z]${ELECTRIC}${CHARACTER}\\d{4}`]
const PLATE = new RegExp(`^${PROVINCE}(${plateFormats.join('|')})$`)

export const isVehicleNumber = (text: string): boolean => PLATE.test(text.trim().toUpperCase())

/** The values of the letters A to Z for the check digit of a container number: from 10 upwards, without the multiples of 11. */
const letterValues = Array.from({ length: 29 }, (_, index) => index + 10).filter((value) => value % 11)
const getCheckValue = (character: string) => (/\d/.test(character) ? Number(character) : letterValues[character.charCodeAt(0) - 65])

/** Checks a container number: four letters and seven digits, of which the last one is a check digit. */
export function isValidContainerNo(text: string): boolean {
  const number = text.trim().toUpperCase()
  if (!/^[A-Z]{4}\d{7}$/.test(number)) return false
  const sum = [...number.slice(0, 10)].reduce((total, character, index) => total + getCheckValue(character) * 2 ** index, 0)
  return (sum % 11) % 10 === Number(number[10])
}
