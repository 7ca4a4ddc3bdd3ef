// Whether an operation went through whose answer was lost: it is then among those about its subscription, and wasn't before.
import { getSubscribeDetailInfo, getSubscribeList } from '@/api/kestrova'
import type { DetailQuery, OperationKind, OperationRecord, SubscribeDetail } from '@/api/kestrova'
import { requireFound, optionalRecord, okList, okRecord } from '@/utils/replies'
import { presentFields } from '@/utils/hasValue'
import { isSubscription } from './protection'

/** The operations of a trade contract, or those that followed from one of them. */
type Place = { tradeContractNo: string } | DetailQuery

async function recordsOf(place: Place): Promise<OperationRecord[]> {
  if ('tradeContractNo' in place) {
    return okList(await getSubscribeList(place)).flatMap(({ kestrovaSubscribeInfoList }) => kestrovaSubscribeInfoList ?? [])
  }
  // Without it all earlier ones would pass as new.
  return requireFound(okRecord(await getSubscribeDetailInfo(place))?.kestrovaSubscribeDetailList)
}

const keyOf = ({ typeValue, subscribeNo, lockNo, settlementNo }: OperationRecord) => [typeValue, subscribeNo, lockNo, settlementNo].join()

export const operationsOf = async (place: Place): Promise<string[]> => (await recordsOf(place)).map(keyOf)

/** The operation in full. */
export async function newOperation(place: Place, known: string[], kinds: OperationKind[]): Promise<SubscribeDetail | undefined> {
  const made = (await recordsOf(place)).find((record) => kinds.includes(record.typeValue!) && !known.includes(keyOf(record)))
  if (!made) return undefined
  const { typeValue, subscribeNo, lockNo, settlementNo: settleNo } = made
  const query = isSubscription(made) ? { subscribeNo } : typeValue === '结算' ? { settleNo } : { lockNo }
  return { ...made, ...presentFields((await optionalRecord(getSubscribeDetailInfo(query))) ?? {}) }
}
