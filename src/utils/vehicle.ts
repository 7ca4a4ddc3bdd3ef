// Checks of what identifies a truck and its containers.

const PROVINCE = '[京津沪渝冀豫云辽黑湘皖鲁新苏浙赣鄂桂甘晋蒙陕吉闽贵粤青藏川宁琼使领A-Z]'
const SIGN = '[A-HJ-NP-Z\\d]'
/** Which letter marks a truck with an engine of the new kinds. */
const NEW_ENERGY = '[DABCEFGHJK]'
const plates = [`[A-Z]${SIGN}{4}(${SIGN}|[挂学警港澳])`, `[A-Z]\\d{5}${NEW_ENERGY}`, `[A-Z]${NEW_ENERGY}${SIGN}\\d{4}`]
const PLATE = new RegExp(`^${PROVINCE}(${plates.join('|')})$`)

export const isVehicleNumber = (text: string): boolean => PLATE.test(text.trim().toUpperCase())

/** Letters count on from 10 and leave out the multiples of 11. */
const letters = Array.from({ length: 29 }, (_, index) => index + 10).filter((value) => value % 11)
const valueOf = (sign: string) => (/\d/.test(sign) ? Number(sign) : letters[sign.charCodeAt(0) - 65])

/** Four letters and seven digits, of which the last one follows from the others. */
export function isValidContainerNo(text: string): boolean {
  const number = text.trim().toUpperCase()
  if (!/^[A-Z]{4}\d{7}$/.test(number)) return false
  const sum = [...number.slice(0, 10)].reduce((total, sign, place) => total + valueOf(sign) * 2 ** place, 0)
  return (sum % 11) % 10 === Number(number[10])
}
