// Finds out whether an operation succeeded although its response was lost. If so, there is a record that didn't exist before the request.
import { getSubscribeDetailInfo, getSubscribeList } from '@/api/kestrova'
import type { OperationQuery, OperationKind, OperationRecord, SubscribeDetail } from '@/api/kestrova'
import { requireFound, optionalRecord, okList, okRecord } from '@/utils/replies'
import { filledFields } from '@/utils/hasValue'
import { isSubscription } from './protection'

/** Query for the records that will include a new operation: those of a trade contract, or those in the details of an earlier operation. */
export type RecordsQuery = { tradeContractNo: string } | OperationQuery

async function getOperations(recordsQuery: RecordsQuery): Promise<OperationRecord[]> {
  if ('tradeContractNo' in recordsQuery) {
    return okList(await getSubscribeList(recordsQuery)).flatMap(({ kestrovaSubscribeInfoList }) => kestrovaSubscribeInfoList ?? [])
  }
  // Throw if the list is missing. An empty list would make all earlier operations look new.
  return requireFound(okRecord(await getSubscribeDetailInfo(recordsQuery))?.kestrovaSubscribeDetailList)
}

const getOperationKey = ({ typeValue, subscribeNo, lockNo, settlementNo }: OperationRecord) =>
  [typeValue, subscribeNo, lockNo, settlementNo].join()

export const getOperationKeys = async (recordsQuery: RecordsQuery): Promise<string[]> =>
  (await getOperations(recordsQuery)).map(getOperationKey)

/** Returns the new operation with its details, or undefined if there is none. */
export async function findNewOperation(
  recordsQuery: RecordsQuery,
  existingKeys: string[],
  kinds: OperationKind[],
): Promise<SubscribeDetail | undefined> {
  const operation = (await getOperations(recordsQuery)).find(
    (record) => kinds.includes(record.typeValue!) && !existingKeys.includes(getOperationKey(record)),
  )
  if (!operation) return undefined
  const { typeValue, subscribeNo, lockNo, settlementNo: settleNo } = operation
  const query = isSubscription(operation) ? { subscribeNo } : typeValue === '结算' ? { settleNo } : { lockNo }
  return { ...operation, ...filledFields((await optionalRecord(getSubscribeDetailInfo(query))) ?? {}) }
}
