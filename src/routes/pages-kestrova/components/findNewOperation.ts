// Finds out whether an operation succeeded although its response was lost. If so, there is a record that didn't exist before the request.
import { getSubscribeDetailInfo, getSubscribeList } from '@/api/kestrova'
import type { OperationQuery, OperationKind, OperationRecord, SubscribeDetail } from '@/api/kestrova'
import { requireFound, optionalRecord, okList, okRecord } from '@/utils/replies'
import { filledFields } from '@/utils/hasValue'
import { isSubscription } from './protection'

/** Where the record of the new operation appears: under a trade contract, or in the details of an earlier operation. */
type OperationSource = { tradeContractNo: string } | OperationQuery

async function getOperations(source: OperationSource): Promise<OperationRecord[]> {
  if ('tradeContractNo' in source) {
    return okList(await getSubscribeList(source)).flatMap(({ kestrovaSubscribeInfoList }) => kestrovaSubscribeInfoList ?? [])
  }
  // Throw if the list is missing. An empty list would make all earlier operations look new.
  return requireFound(okRecord(await getSubscribeDetailInfo(source))?.kestrovaSubscribeDetailList)
}

const getOperationKey = ({ typeValue, subscribeNo, lockNo, settlementNo }: OperationRecord) =>
  [typeValue, subscribeNo, lockNo, settlementNo].join()

export const getOperationKeys = async (source: OperationSource): Promise<string[]> => (await getOperations(source)).map(getOperationKey)

/** Returns the new operation with its details, or undefined if there is none. */
export async function findNewOperation(
  source: OperationSource,
  existingKeys: string[],
  kinds: OperationKind[],
): Promise<SubscribeDetail | undefined> {
  const operation = (await getOperations(source)).find(
    (record) => kinds.includes(record.typeValue!) && !existingKeys.includes(getOperationKey(record)),
  )
  if (!operation) return undefined
  const { typeValue, subscribeNo, lockNo, settlementNo: settleNo } = operation
  const query = isSubscription(operation) ? { subscribeNo } : typeValue === '结算' ? { settleNo } : { lockNo }
  return { ...operation, ...filledFields((await optionalRecord(getSubscribeDetailInfo(query))) ?? {}) }
}
