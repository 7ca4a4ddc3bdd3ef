/*
 * Runs the composable in a small mounted app with the finance API mocked, and checks how responses
 * and selections change the loanable amount. Opening the form starts the requests at once, so a
 * test must prepare a special response before it calls `openForm`. It then waits until the request
 * for protections has succeeded or failed. The receipt yields 70,000 yuan by the pledge rate and
 * 80,000 with the price protection, so the amount shows which path was taken.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { getBuildWarehouseKestrova, getKestrovaInfo, warehouseList } from '@/api/finance'
import type { LoanDetail, GrainProtection } from '@/api/finance'
import { navigateTo, topPage } from '@/navigation'
import { providePage } from '@/navigation/events'
import type { CustomerRecord } from '@/store/finance.store'
import { NoResponse } from '@/utils/noResponse'
import type { LoanProduct } from './loanProduct'
import { useCollateral } from './useCollateral'

vi.mock('@/api/finance')

/**
 * `maxLoanAmount` lies above both possible amounts; otherwise the composable would clear the
 * selection. Protections are only requested for this product type with `isAssociationKestrova`
 * set.
 */
const product = { productType: 'WAREHOSEE_RECEIP', isAssociationKestrova: true, pledgeRate: 70, maxLoanAmount: 500_000 }
const receipt = { id: '1', agreementSn: 'CC1', amount: 60, actualEstimateValue: 100_000 }
/**
 * `firstNo` equals that of `protection`, which is how the composable finds the protection that
 * belongs to the application.
 */
const returnedApplication = { warehouseReceiptList: [receipt], agreementSn: 'CC1', firstNo: 'SG1' } as LoanDetail
const protection = { firstNo: 'SG1', subscribeNo: 'SG1', subscribePrice: 2300 } as GrainProtection
const okReply = <Data>(data: Data) => ({ code: 200, data })
const connectionError = new NoResponse('offline')

const protectionsRequest = vi.mocked(getKestrovaInfo)
const amountRequest = vi.mocked(getBuildWarehouseKestrova)
beforeEach(() => {
  // Forgets the calls of earlier tests, because one test expects that this request isn't sent at
  // all.
  amountRequest.mockClear()
  vi.mocked(warehouseList).mockResolvedValue(okReply({ records: [receipt], total: 1 }))
  protectionsRequest.mockResolvedValue(okReply({ ableKestrova: [protection] }))
  amountRequest.mockResolvedValue(okReply({ expectedLoanAmountAll: 80_000 }))
})

/**
 * `setup` runs synchronously during `mount`, so `collateral` is assigned before it is returned,
 * while the requests are still pending.
 */
function openForm(productType = product.productType, application = returnedApplication) {
  navigateTo('/pages-finance/applyLoan/index')
  const page = topPage()!
  let collateral!: ReturnType<typeof useCollateral>
  createApp({
    setup() {
      providePage(page)
      collateral = useCollateral({ ...product, productType } as LoanProduct, { customerNumber: '23' } as CustomerRecord, application)
      return () => null
    },
  }).mount(document.createElement('div'))
  return collateral
}

const waitForProtections = ({ connectionObj, kestrovaError }: ReturnType<typeof openForm>) =>
  vi.waitFor(() => expect(connectionObj.value ?? kestrovaError.value).toBeTruthy())

// Both failures end up in `kestrovaError`, because the amount is fetched within the same load as
// the protections. `connectionObj` therefore stays undefined, and the protection counts as not
// loaded.
test.each([
  ['the request for protections', protectionsRequest],
  ['the request for its loan amount', amountRequest],
])('keeps the price protection of an application that the user edits if %s fails at first', async (_what, request) => {
  request.mockRejectedValueOnce(connectionError)
  const collateral = openForm()
  await waitForProtections(collateral)
  const { isKestrovaNotLoaded, loanableAmount, findKestrova, kestrovaCheckedObj } = collateral
  // The loanable amount depends on the price protection, so it is unknown until the protection is loaded.
  expect([isKestrovaNotLoaded(), loanableAmount.value]).toEqual([true, undefined])
  // Only the first request was set to fail, so this retry gets the normal responses from
  // `beforeEach`.
  await findKestrova()
  expect([isKestrovaNotLoaded(), loanableAmount.value, kestrovaCheckedObj.value]).toEqual([false, 80_000, protection])
})

// A refusal is still an answer: it counts as “no protections”, so the amount is known, 70% of
// 100,000. A lost connection would leave it unknown.
test('uses the product’s pledge rate if the request for protections is refused', async () => {
  protectionsRequest.mockResolvedValueOnce({ code: 500, data: null, message: '暂无数据' })
  const collateral = openForm()
  await waitForProtections(collateral)
  expect([collateral.isKestrovaNotLoaded(), collateral.loanableAmount.value]).toEqual([false, 70_000])
})

test('doesn’t link a protection to receipts that were selected before its response arrived', async () => {
  let sendLateReply!: (answer: Awaited<ReturnType<typeof getKestrovaInfo>>) => void
  // Holds back only the first response; the request that `orderSelect` triggers is answered
  // normally.
  protectionsRequest.mockReturnValueOnce(new Promise((resolve) => (sendLateReply = resolve)))
  const collateral = openForm()
  // Selects the same receipt again, but as a new array. The composable compares arrays by
  // identity, so this already counts as other grain than that of the application, and the
  // protection isn't linked again.
  collateral.orderSelect({ ...collateral.selection.value, orders: [receipt] })
  sendLateReply(okReply({ ableKestrova: [protection] }))
  await waitForProtections(collateral)
  expect([collateral.loanableAmount.value, collateral.kestrovaCheckedObj.value]).toEqual([70_000, undefined])
  expect(amountRequest).not.toHaveBeenCalled()
})

test('keeps the consignor of the grain in transit that secures an edited application', () => {
  // The backend returns the consignor with the application, not with each contract.
  const { itemList } = openForm('GRAINA_TRANSPORT', { warehouseReceiptList: [receipt], consignorId: '77' } as LoanDetail)
  // Needs no waiting, because the rows come from the application itself and not from a request.
  expect(itemList.value).toMatchObject([{ id: '1', consignorId: '77' }])
})
