// Rules for applications to take grain out of storage: the selected receipts, their weight, and the checks.
import type { WithdrawalApplication, StoragePoint, StoredReceipt } from '@/api/grainBank'
import { add, roundToText } from '@/utils/decimal'
import { date, formatDate } from '@/utils/format'

/** Status codes of a warehouse receipt in an application. */
const SELECTED = '4'
const AVAILABLE = '2'

export const isSelected = ({ status }: StoredReceipt): boolean => String(status) === SELECTED
const isAvailable = ({ status }: StoredReceipt) => String(status) === AVAILABLE

export const totalWeight = (receipts: StoredReceipt[]): string =>
  roundToText(add(0, ...receipts.map(({ warehouseAmount }) => Number(warehouseAmount))), 2)

export const getAllReceipts = ({ list }: Pick<WithdrawalApplication, 'list'>) =>
  list.flatMap(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList)

/** Once the platform has processed the application, the status of its receipts may change and no longer show that they were selected. */
export const isSelectionKnown = ({ warehouseReceiptDTOList }: StoragePoint, isApplicationProcessed?: boolean): boolean =>
  !isApplicationProcessed || warehouseReceiptDTOList.some(isSelected)

/** Returns a text like "总共 3000.75 KG,已选择 0.00 KG". */
export function formatSummary(point: StoragePoint, isApplicationProcessed?: boolean): string {
  const receipts = point.warehouseReceiptDTOList
  const totalText = `总共 ${totalWeight(receipts)} KG`
  return isSelectionKnown(point, isApplicationProcessed) ? `${totalText},已选择 ${totalWeight(receipts.filter(isSelected))} KG` : totalText
}

export const getPointsWithReceipts = (storagePoints: StoragePoint[] = []): StoragePoint[] =>
  storagePoints.filter(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList?.length)

/** Joins everything that the user can change in an application into one text, to check whether the backend has stored a change. */
export function getEditableContent(form: WithdrawalApplication): string {
  const selectedIds = getAllReceipts(form)
    .filter(isSelected)
    .map(({ warehouseId }) => String(warehouseId))
  return [date(form.applyOutTime), form.grainPurchasing, form.outStorageReason, ...selectedIds.sort()].join('|')
}

/** Selects the receipts with these ids and no others. Receipts that stay unselected keep their status, for example "pledged". */
export function selectReceipts(form: WithdrawalApplication, storagePoint: StoragePoint, ids: string[]): void {
  storagePoint.warehouseReceiptDTOList = storagePoint.warehouseReceiptDTOList.map((receipt) => {
    const shouldSelect = ids.includes(receipt.warehouseId)
    return shouldSelect === isSelected(receipt) ? receipt : { ...receipt, status: shouldSelect ? SELECTED : AVAILABLE }
  })
  form.applyOutCount = totalWeight(getAllReceipts(form).filter(isSelected))
}

/** At most one storage point may be partly selected. Receipts that the user can't select don't count. */
export function getWithdrawalErrors(form: WithdrawalApplication, canSelectReceipt: (id: string) => boolean = () => true) {
  const partlySelected = form.list.filter(({ warehouseReceiptDTOList }) => {
    const selectableReceipts = warehouseReceiptDTOList.filter(({ warehouseId }) => canSelectReceipt(warehouseId))
    return selectableReceipts.some(isSelected) && selectableReceipts.some(isAvailable)
  })
  return {
    receipts: Number(form.applyOutCount) > 0 ? partlySelected.length > 1 && '只能有一个存储货位勾选部分仓单' : '请选择出库仓单',
    deadline: !form.applyOutTime
      ? '申请出库截止日期不能为空'
      : date(form.applyOutTime) < formatDate() && '申请出库截止日期已过，请重新选择',
  }
}

export type WithdrawalErrors = Partial<ReturnType<typeof getWithdrawalErrors>>

/** Converts the form to the request. The backend also stores the summary texts and the state of each checkbox. */
export const toRequest = (form: WithdrawalApplication, canSelectReceipt: (id: string) => boolean = () => true): WithdrawalApplication => ({
  ...form,
  list: form.list.map((storagePoint) => ({
    ...storagePoint,
    warehouseText: formatSummary(storagePoint),
    warehouseReceiptDTOList: storagePoint.warehouseReceiptDTOList.map((receipt) => ({
      ...receipt,
      checked: isSelected(receipt),
      disabled: !canSelectReceipt(receipt.warehouseId),
    })),
  })),
})

export const buyers = ['贸易商', '深加工', '饲料厂', 'Varrow']
export const withdrawalReasons = ['执行合同', '行情达到预期', '加工需要']
