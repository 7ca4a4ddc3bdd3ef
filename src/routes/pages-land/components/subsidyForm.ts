// The form for a season's planting subsidy. Areas are in mu (15 mu = 1 hectare).
import type { SubsidisedAreas } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { add } from '@/utils/decimal'
import { AREA_FORMAT_ERROR, isValidArea } from './landRules'

export interface SubsidyForm {
  /** Id of the stored subsidy record; empty if the season has none yet. */
  id: string
  cornArea: string
  soyaArea: string
  paddyArea: string
  pictures: Picture[]
}

export const toSubsidyForm = (subsidy: Partial<SubsidisedAreas> | null, pictures: Picture[]): SubsidyForm => ({
  id: String(subsidy?.subsidyDetailId || ''),
  cornArea: String(subsidy?.cornSubsidyArea || 0),
  soyaArea: String(subsidy?.soyaSubsidyArea || 0),
  paddyArea: String(subsidy?.paddySubsideArea || 0),
  pictures,
})

export const sumSubsidyAreas = ({ cornArea, soyaArea, paddyArea }: SubsidyForm): number => add(0, cornArea, soyaArea, paddyArea)

/** The farmer may leave the area of a crop empty. */
function getAreaError(area: string): string | false {
  if (Number.isNaN(Number(area))) return '只能输入数字或小数'
  return !!area && !isValidArea(area) && AREA_FORMAT_ERROR
}

export const getSubsidyErrors = ({ cornArea, soyaArea, paddyArea, pictures }: SubsidyForm) => ({
  cornArea: getAreaError(cornArea),
  soyaArea: getAreaError(soyaArea),
  paddyArea: getAreaError(paddyArea),
  pictures: !pictures.length && '请上传种植证明图片',
})

export const toSubsidyRecord = (form: SubsidyForm, imageIds: string[]): Omit<SubsidisedAreas, 'subsidyDetailId'> => ({
  subsidyArea: sumSubsidyAreas(form),
  cornSubsidyArea: Number(form.cornArea),
  soyaSubsidyArea: Number(form.soyaArea),
  paddySubsideArea: Number(form.paddyArea),
  imageIds,
})
