// Sample trucks. The same plate always has the same driver.

const driversByPlate: Record<string, string> = {
  黑M2G518: '刘树林',
  黑M7K306: '高德福',
  黑B5D927: '孙立军',
  黑A8R164: '赵永贵',
  黑D3F752: '王长海',
  黑M9C481: '陈永贵',
}
/**
 * A plate missing above gets one of these by the sum of its character codes modulo 5.
 */
const otherDrivers = ['李长海', '周国栋', '马志强', '徐春华', '吴长海']

export const plates = Object.keys(driversByPlate)
/**
 * Whole numbers from 0 to 88,999 give different plates with five digits, 10300 to 99299: 1 gives
 * 黑M12033.
 */
export const createPlate = (number: number) => `黑M${String(10_300 + ((number * 1_733) % 89_000))}`
export const getDriverName = (plate: string) =>
  driversByPlate[plate] ?? otherDrivers[[...plate].reduce((sum, character) => sum + character.charCodeAt(0), 0) % otherDrivers.length]
