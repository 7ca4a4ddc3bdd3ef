import { getConfigByKey } from '@/api/user'
import { recordToShow } from '@/utils/isOk'
import { useAside } from './useAside'

/** Of a tonne of wet corn so much is left once it is dry. No other grain has such a share. */
export const useDryShare = (grain: string) =>
  useAside(async () => (grain === '玉米' ? recordToShow(await getConfigByKey('dryafterPercent'))?.configDes : undefined))
