// Forced sales (平仓) of pledged grain whose loan wasn't repaid.
import type { CloseOutNotice } from '@/api/grainBank'
import { cutNum } from '@/utils/format'

const statusNames: Record<number, string | undefined> = { 1: '待审核', 2: '平仓中', 3: '已平仓', 4: '分配待审核', 5: '已分配' }
/**
 * The code may be a number or text: both 3 and "3" give 已平仓. A missing or unknown code gives an
 * empty string.
 */
export const getCloseOutStatus = ({ closeoutStatus }: CloseOutNotice): string => statusNames[Number(closeoutStatus)] ?? ''

/**
 * Takes one entry of `closeoutList`; NonNullable is needed because that list is optional.
 */
export const getSaleLines = (sale: NonNullable<CloseOutNotice['closeoutList']>[number]) => [
  { name: '仓单数量(吨)', value: cutNum(sale.amount) },
  { name: '销售数量(吨)', value: cutNum(sale.sellAmount) },
  { name: '销售单价(元)', value: cutNum(sale.sellPrice) },
  { name: '销售金额(元)', value: cutNum(sale.sellMoney), bold: true },
]
