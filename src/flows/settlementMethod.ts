import { iWannaSettlement } from '@/api/settlement'
import { okRecord } from '@/utils/replies'
import { sameId } from '@/utils/sameId'

/** Whether the seller has chosen a settlement method for all these loads. The backend lists the loads without one. */
export async function hasSettlementMethod(codeList: string[], storeLocation = ''): Promise<boolean> {
  const { storeLocation: depots } = okRecord(await iWannaSettlement({ storeLocation, grainType: '' })) ?? {}
  // The backend omits the list if every load has a method.
  const codesWithoutMethod = (depots ?? []).flatMap(({ grainResult }) =>
    grainResult.flatMap(({ detail }) => detail.map(({ code }) => code)),
  )
  return !codeList.some((code) => codesWithoutMethod.some((codeWithoutMethod) => sameId(codeWithoutMethod, code)))
}
