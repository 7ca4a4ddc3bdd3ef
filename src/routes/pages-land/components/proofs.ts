// How much of a proof is left, and how much of it a record takes.
import type { ProofMaterials, ProofUsage } from '@/api/land'
import { add } from '@/utils/decimal'
import { sameId } from '@/utils/sameId'
import { FARM_INPUTS, SUBSIDY, TRANSFER } from './landKinds'

/** One paper that can prove land. */
export interface Proof {
  id: string
  type: string
  contractName: string
  area: number
  remainArea: number
}

/**
 * A part of a proof. It has an `id` once a stored record holds it, and is a `part` while it is set aside for one. Once it was to be
 * deleted, it is `tried`.
 */
export type AttachedProof = Omit<ProofUsage, 'id' | 'proofMaterialId'> & {
  id?: string
  part?: string
  proofMaterialId?: string
  tried?: boolean
}

/** A stored attachment may not say to which paper it belongs. There is one of each kind, and contracts have names. */
const belongsTo =
  ({ id, type, contractName }: Proof) =>
  (usage: AttachedProof): boolean =>
    usage.proofMaterialId
      ? sameId(usage.proofMaterialId, id)
      : String(usage.proofMaterialType) === type && (type !== TRANSFER || usage.contractName === contractName)

/**
 * What is on offer. The backend still counts what was taken out of the form (`removed`) until the form is saved, and
 * doesn't count yet what waits for that (`waiting`).
 */
export function proofsOnOffer(
  { circulationContracts, subsidyDetail, assetBuyProof }: Partial<ProofMaterials>,
  removed: AttachedProof[] = [],
  waiting: AttachedProof[] = [],
): Proof[] {
  const proofs: Proof[] = [
    ...(circulationContracts ?? []).map((contract) => ({ ...contract, type: TRANSFER })),
    ...(subsidyDetail ? [{ ...subsidyDetail, type: SUBSIDY, contractName: '', area: subsidyDetail.subsidyArea }] : []),
    ...(assetBuyProof ? [{ ...assetBuyProof, type: FARM_INPUTS, contractName: '' }] : []),
  ]
  const sum = (usages: AttachedProof[], proof: Proof) => add(0, ...usages.filter(belongsTo(proof)).map(({ usageArea }) => usageArea))
  return proofs.map((proof) => ({
    ...proof,
    remainArea: add(proof.remainArea, sum(removed, proof), -sum(waiting, proof)),
  }))
}

/** As much as the land needs, or as there is left. */
export const usualArea = ({ remainArea }: Proof, totalArea: string): string =>
  String(Math.min(Number(remainArea) || 0, parseFloat(totalArea) || 0))
