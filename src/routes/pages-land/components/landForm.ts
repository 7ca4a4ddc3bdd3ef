// The form for a land record, and its unsaved draft. The draft stays in memory when the page closes, so that the user can look
// something up on another page without losing the input.
import { reactive } from 'vue'
import { getRegionCodes } from '@/api/common/regions'
import type { LandDetail } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { onResetAccount } from '@/store/resetAccount'
import { useUserStore } from '@/store/user.store'
import { CERTIFIED_LAND } from './landKinds'
import { getLandErrors } from './landRules'
import type { LandInput } from './landRules'
import type { AttachedProof } from './proofs'

export interface LandForm extends LandInput {
  operationMode: string
  operationDes: string
  /** Five region codes, from province to village. After the user has chosen a region, also the five names, after the codes. */
  region: string[]
  /** The village name that the backend has stored. */
  village: string
  pictures: Picture[]
  attachedProofs: AttachedProof[]
  /** Stored proofs that the user removed. The backend keeps them until the form is saved. */
  removedProofs: AttachedProof[]
  /** Id of the land record; empty until the backend has created the record. */
  farmerLandId: string
  contractId: string
}

export const getLandFormErrors = (form: LandForm) => ({
  ...getLandErrors(form),
  region: !form.region.some(Boolean) && '请选择所在村',
  attachedProofs: !form.attachedProofs.length && '证明材料不能为空',
  pictures: form.contractType === CERTIFIED_LAND && !form.pictures.length && '请上传土地确权证表单页及承包地块示意图照片',
})

export const createLandForm = (contractType: string): LandForm => ({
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
  attachedProofs: [],
  removedProofs: [],
  farmerLandId: '',
  contractId: '',
})

export const toLandForm = (record: LandDetail, farmerLandId: string, pictures: Picture[]): LandForm => ({
  ...createLandForm(String(record.contractType ?? '')),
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
  attachedProofs: record.proofMarterialUsages ?? [],
  farmerLandId,
  contractId: record.contractId ?? '',
})

interface Draft {
  form: LandForm
  /** The serialised form before the user changed anything. */
  initialContent: string
}

const drafts = new Map<string, Draft>()
/** Guests have their own drafts, so that they don't see those of an expired session. */
const getDraftKey = (record: string) => (useUserStore().token ? record : `guest ${record}`)

onResetAccount(() => drafts.clear())

/**
 * Serialises the form to detect changes. Pictures are compared by id, because their
 * local path and upload state can change by themselves.
 */
const serialiseForm = (form: LandForm) =>
  JSON.stringify(form, (field, value) => (['path', 'busy', 'failed'].includes(field) ? undefined : value))

/** Returns the draft if it has unsaved changes. */
export function findDraft(record: string): LandForm | undefined {
  const draft = drafts.get(getDraftKey(record))
  return draft && serialiseForm(draft.form) !== draft.initialContent ? draft.form : undefined
}

export function startDraft(record: string, form: LandForm): LandForm {
  const reactiveForm = reactive(form)
  drafts.set(getDraftKey(record), { form: reactiveForm, initialContent: serialiseForm(reactiveForm) })
  return reactiveForm
}

/**
 * After a new record was saved, makes its draft the draft of the stored record, so that the edit page finds later changes. The
 * proofs now belong to the stored record.
 */
export function markDraftSaved(form: LandForm): void {
  for (const [key, draft] of drafts) if (draft.form === form) drafts.delete(key)
  const attachedProofs = form.attachedProofs.map(({ reservationId, ...usage }) => ({ ...usage, id: usage.id ?? reservationId }))
  startDraft(form.farmerLandId, Object.assign(form, { attachedProofs, removedProofs: [] }))
}
export const deleteDraft = (record: string): void => void drafts.delete(getDraftKey(record))
