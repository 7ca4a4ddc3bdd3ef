import { getConfigByKey } from '@/api/user'
import { recordOrNull } from '@/utils/replies'
import { useOptionalData } from './useOptionalData'

/** Tonnes of dry corn that a tonne of wet corn gives, such as "0.81". Empty if the backend has no such setting, undefined for other grain. */
export const useDryRatio = (grain: string) =>
  useOptionalData(async () => (grain === '玉米' ? (recordOrNull(await getConfigByKey('dryafterPercent'))?.configDes ?? '') : undefined))
