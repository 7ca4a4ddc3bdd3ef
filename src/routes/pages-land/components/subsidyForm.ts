// A season's planting subsidy as it is typed.
import type { Subsidy } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { add } from '@/utils/decimal'
import { AREA_FORM, isArea } from './landRules'

export interface SubsidyForm {
  /** Empty while the season has no record. */
  id: string
  corn: string
  soya: string
  paddy: string
  pictures: Picture[]
}

export const storedSubsidy = (subsidy: Partial<Subsidy> | null, pictures: Picture[]): SubsidyForm => ({
  id: String(subsidy?.subsidyDetailId || ''),
  corn: String(subsidy?.cornSubsidyArea || 0),
  soya: String(subsidy?.soyaSubsidyArea || 0),
  paddy: String(subsidy?.paddySubsideArea || 0),
  pictures,
})

export const totalSubsidy = ({ corn, soya, paddy }: SubsidyForm): number => add(0, corn, soya, paddy)

/** No area is required. */
function areaError(area: string): string | false {
  if (Number.isNaN(Number(area))) return '只能输入数字或小数'
  return !!area && !isArea(area) && AREA_FORM
}

export const subsidyErrors = ({ corn, soya, paddy, pictures }: SubsidyForm) => ({
  corn: areaError(corn),
  soya: areaError(soya),
  paddy: areaError(paddy),
  pictures: !pictures.length && '请上传种植证明图片',
})

export const subsidyToSend = (form: SubsidyForm, imageIds: string[]): Omit<Subsidy, 'subsidyDetailId'> => ({
  subsidyArea: totalSubsidy(form),
  cornSubsidyArea: Number(form.corn),
  soyaSubsidyArea: Number(form.soya),
  paddySubsideArea: Number(form.paddy),
  imageIds,
})
