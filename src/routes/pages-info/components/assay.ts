// What the assay found, in the order in which the depots write it for each kind of goods.
import type { Assay } from '@/api/sellInfo'

export interface Quality {
  name: string
  value?: string
  /** Yuan per kilogram off the price, and on top of it. */
  deduction?: string
  addition?: string
  weightDeduction?: string
}

const templates: Record<string, string[]> = {
  玉米潮粮: ['水分', '杂质', '容重', '生霉', '热损伤粒', '不完善粒', '霉变', '破碎粒'],
  大豆净粮: ['水分', '杂质', '完整粒率', '蛋白', '热损伤粒', '损伤粒', '未熟', '破碎粒'],
  大豆豆皮: ['水分', '杂质', '转基因'],
  大豆豆瓣: ['水分', '杂质', '转基因'],
  水稻潮粮: ['出糙率', '水分', '杂质', '生霉', '整精米', '谷外糙米', '黄粒米', '互混'],
}

/** Laboratories name the same thing differently. */
const usualNames: Record<string, string> = {
  带壳: '带壳粒',
  红米率: '红粒米',
  赤霉病粒: '赤霉烯酮',
  损伤粒率: '损伤粒',
  热损伤粒率: '热损伤粒',
  破碎: '破碎粒',
  互混率: '互混',
  整精米率: '整精米',
}

const MOST = 20
/** Of goods without an order of their own. */
const SHOWN = 8

/** What was looked for and not found is a finding, too: 0 is shown. */
const finding = (value?: string | number | null) => String(value ?? '')

function qualityAt(assay: Assay, place: number): Quality {
  const name = String(assay[`qsCode${place}Name`] ?? '')
  return {
    name: usualNames[name] ?? name,
    value: finding(assay[`qsCode${place}Value`]),
    deduction: finding(assay[`qsCode${place}MoneyKjje`]),
    addition: finding(assay[`qsCode${place}MoneyZjje`]),
    // Water is paid for by the price.
    ...(name !== '水分' && { weightDeduction: finding(assay[`qsCode${place}WeightKzsl`]) }),
  }
}

export function qualitiesOf(assay?: Assay): Quality[] {
  if (!assay) return []
  const found = Array.from({ length: MOST }, (_, index) => qualityAt(assay, index + 1))
  const template = templates[assay.goods ?? '']
  if (!template) return found.slice(0, SHOWN).filter(({ name }) => name)
  return template.map((name) => found.filter((quality) => quality.name === name).at(-1) ?? { name })
}

const grades = ['一等', '二等', '三等', '四等', '五等', '等外', '无']

/** Nothing for a code that stands for no grade. */
export const gradeOf = (assay?: Assay): string => grades[Number(String(assay?.gradecode ?? '').slice(-1) || 0) - 1] ?? ''
