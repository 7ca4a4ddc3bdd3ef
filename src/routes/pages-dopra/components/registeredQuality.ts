// The laboratory's measurements of a delivered load. Each grain has its own list of names and backend fields.
import type { IntakeRegistration } from '@/api/dopra'

/**
 * Keys are the displayed names, values the properties read from the registration. The order of
 * entries is the order of display, so spreading these first puts moisture and impurities at the
 * top of each list.
 */
const commonFields = { '水分(%)': 'waterContent', '杂质(%)': 'impurities' }

const cornFields = {
  ...commonFields,
  '容重(g/L)': 'capacity',
  '生霉粒(%)': 'mildew',
  '热损伤粒(%)': 'hotDamage',
  '不完善粒(%)': 'uncompleteGrain',
  '霉变粒(%)': 'mildewChange',
  '破碎粒(%)': 'brokenGrain',
}
const riceFields = {
  ...commonFields,
  '出糙率(%)': 'roughnessRatio',
  '谷外糙米(%)': 'brownRice',
  '整精米率(%)': 'milledRiceRate',
  '黄粒米(%)': 'yellowGrainRice',
  '互混(%)': 'intermixing',
}
/**
 * Broken and heat-damaged grains have the same names as for corn but come from other fields:
 * `fracture` and `thermalDamage`, not `brokenGrain` and `hotDamage`. Moving them to the common
 * fields would lose values.
 */
const beanFields = {
  ...commonFields,
  '蛋白(%)': 'protein',
  '破碎粒(%)': 'fracture',
  '完整粒率(%)': 'grainRateComplete',
  '热损伤粒(%)': 'thermalDamage',
  '损伤粒率(%)': 'damage',
  '未熟粒(%)': 'immature',
}
const wheatFields = { ...commonFields, '容重(g/L)': 'capacity', '生芽粒(%)': 'sproutedKernel', '呕吐霉素(%)': 'deoxynivalenol' }

/**
 * Keys must equal `goodstypename` exactly. A grain without an entry, such as 大麦, yields an empty
 * list.
 */
const fieldsByGrain: Record<string, Record<string, string>> = {
  玉米: cornFields,
  ...Object.fromEntries(['粳稻', '黑稻', '糯稻'].map((name) => [name, riceFields])),
  ...Object.fromEntries(['黄大豆', '黑大豆', '芽豆', '芸豆', '绿豆', '红小豆'].map((name) => [name, beanFields])),
  小麦: wheatFields,
}

/** Leaves out missing values but keeps zeros, which are measured values. */
export const getRegisteredQuality = (registration: IntakeRegistration) =>
  Object.entries(fieldsByGrain[registration.goodstypename ?? ''] ?? {})
    .map(([name, field]) => ({ name, value: registration[field] }))
    .filter(({ value }) => value !== undefined && value !== null && value !== '')
    .map(({ name, value }) => ({ name, value: String(value) }))
