import { iWannaSettlement } from '@/api/settlement'
import { okRecord } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

/** Whether a way of settlement was chosen for these loads of a depot: then none of them waits for one any more. */
export async function hasSettlementMethod(codeList: string[], storeLocation = ''): Promise<boolean> {
  const { storeLocation: depots } = okRecord(await iWannaSettlement({ storeLocation, grainType: '' })) ?? {}
  // There may be none left.
  const waiting = (depots ?? []).flatMap(({ grainResult }) => grainResult.flatMap(({ detail }) => detail.map(({ code }) => code)))
  return !codeList.some((code) => waiting.some((one) => sameId(one, code)))
}
