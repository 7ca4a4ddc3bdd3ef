// A document proves the right to a certain area, which several land records can share. Calculates how much area is still available.
import type { ProofMaterials, ProofUsage } from '@/api/land'
import { add } from '@/utils/decimal'
import { sameId } from '@/utils/sameId'
import { FARM_INPUTS, SUBSIDY, TRANSFER_CONTRACT } from './landKinds'

/** A document that proves the farmer's right to land. Areas are in mu (15 mu = 1 hectare). */
export interface Proof {
  id: string
  type: string
  contractName: string
  area: number
  remainArea: number
}

/** A proof that is attached to a land record. The record may use only a part of the proof's area. */
export type AttachedProof = Omit<ProofUsage, 'id' | 'proofMaterialId'> & {
  /** Set if the backend has stored the attachment with the land record. */
  id?: string
  /** Set if the backend has reserved the area for a land record that isn't saved yet. */
  reservationId?: string
  proofMaterialId?: string
  /** True after a failed deletion. The backend may have deleted the attachment nevertheless. */
  hasDeletionFailed?: boolean
}

/**
 * Returns a filter for the attachments of a proof. Stored attachments may lack the proof's id. Contracts are then matched by
 * name, and other proofs by kind, because each other kind has only one document.
 */
const createProofFilter =
  ({ id, type, contractName }: Proof) =>
  (attached: AttachedProof): boolean =>
    attached.proofMaterialId
      ? sameId(attached.proofMaterialId, id)
      : String(attached.proofMaterialType) === type && (type !== TRANSFER_CONTRACT || attached.contractName === contractName)

/**
 * Returns the proofs with their available areas. Until the form is saved, the backend's areas still include the attachments
 * that the user removed, and don't include new ones.
 */
export function getAvailableProofs(
  { circulationContracts, subsidyDetail, assetBuyProof }: Partial<ProofMaterials>,
  removed: AttachedProof[] = [],
  unsaved: AttachedProof[] = [],
): Proof[] {
  const proofs: Proof[] = [
    ...(circulationContracts ?? []).map((contract) => ({ ...contract, type: TRANSFER_CONTRACT })),
    ...(subsidyDetail ? [{ ...subsidyDetail, type: SUBSIDY, contractName: '', area: subsidyDetail.subsidyArea }] : []),
    ...(assetBuyProof ? [{ ...assetBuyProof, type: FARM_INPUTS, contractName: '' }] : []),
  ]
  const sumUsedArea = (attachments: AttachedProof[], proof: Proof) =>
    add(0, ...attachments.filter(createProofFilter(proof)).map(({ usageArea }) => usageArea))
  return proofs.map((proof) => ({
    ...proof,
    remainArea: add(proof.remainArea, sumUsedArea(removed, proof), -sumUsedArea(unsaved, proof)),
  }))
}

/** Suggests how much area to take from a proof: the whole land, but no more than the proof's remaining area. */
export const suggestArea = ({ remainArea }: Proof, totalArea: string): string =>
  String(Math.min(Number(remainArea) || 0, parseFloat(totalArea) || 0))
