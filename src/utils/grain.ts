// Finds the kind of a grain by its name, and its quality columns and picture.
import { picUrl } from './environment'
import { roundHalfUp } from './format'

/** 1 corn, 2 soybean, 3 rice. */
export type GrainKind = 1 | 2 | 3

/** A column of a quality table; `prop` is the field of the assay record. */
export interface QualityColumn {
  label: string
  prop: string
}

const commonColumns: QualityColumn[] = [
  { label: '水分(%)', prop: 'waterContent' },
  { label: '杂质(%)', prop: 'impurity' },
]

// The assay record has different fields for each kind of grain, even for the same property.
const qualityColumns: Record<GrainKind, QualityColumn[]> = {
  1: [
    { label: '容重(g/L)', prop: 'capacity' },
    { label: '生霉(%)', prop: 'mildew' },
    { label: '热损伤粒(%)', prop: 'hotDamage' },
    { label: '不完善粒(%)', prop: 'uncompleteRate' },
    { label: '霉变(%)', prop: 'mildewChange' },
    { label: '破碎粒(%)', prop: 'brokenSample' },
  ],
  2: [
    { label: '破碎粒(%)', prop: 'fracture' },
    { label: '霉变(%)', prop: 'soybeanMildew' },
    { label: '热损伤粒(%)', prop: 'thermalDamage' },
    { label: '蛋白(%)', prop: 'proteinDissolutionRate' },
    { label: '损伤粒(%)', prop: 'damage' },
    { label: '未熟(%)', prop: 'immature' },
    { label: '完整粒率(%)', prop: 'grainRateComplete' },
  ],
  3: [
    { label: '谷外糙米(%)', prop: 'guwaicao' },
    { label: '黄粒米(%)', prop: 'yellowGrainRice' },
    { label: '出糙率(%)', prop: 'increaseRoughness' },
    { label: '出米率(%)', prop: 'riceYield' },
  ],
}

/** Returns the kind of a grain by its name, or false if it is neither corn, soybean nor rice. */
export function getGrainEnum(name: string): GrainKind | false {
  if (name === '玉米') return 1
  if (name.includes('稻')) return 3
  return ['黄大豆', '黑大豆', '芽豆'].includes(name) ? 2 : false
}

/** Returns the quality columns of a grain, or none if its kind is unknown. */
export function getGrainType(name?: unknown): QualityColumn[] {
  const kind = typeof name === 'string' && getGrainEnum(name)
  return kind ? [...commonColumns, ...qualityColumns[kind]] : []
}

// The names of the picture files, by the id of the grain's parent category and by the grain's name.
const pictureByParent: Record<string, string> = { 1: 'yumi', 2: 'shuidao', 3: 'dadou', 4: 'zaliang' }
const pictureByName: Record<string, string> = { 玉米: 'yumi', 水稻: 'shuidao', 大豆: 'dadou', 杂粮: 'zaliang' }

export function getImgSrc(grain: { grainCategoryParentId?: string | number | null; grainCategoryDesc?: string | null }): string {
  const { grainCategoryParentId: parent, grainCategoryDesc: name } = grain
  const picture = parent ? pictureByParent[parent] : pictureByName[name ?? '']
  return `${picUrl}/static/grain/${picture ?? 'dadou'}.svg`
}

/** Converts a price of the warehouse platform, which is per kilogram, to the price per jin (half a kilogram) that the app shows. */
export const toPricePerJin = (perKilogram: number): string => roundHalfUp(perKilogram / 2, 4)
