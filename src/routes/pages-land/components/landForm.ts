// What a land record holds while it is typed. It outlives its page until it is saved: somebody who looks something up on
// another page, or is called away, finds all of it again.
import { reactive } from 'vue'
import { getRegionCodes } from '@/api/common/regions'
import type { LandDetail } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { onResetAccount } from '@/store/resetAccount'
import { CERTIFIED } from './landKinds'
import { landErrors } from './landRules'
import type { LandAnswers } from './landRules'
import type { AttachedProof } from './proofs'

export interface LandForm extends LandAnswers {
  operationMode: string
  operationDes: string
  /** The codes of the village from the province down, and once it was chosen here also their names. */
  region: string[]
  /** The stored name of the village. */
  village: string
  pictures: Picture[]
  usages: AttachedProof[]
  /** Taken out of a stored record, which keeps them until it is saved. */
  removed: AttachedProof[]
  /** Empty while there is no record yet. */
  farmerLandId: string
  contractId: string
}

export const landFormErrors = (form: LandForm) => ({
  ...landErrors(form),
  region: !form.region.some(Boolean) && '请选择所在村',
  usages: !form.usages.length && '证明材料不能为空',
  pictures: form.contractType === CERTIFIED && !form.pictures.length && '请上传土地确权证表单页及承包地块示意图照片',
})

export const newLand = (contractType: string): LandForm => ({
  contractType,
  operationMode: '1',
  operationDes: '',
  contractor: '',
  idCardNum: '',
  landContractManagementCode: '',
  totalArea: '',
  totalPlotCnt: '',
  region: [],
  village: '',
  pictures: [],
  usages: [],
  removed: [],
  farmerLandId: '',
  contractId: '',
})

export const storedLand = (record: LandDetail, farmerLandId: string, pictures: Picture[]): LandForm => ({
  ...newLand(String(record.contractType ?? '')),
  operationMode: String(record.operationMode ?? ''),
  operationDes: record.operationDes ?? '',
  contractor: record.contractor ?? '',
  idCardNum: record.idCardNum ?? '',
  landContractManagementCode: record.landContractManagementCode ?? '',
  totalArea: String(record.totalArea ?? ''),
  totalPlotCnt: String(record.totalPlotCnt ?? ''),
  region: getRegionCodes(record),
  village: record.village ?? '',
  pictures,
  usages: record.proofMarterialUsages ?? [],
  farmerLandId,
  contractId: record.contractId ?? '',
})

interface Draft {
  form: LandForm
  /** As it was before anything was typed. */
  untouched: string
}

const drafts = new Map<string, Draft>()

onResetAccount(() => drafts.clear())

/** Pictures are known by their ids: where they are on this phone, and whether they have come, is nothing that was typed. */
const typedIn = (form: LandForm) => JSON.stringify(form, (field, value) => (['path', 'busy', 'failed'].includes(field) ? undefined : value))

/** What was typed under this name and not saved, if anything was. */
export function draftOf(name: string): LandForm | undefined {
  const draft = drafts.get(name)
  return draft && typedIn(draft.form) !== draft.untouched ? draft.form : undefined
}

export function beginDraft(name: string, form: LandForm): LandForm {
  const kept = reactive(form)
  drafts.set(name, { form: kept, untouched: typedIn(kept) })
  return kept
}

/** From here on it is a stored record, which holds its proofs, and what is changed is kept for whoever edits that. */
export function draftSaved(form: LandForm): void {
  for (const [name, draft] of drafts) if (draft.form === form) drafts.delete(name)
  const usages = form.usages.map(({ part, ...usage }) => ({ ...usage, id: usage.id ?? part }))
  beginDraft(form.farmerLandId, Object.assign(form, { usages, removed: [] }))
}
export const endDraft = (name: string): void => void drafts.delete(name)
