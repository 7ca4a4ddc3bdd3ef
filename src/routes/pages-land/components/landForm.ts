// What a land record holds while it is typed. It outlives its page until it is saved: somebody who looks something up on
// another page, or is called away, finds all of it again.
import { reactive } from 'vue'
import { codesOf } from '@/api/common/regions'
import { deleteProofMarterialUsage } from '@/api/land'
import type { LandDetail } from '@/api/land'
import type { Picture } from '@/composables/usePictures'
import { getStorage, setStorage } from '@/device/storage'
import { onResetAccount } from '@/store/resetAccount'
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
  /** Attached since the record was last saved. */
  attachedHere: string[]
  /** It was sent, and nobody knows yet whether it is a record by now: what proves it has to stay. */
  unsure: boolean
  /** Empty while there is no record yet. */
  farmerLandId: string
  contractId: string
}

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
  attachedHere: [],
  unsure: false,
  farmerLandId: '',
  contractId: '',
})

export const storedLand = (record: LandDetail, farmerLandId: string, pictures: Picture[]): LandForm => ({
  ...newLand(String(record.contractType)),
  operationMode: String(record.operationMode),
  operationDes: record.operationDes ?? '',
  contractor: record.contractor ?? '',
  idCardNum: record.idCardNum ?? '',
  landContractManagementCode: record.landContractManagementCode ?? '',
  totalArea: String(record.totalArea ?? ''),
  totalPlotCnt: String(record.totalPlotCnt ?? ''),
  region: codesOf(record),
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

/** Parts of papers that forms have taken and no record holds yet. */
const HELD = 'landProofs'
/** Those of forms that have gone since, because the app was closed. */
let forgotten = getStorage<string[]>(HELD) || []

onResetAccount(() => {
  drafts.clear()
  forgotten = []
})

export function rememberProofs(): void {
  const held = [...drafts.values()].flatMap(({ form }) => (form.unsure ? [] : form.attachedHere))
  setStorage(HELD, [...forgotten, ...held])
}

export async function freeForgotten(): Promise<void> {
  await Promise.all(forgotten.map(deleteProofMarterialUsage))
  forgotten = []
  rememberProofs()
}

/** What was typed under this name and not saved, if anything was. */
export function draftOf(name: string): LandForm | undefined {
  const draft = drafts.get(name)
  return draft && JSON.stringify(draft.form) !== draft.untouched ? draft.form : undefined
}

export function beginDraft(name: string, form: LandForm): LandForm {
  const kept = reactive(form)
  drafts.set(name, { form: kept, untouched: JSON.stringify(kept) })
  return kept
}

/** What proved a record that is given up is free again. */
export async function dropProofs({ attachedHere, unsure }: LandForm): Promise<void> {
  if (!unsure) await Promise.all(attachedHere.map(deleteProofMarterialUsage))
}

/** From here on it is a stored record, and what is changed is kept for whoever edits that. */
export function draftSaved(form: LandForm): void {
  for (const [name, draft] of drafts) if (draft.form === form) drafts.delete(name)
  beginDraft(form.farmerLandId, Object.assign(form, { attachedHere: [], unsure: false }))
  rememberProofs()
}
export const endDraft = (name: string): void => void drafts.delete(name)
