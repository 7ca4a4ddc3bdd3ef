// Results of the quality test, in the usual order for each kind of goods.
import type { Assay } from '@/api/sellInfo'

export interface QualityResult {
  name: string
  value?: string
  /** Yuan per kilogram deducted from the price. */
  deduction?: string
  /** Yuan per kilogram added to the price. */
  addition?: string
  /** Kilograms deducted from the weight. */
  weightDeduction?: string
}

const resultNames: Record<string, string[]> = {
  玉米潮粮: ['水分', '杂质', '容重', '生霉', '热损伤粒', '不完善粒', '霉变', '破碎粒'],
  大豆净粮: ['水分', '杂质', '完整粒率', '蛋白', '热损伤粒', '损伤粒', '未熟', '破碎粒'],
  大豆豆皮: ['水分', '杂质', '转基因'],
  大豆豆瓣: ['水分', '杂质', '转基因'],
  水稻潮粮: ['出糙率', '水分', '杂质', '生霉', '整精米', '谷外糙米', '黄粒米', '互混'],
}

/** Laboratories use different names for the same result. */
const standardNames: Record<string, string> = {
  带壳: '带壳粒',
  红米率: '红粒米',
  赤霉病粒: '赤霉烯酮',
  损伤粒率: '损伤粒',
  热损伤粒率: '热损伤粒',
  破碎: '破碎粒',
  互混率: '互混',
  整精米率: '整精米',
}

/** Numbered results in the response: `qsCode1Name` to `qsCode20Name`. */
const RESULT_COUNT = 20
/** Number of results to show for goods that aren't in `resultNames`. */
const DEFAULT_RESULT_COUNT = 8

/** Formats a result. 0 is a valid result, so only missing values become empty. */
const formatResult = (value?: string | number | null) => String(value ?? '')

function getQualityResult(assay: Assay, resultNumber: number): QualityResult {
  const name = String(assay[`qsCode${resultNumber}Name`] ?? '')
  return {
    name: standardNames[name] ?? name,
    value: formatResult(assay[`qsCode${resultNumber}Value`]),
    deduction: formatResult(assay[`qsCode${resultNumber}MoneyKjje`]),
    addition: formatResult(assay[`qsCode${resultNumber}MoneyZjje`]),
    // Moisture has no deduction from the weight, because the price already includes it.
    ...(name !== '水分' && { weightDeduction: formatResult(assay[`qsCode${resultNumber}WeightKzsl`]) }),
  }
}

export function getQualityResults(assay?: Assay): QualityResult[] {
  if (!assay) return []
  const qualities = Array.from({ length: RESULT_COUNT }, (_, index) => getQualityResult(assay, index + 1))
  const names = resultNames[assay.goods ?? '']
  if (!names) return qualities.slice(0, DEFAULT_RESULT_COUNT).filter(({ name }) => name)
  return names.map((name) => qualities.filter((quality) => quality.name === name).at(-1) ?? { name })
}

const grades = ['一等', '二等', '三等', '四等', '五等', '等外', '无']

/** The name of the quality grade; empty for codes that mean "no grade". */
export const getGradeName = (assay?: Assay): string => grades[Number(String(assay?.gradecode ?? '').slice(-1) || 0) - 1] ?? ''
