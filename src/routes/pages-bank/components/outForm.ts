// Which receipts leave the store: the weight they come to, and what may be chosen together.
import type { WithdrawalApplication, StoragePoint, StoredReceipt } from '@/api/grainBank'
import { add, fixed } from '@/utils/decimal'
import { date, formatDate } from '@/utils/format'

const CHOSEN = '4'
const FREE = '2'

export const isChosen = ({ status }: StoredReceipt): boolean => String(status) === CHOSEN
const isFree = ({ status }: StoredReceipt) => String(status) === FREE

export const weightOf = (receipts: StoredReceipt[]): string =>
  fixed(add(0, ...receipts.map(({ warehouseAmount }) => Number(warehouseAmount))), 2)

export const receiptsOf = ({ list }: Pick<WithdrawalApplication, 'list'>) =>
  list.flatMap(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList)

/** Once it is decided its receipts may have left, or be free again, and no longer tell which of them were chosen. */
export const tellsChoice = ({ warehouseReceiptDTOList }: StoragePoint, decided?: boolean): boolean =>
  !decided || warehouseReceiptDTOList.some(isChosen)

/** "总共 3000.75 KG,已选择 0.00 KG" */
export function summaryOf(point: StoragePoint, decided?: boolean): string {
  const receipts = point.warehouseReceiptDTOList
  const all = `总共 ${weightOf(receipts)} KG`
  return tellsChoice(point, decided) ? `${all},已选择 ${weightOf(receipts.filter(isChosen))} KG` : all
}

/** Points with something in them. */
export const filled = (points: StoragePoint[] = []): StoragePoint[] =>
  points.filter(({ warehouseReceiptDTOList }) => warehouseReceiptDTOList?.length)

/** All that can be changed in an application, to tell whether a change has arrived. */
export function termsOf(form: WithdrawalApplication): string {
  const chosen = receiptsOf(form)
    .filter(isChosen)
    .map(({ warehouseId }) => String(warehouseId))
  return [date(form.applyOutTime), form.grainPurchasing, form.outStorageReason, ...chosen.sort()].join('|')
}

/** A receipt that stays as it is keeps its state, which may be another one, such as pledged. */
export function choose(form: WithdrawalApplication, point: StoragePoint, ids: string[]): void {
  point.warehouseReceiptDTOList = point.warehouseReceiptDTOList.map((receipt) => {
    const isTicked = ids.includes(receipt.warehouseId)
    return isTicked === isChosen(receipt) ? receipt : { ...receipt, status: isTicked ? CHOSEN : FREE }
  })
  form.applyOutCount = weightOf(receiptsOf(form).filter(isChosen))
}

/**
 * Only one point may be left half empty. `offered` are the receipts that could be chosen: those that never belonged to the
 * application don't count.
 */
export function outErrors(form: WithdrawalApplication, offered: (id: string) => boolean = () => true) {
  const partly = form.list.filter(({ warehouseReceiptDTOList }) => {
    const own = warehouseReceiptDTOList.filter(({ warehouseId }) => offered(warehouseId))
    return own.some(isChosen) && own.some(isFree)
  })
  return {
    receipts: Number(form.applyOutCount) > 0 ? partly.length > 1 && '只能有一个存储货位勾选部分仓单' : '请选择出库仓单',
    deadline: !form.applyOutTime
      ? '申请出库截止日期不能为空'
      : date(form.applyOutTime) < formatDate() && '申请出库截止日期已过，请重新选择',
  }
}

export type OutErrors = Partial<ReturnType<typeof outErrors>>

/** The backend keeps with an application what its form showed. */
export const requestFrom = (form: WithdrawalApplication, offered: (id: string) => boolean = () => true): WithdrawalApplication => ({
  ...form,
  list: form.list.map((point) => ({
    ...point,
    warehouseText: summaryOf(point),
    warehouseReceiptDTOList: point.warehouseReceiptDTOList.map((receipt) => ({
      ...receipt,
      checked: isChosen(receipt),
      disabled: !offered(receipt.warehouseId),
    })),
  })),
})

export const buyers = ['贸易商', '深加工', '饲料厂', 'Varrow']
export const reasons = ['执行合同', '行情达到预期', '加工需要']
