// Kinds of land records, ways of farming the land, and kinds of documents that prove the farmer's right to it.
import type { ProofUsage } from '@/api/land'

export interface LandKind {
  formTitle: string
  cardText: string
  menuText: string
}

/** Keyed by the backend's `contractType`. */
const landKinds: Record<string, LandKind> = {
  1: { formTitle: '土地承包经营权', cardText: '土地承包经营权', menuText: '确权证' },
  2: { formTitle: '机动地', cardText: '机动地', menuText: '机动地' },
  3: { formTitle: '土地承包经营权证（未拿到）', cardText: '未拿证', menuText: '未拿证' },
}

/** `contractType` of land with a certificate. Only this kind requires a certificate code and photos. */
export const CERTIFIED_LAND = '1'

export const getLandKind = (contractType: string): LandKind => landKinds[contractType] ?? landKinds[3]

export const operationModes = ['自有', '流转自种', '合作社', '托管', '其他'].map((text, index) => ({ text, value: String(index + 1) }))
/** The operation mode "其他" (other). It requires a description. */
export const OTHER_MODE = '5'

export const operationModeText = (mode: string): string => operationModes.find(({ value }) => value === String(mode))?.text ?? '--'

// Values of `proofMaterialType`: transfer contract, subsidy record, purchased farm inputs.
export const TRANSFER_CONTRACT = '1'
export const SUBSIDY = '2'
export const FARM_INPUTS = '3'
const proofNames: Record<string, string> = { [TRANSFER_CONTRACT]: '土地流转合同', [SUBSIDY]: '土地补贴流水' }

export const getProofName = ({ proofMaterialType }: Pick<ProofUsage, 'proofMaterialType'>): string =>
  proofNames[proofMaterialType] ?? '农资反算'
