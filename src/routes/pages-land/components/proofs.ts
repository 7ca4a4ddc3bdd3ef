// Calculates how much area of a proof is still available, and how much of it a land record uses.
import type { ProofMaterials, ProofUsage } from '@/api/land'
import { add } from '@/utils/decimal'
import { sameId } from '@/utils/sameId'
import { FARM_INPUTS, SUBSIDY, TRANSFER } from './landKinds'

/** A document that can prove land. Its areas are in mu. */
export interface Proof {
  id: string
  type: string
  contractName: string
  area: number
  remainArea: number
}

/** The part of a proof that a land record uses. */
export type AttachedProof = Omit<ProofUsage, 'id' | 'proofMaterialId'> & {
  /** Set if a stored record contains this part. */
  id?: string
  /** Set if the backend has reserved this part for a record that isn't saved yet. */
  pendingId?: string
  proofMaterialId?: string
  /** A deletion was already attempted, and may have succeeded. */
  deletionTried?: boolean
}

/**
 * Returns a function that tells whether a usage belongs to the proof. Stored usages may lack the proof's id. Then contracts
 * are matched by name; of each other kind there is only one document.
 */
const belongsTo =
  ({ id, type, contractName }: Proof) =>
  (usage: AttachedProof): boolean =>
    usage.proofMaterialId
      ? sameId(usage.proofMaterialId, id)
      : String(usage.proofMaterialType) === type && (type !== TRANSFER || usage.contractName === contractName)

/**
 * Returns the proofs with their available areas. Until the form is saved, the backend still counts usages
 * that the user removed, and doesn't yet count new ones.
 */
export function getAvailableProofs(
  { circulationContracts, subsidyDetail, assetBuyProof }: Partial<ProofMaterials>,
  removed: AttachedProof[] = [],
  unsaved: AttachedProof[] = [],
): Proof[] {
  const proofs: Proof[] = [
    ...(circulationContracts ?? []).map((contract) => ({ ...contract, type: TRANSFER })),
    ...(subsidyDetail ? [{ ...subsidyDetail, type: SUBSIDY, contractName: '', area: subsidyDetail.subsidyArea }] : []),
    ...(assetBuyProof ? [{ ...assetBuyProof, type: FARM_INPUTS, contractName: '' }] : []),
  ]
  const sumUsedArea = (usages: AttachedProof[], proof: Proof) =>
    add(0, ...usages.filter(belongsTo(proof)).map(({ usageArea }) => usageArea))
  return proofs.map((proof) => ({
    ...proof,
    remainArea: add(proof.remainArea, sumUsedArea(removed, proof), -sumUsedArea(unsaved, proof)),
  }))
}

/** Suggests the whole area of the land, but no more than the proof has left. */
export const suggestArea = ({ remainArea }: Proof, totalArea: string): string =>
  String(Math.min(Number(remainArea) || 0, parseFloat(totalArea) || 0))
