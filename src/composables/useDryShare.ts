import { getConfigByKey } from '@/api/user'
import { recordIfAny } from '@/utils/answers'
import { useAside } from './useAside'

/** Of a tonne of wet corn so much is left once it is dry; empty where there is no such setting. No other grain has such a share. */
export const useDryShare = (grain: string) =>
  useAside(async () => (grain === '玉米' ? (recordIfAny(await getConfigByKey('dryafterPercent'))?.configDes ?? '') : undefined))
