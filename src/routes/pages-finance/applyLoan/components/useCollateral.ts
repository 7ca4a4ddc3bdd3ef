import { computed, ref, shallowRef, watch } from 'vue'
import {
  getBuildWarehouseKestrova,
  getEffectiveShippingContractList,
  getFinDetail,
  getKestrovaInfo,
  orderList,
  PerMu,
  warehouseList,
} from '@/api/finance'
import type { LoanDetail, GrainProtection } from '@/api/finance'
import { shareRunningRequest } from '@/api/common/shareRunningRequest'
import { useLoad } from '@/composables/useLoad'
import type { CustomerRecord } from '@/store/finance.store'
import { toast, withSpinner } from '@/utils/feedback'
import { dataToShow, listToShow, recordOrNull, recordToShow, pageRowsToShow, okRecord } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { showFailure } from '@/utils/showFailure'
import { usePickList } from '../../components/usePickList'
import { toShippedCollateral } from './loanCollateral'
import type { Collateral } from './loanCollateral'
import { getCollateralKind, getLoanableAmount, getTotalTonnes } from './loanProduct'
import type { LoanProduct } from './loanProduct'
import { createEmptyChoice } from './receiptChoice'
import type { ReceiptChoice } from './receiptChoice'

/** What the user confirmed in the sheet for selecting receipts or contracts. The sheet shows this selection when it opens again. */
export interface Selection {
  /** All rows, also those that aren't ticked. */
  orders: Collateral[]
  receiptChoice: ReceiptChoice
  /** Number of the agreement, contract or price protection to which the selected rows belong. */
  selectCompanyName: string
  /** Whether `selectCompanyName` is the number of a price protection. */
  isKESTROVA: boolean
}

/** Fetches a credit line. When the form opens, it needs the amounts and the receipts of the same response. */
export const fetchCreditLine = shareRunningRequest((creditId: string) => getFinDetail(creditId))

const MAX_SELECTED = 20
const createEmptySelection = (): Selection => ({ orders: [], receiptChoice: createEmptyChoice(), selectCompanyName: '', isKESTROVA: false })

const removeDuplicates = (rows: Collateral[]) => [...new Map([...rows].reverse().map((row) => [String(row.id), row])).values()].reverse()

/** Lets the user select the collateral of a loan, and calculates how much can be borrowed on it. */
export function useCollateral(product: LoanProduct, customer: CustomerRecord, application?: LoanDetail) {
  const collateralKind = getCollateralKind(product)
  const isPlanting = collateralKind === 'orders'
  const selectsGrain = collateralKind === 'receipts' || collateralKind === 'contracts'

  /** The collateral of the application that the user edits. The platform doesn't list it as available, so add it to the options. */
  const submittedCollateral = (application?.warehouseReceiptList ?? []).map((row: Collateral): Collateral => ({
    ...row,
    consignorId: row.consignorId ?? application?.consignorId,
  }))

  // ---- receipts and contracts, selected in a sheet ----

  async function fetchOptions(firstNo = ''): Promise<Collateral[]> {
    const { customerId, customerPhone, customerType, customerNumber } = customer
    if (collateralKind === 'contracts') {
      const reply = await getEffectiveShippingContractList(customerId)
      return removeDuplicates([
        ...submittedCollateral,
        ...toShippedCollateral(listToShow({ ...reply, message: reply.message || '查询质押合同失败' })),
      ])
    }
    const { productId, agreementSn = '', productNo } = product
    const reply = await warehouseList(1, 200, customerPhone, productId, customerType, customerNumber, agreementSn, productNo, firstNo)
    return removeDuplicates([...submittedCollateral, ...pageRowsToShow(reply)])
  }

  const selectCompanyName = application?.agreementSn ?? submittedCollateral[0]?.agreementSn ?? ''
  const selection = shallowRef<Selection>({
    ...createEmptySelection(),
    receiptChoice: { ...createEmptyChoice(), tickedIds: submittedCollateral.map(({ id }) => id) },
    selectCompanyName,
    // Only receipts under a price protection have their own loan amounts and belong to another agreement than `selectCompanyName`.
    isKESTROVA:
      product.productType === 'AGENCY_PROCUREMENT' &&
      submittedCollateral.length > 0 &&
      submittedCollateral.every(({ agreementSn, expectedLoanAmount }) => agreementSn !== selectCompanyName && !!expectedLoanAmount),
  })
  const {
    result: options,
    error,
    loading,
    load,
  } = useLoad(() => fetchOptions(selection.value.isKESTROVA ? selection.value.selectCompanyName : ''))
  watch(options, (orders = []) => (selection.value = { ...selection.value, orders }), { flush: 'sync' })
  if (selectsGrain) load()

  /** Whether the sheet for selecting collateral is open. */
  const orderVisible = ref(false)
  async function selectOrder(): Promise<void> {
    if (!selection.value.orders.length) await withSpinner(load)
    if (selection.value.orders.length) orderVisible.value = true
    else if (error.value) showFailure(error.value)
    else toast(collateralKind === 'contracts' ? '暂无可质押合同' : '暂无可质押仓单')
  }

  const selectedRows = shallowRef<Collateral[]>(submittedCollateral)
  function orderSelect(newSelection: Selection): void {
    const rows = newSelection.orders.filter(({ id }) => newSelection.receiptChoice.tickedIds.includes(id))
    if (rows.length > MAX_SELECTED) return toast(`最多选${MAX_SELECTED}个`)
    selection.value = newSelection
    setSelectedRows(rows)
    orderVisible.value = false
  }
  function setSelectedRows(rows: Collateral[]): void {
    selectedRows.value = rows
    protection.value = connectionObj.value = undefined
    findKestrova()
  }

  /** Clears the selection. Called if the backend refuses the application, or if the loanable amount exceeds the remaining credit. */
  function refresh(): void {
    selection.value = createEmptySelection()
    setSelectedRows([])
    plantingOrders.reset()
    if (selectsGrain) load()
  }

  // ---- planting orders ----

  const plantingOrders = usePickList((page) => orderList(page, 200, customer.customerPhone), { preselected: application?.orderList })
  /** Credit in yuan for each mu (667 m²) of land. */
  const fetchCreditPerMu = async () => Number(dataToShow(await PerMu())) || undefined
  const { result: permu, error: creditPerMuError, load: loadCreditPerMu } = useLoad(fetchCreditPerMu)
  if (isPlanting) loadCreditPerMu()
  const itemList = computed<Collateral[]>(() => (isPlanting ? plantingOrders.itemList : selectedRows.value))

  // ---- receipts that secure the credit line ----

  const {
    result: creditReceipts,
    error: creditReceiptsError,
    load: loadCreditReceipts,
  } = useLoad(async () => recordToShow(await fetchCreditLine(String(product.creditId ?? product.id ?? '')))?.warehouseReceiptList)
  if (collateralKind === 'credit') loadCreditReceipts()

  // ---- price protection (Kestrova): the lender may lend more on protected grain ----

  /** The price protection that is linked to the loan, and the amount in yuan that can be borrowed with it. */
  const protection = shallowRef<{ record: GrainProtection; amount: number }>()
  const kestrovaCheckedObj = computed(() => protection.value?.record)

  /** Links a price protection to the loan and fetches the amount that can be borrowed with it. Without `record`, removes the link. */
  async function linkProtection(record?: GrainProtection): Promise<void> {
    protection.value = undefined
    if (!record) return
    const rows = selectedRows.value
    const { productId, productNo = '' } = product
    const { subscribePrice, firstNo } = record
    const reply = await getBuildWarehouseKestrova({ productId, productNo, ids: rows.map(({ id }) => id), subscribePrice, firstNo })
    // Ignore the response if the user has selected other grain while it was loading.
    if (rows !== selectedRows.value) return
    if (isOk(reply)) protection.value = { record, amount: Number(okRecord(reply)?.expectedLoanAmountAll) || 0 }
    else showFailure(reply)
  }

  /** The price protections that the customer can and can't use for the selected grain. */
  const {
    result: connectionObj,
    error: kestrovaError,
    load: findKestrova,
  } = useLoad(async () => {
    const rows = selectedRows.value
    const [first] = rows
    if (product.productType !== 'WAREHOSEE_RECEIP' || !Number(product.isAssociationKestrova) || !first) return {}
    const query = { idCardNum: customer.customerNumber, protocol: first.agreementSn ?? '', allAmount: getTotalTonnes(rows) }
    const protections = recordOrNull(await getKestrovaInfo(query)) ?? {}
    // The application that the user edits keeps its price protection until the user selects other grain.
    const submittedProtection =
      selectedRows.value === submittedCollateral && protections.ableKestrova?.find(({ firstNo }) => firstNo === application?.firstNo)
    if (submittedProtection) await linkProtection(submittedProtection)
    return protections
  })
  findKestrova()

  /** Whether the edited application has a price protection that isn't loaded yet. The loanable amount depends on the protection. */
  const isKestrovaNotLoaded = () => selectedRows.value === submittedCollateral && !!application?.firstNo && !connectionObj.value

  // ---- loanable amount ----

  /** Returns the loanable amount in yuan, or undefined while the credit per mu or the price protection isn't loaded. */
  function computerTotalOrder(): number | undefined {
    if (isKestrovaNotLoaded()) return undefined
    const { isKESTROVA } = selection.value
    return protection.value?.amount ?? getLoanableAmount(itemList.value, product, { isKESTROVA, creditPerMu: permu.value })
  }
  const loanableAmount = computed(computerTotalOrder)
  watch(
    loanableAmount,
    (amount) => {
      if (isPlanting || !(Number(amount) > Number(product.maxLoanAmount || Infinity))) return
      toast('申请放款金额大于剩余可用额度，请重新选择仓单', 4000)
      refresh()
    },
    { immediate: true },
  )

  return {
    collateralKind,
    /** Whether the user selects the collateral. Otherwise it is the grain of the credit line, or the loan needs none. */
    isSelectable: selectsGrain || isPlanting,
    itemList,
    loanableAmount,
    permu,
    creditPerMuError,
    loadCreditPerMu,
    selection,
    orderVisible,
    fetchOptions,
    selectOrder,
    orderSelect,
    refresh,
    plantingOrders,
    options,
    error,
    loading,
    load,
    creditReceipts,
    creditReceiptsError,
    loadCreditReceipts,
    connectionObj,
    kestrovaError,
    findKestrova,
    isKestrovaNotLoaded,
    kestrovaCheckedObj,
    linkProtection,
  }
}
