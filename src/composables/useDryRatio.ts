import { getConfigByKey } from '@/api/user'
import { recordOrNull } from '@/utils/replies'
import { useOptionalData } from './useOptionalData'

/** Of a tonne of wet corn so much is left once it is dry; empty where there is no such setting. No other grain has such a share. */
export const useDryRatio = (grain: string) =>
  useOptionalData(async () => (grain === '玉米' ? (recordOrNull(await getConfigByKey('dryafterPercent'))?.configDes ?? '') : undefined))
