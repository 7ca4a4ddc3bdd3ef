// What kinds of land a farmer holds, how it is worked, and what proves it.
import type { ProofUsage } from '@/api/land'

export interface LandKind {
  /** Of the pages that show such a record. */
  title: string
  /** On its card. */
  name: string
  /** In the menu that adds one. */
  choice: string
}

const kinds: Record<string, LandKind> = {
  1: { title: '土地承包经营权', name: '土地承包经营权', choice: '确权证' },
  2: { title: '机动地', name: '机动地', choice: '机动地' },
  3: { title: '土地承包经营权证（未拿到）', name: '未拿证', choice: '未拿证' },
}

/** Land with a certificate; only this kind has a code to type and photos to take. */
export const CERTIFIED = '1'

export const kindOf = (contractType: string): LandKind => kinds[contractType] ?? kinds[3]

export const operationModes = ['自有', '流转自种', '合作社', '托管', '其他'].map((text, index) => ({ text, value: String(index + 1) }))
/** Has to be described. */
export const OTHER_MODE = '5'

export const modeText = (mode: string): string => operationModes.find(({ value }) => value === String(mode))?.text ?? '--'

export const TRANSFER = '1'
export const SUBSIDY = '2'
export const FARM_INPUTS = '3'
const proofNames: Record<string, string> = { [TRANSFER]: '土地流转合同', [SUBSIDY]: '土地补贴流水' }

export const proofName = ({ proofMaterialType }: Pick<ProofUsage, 'proofMaterialType'>): string =>
  proofNames[proofMaterialType] ?? '农资反算'
