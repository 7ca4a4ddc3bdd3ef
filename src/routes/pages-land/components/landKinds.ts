// The kinds of land, the ways it is farmed, and the documents that prove it.
import type { ProofUsage } from '@/api/land'

export interface LandKind {
  /** The heading of the form. */
  title: string
  /** The text on the record's card. */
  name: string
  /** The text in the menu that adds a record. */
  choice: string
}

/** Keyed by `contractType`. */
const landKinds: Record<string, LandKind> = {
  1: { title: '土地承包经营权', name: '土地承包经营权', choice: '确权证' },
  2: { title: '机动地', name: '机动地', choice: '机动地' },
  3: { title: '土地承包经营权证（未拿到）', name: '未拿证', choice: '未拿证' },
}

/** Land with a certificate. Only this kind requires a certificate code and photos. */
export const CERTIFIED = '1'

export const getLandKind = (contractType: string): LandKind => landKinds[contractType] ?? landKinds[3]

export const operationModes = ['自有', '流转自种', '合作社', '托管', '其他'].map((text, index) => ({ text, value: String(index + 1) }))
/** This mode requires a description. */
export const OTHER_MODE = '5'

export const operationModeText = (mode: string): string => operationModes.find(({ value }) => value === String(mode))?.text ?? '--'

// The kinds of proof (`proofMaterialType`).
export const TRANSFER = '1'
export const SUBSIDY = '2'
export const FARM_INPUTS = '3'
const proofNames: Record<string, string> = { [TRANSFER]: '土地流转合同', [SUBSIDY]: '土地补贴流水' }

export const getProofName = ({ proofMaterialType }: Pick<ProofUsage, 'proofMaterialType'>): string =>
  proofNames[proofMaterialType] ?? '农资反算'
