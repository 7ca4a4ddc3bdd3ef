import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { getBuildWarehouseKestrova, getKestrovaInfo, warehouseList } from '@/api/finance'
import type { LoanDetail, ProtectedGrain } from '@/api/finance'
import { navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import type { CustomerRecord } from '@/store/finance.store'
import { NoAnswer } from '@/utils/noAnswer'
import type { LoanProduct } from './loanProduct'
import { useCollateral } from './useCollateral'

vi.mock('@/api/finance')

const product = { productType: 'WAREHOSEE_RECEIP', isAssociationKestrova: true, pledgeRate: 70, maxLoanAmount: 500_000 }
const receipt = { id: '1', agreementSn: 'CC1', amount: 60, actualEstimateValue: 100_000 }
const returned = { warehouseReceiptList: [receipt], agreementSn: 'CC1', firstNo: 'SG1' } as LoanDetail
const record = { firstNo: 'SG1', subscribeNo: 'SG1', subscribePrice: 2300 } as ProtectedGrain
const accepted = <Data>(data: Data) => ({ code: 200, data })
const lost = new NoAnswer('offline')

const records = vi.mocked(getKestrovaInfo)
const amount = vi.mocked(getBuildWarehouseKestrova)
beforeEach(() => {
  amount.mockClear()
  vi.mocked(warehouseList).mockResolvedValue(accepted({ records: [receipt], total: 1 }))
  records.mockResolvedValue(accepted({ ableKestrova: [record] }))
  amount.mockResolvedValue(accepted({ expectedLoanAmountAll: 80_000 }))
})

function open() {
  navigateTo('/pages-finance/applyLoan/index')
  const page = topPage()!
  let collateral!: ReturnType<typeof useCollateral>
  createApp({
    setup() {
      providePage(page)
      collateral = useCollateral(product as LoanProduct, { customerNumber: '23' } as CustomerRecord, returned)
      return () => null
    },
  }).mount(document.createElement('div'))
  return collateral
}

const settled = ({ connectionObj, kestrovaError }: ReturnType<typeof open>) =>
  vi.waitFor(() => expect(connectionObj.value ?? kestrovaError.value).toBeTruthy())

test.each([
  ['its records', records],
  ['what it brings', amount],
])('an application that came back keeps its price protection though %s can’t be asked for at first', async (_what, question) => {
  question.mockRejectedValueOnce(lost)
  const collateral = open()
  await settled(collateral)
  const { lacksKestrova, loanable, findKestrova, kestrovaCheckedObj } = collateral
  // Not the sum without it either.
  expect([lacksKestrova(), loanable.value]).toEqual([true, undefined])
  await findKestrova()
  expect([lacksKestrova(), loanable.value, kestrovaCheckedObj.value]).toEqual([false, 80_000, record])
})

test('where it is refused, the usual share is lent', async () => {
  records.mockResolvedValueOnce({ code: 500, data: null, message: '暂无数据' })
  const collateral = open()
  await settled(collateral)
  expect([collateral.lacksKestrova(), collateral.loanable.value]).toEqual([false, 70_000])
})

test('a protection that is found late doesn’t go with other grain', async () => {
  let late!: (answer: Awaited<ReturnType<typeof getKestrovaInfo>>) => void
  records.mockReturnValueOnce(new Promise((resolve) => (late = resolve)))
  const collateral = open()
  collateral.orderSelect({ ...collateral.selection.value, orders: [receipt] })
  late(accepted({ ableKestrova: [record] }))
  await settled(collateral)
  expect([collateral.loanable.value, collateral.kestrovaCheckedObj.value]).toEqual([70_000, undefined])
  expect(amount).not.toHaveBeenCalled()
})
