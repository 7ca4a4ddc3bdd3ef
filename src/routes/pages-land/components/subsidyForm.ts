// The form for a season's planting subsidy. Areas are in mu (15 mu = 1 hectare).
import type { SubsidisedAreas } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { add } from '@/utils/decimal'
import { AREA_FORMAT_ERROR, isArea } from './landRules'

export interface SubsidyForm {
  /** Id of the stored subsidy record; empty if the season has none yet. */
  id: string
  corn: string
  soya: string
  paddy: string
  pictures: Picture[]
}

export const toSubsidyForm = (subsidy: Partial<SubsidisedAreas> | null, pictures: Picture[]): SubsidyForm => ({
  id: String(subsidy?.subsidyDetailId || ''),
  corn: String(subsidy?.cornSubsidyArea || 0),
  soya: String(subsidy?.soyaSubsidyArea || 0),
  paddy: String(subsidy?.paddySubsideArea || 0),
  pictures,
})

export const sumSubsidyAreas = ({ corn, soya, paddy }: SubsidyForm): number => add(0, corn, soya, paddy)

/** The farmer may leave the area of a crop empty. */
function getAreaError(area: string): string | false {
  if (Number.isNaN(Number(area))) return '只能输入数字或小数'
  return !!area && !isArea(area) && AREA_FORMAT_ERROR
}

export const getSubsidyErrors = ({ corn, soya, paddy, pictures }: SubsidyForm) => ({
  corn: getAreaError(corn),
  soya: getAreaError(soya),
  paddy: getAreaError(paddy),
  pictures: !pictures.length && '请上传种植证明图片',
})

export const toSubsidyRecord = (form: SubsidyForm, imageIds: string[]): Omit<SubsidisedAreas, 'subsidyDetailId'> => ({
  subsidyArea: sumSubsidyAreas(form),
  cornSubsidyArea: Number(form.corn),
  soyaSubsidyArea: Number(form.soya),
  paddySubsideArea: Number(form.paddy),
  imageIds,
})
