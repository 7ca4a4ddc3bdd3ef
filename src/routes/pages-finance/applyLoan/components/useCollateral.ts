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
import type { LoanDetail, ProtectedGrain } from '@/api/finance'
import { useLoad } from '@/composables/useLoad'
import type { CustomerRecord } from '@/store/finance.store'
import { toast, withSpinner } from '@/utils/feedback'
import { dataToShow, listToShow, recordOrNull, recordToShow, rowsToShow, okRecord } from '@/utils/replies'
import { isOk } from '@/utils/isOk'
import { showFailure } from '@/utils/showFailure'
import { usePickList } from '../../components/usePickList'
import { pledgesOf } from './collateralOf'
import type { Collateral } from './collateralOf'
import { collateralKind, loanableOn, tonnesOf } from './loanProduct'
import type { LoanProduct } from './loanProduct'
import { nothingTicked } from './receiptChoice'
import type { Choice } from './receiptChoice'

/** What a sheet of receipts or contracts hands back, and is opened with again. */
export interface Selection {
  orders: Collateral[]
  choice: Choice
  /** The agreement, contract or price protection that the choice was made under. */
  selectCompanyName: string
  isKESTROVA: boolean
}

const MOST = 20
const nothing = (): Selection => ({ orders: [], choice: nothingTicked(), selectCompanyName: '', isKESTROVA: false })

/** The same thing may come twice; the first one counts. */
const unique = (rows: Collateral[]) => [...new Map([...rows].reverse().map((row) => [String(row.id), row])).values()].reverse()

/** What secures the loan, and how much is lent on it. */
export function useCollateral(product: LoanProduct, customer: CustomerRecord, application?: LoanDetail) {
  const kind = collateralKind(product)
  const isPlanting = kind === 'orders'
  const isInSheet = kind === 'receipts' || kind === 'contracts'

  /** Grain that the application holds already isn't offered a second time, yet belongs to the choice. */
  const held: Collateral[] = application?.warehouseReceiptList ?? []

  // ---- receipts and contracts, chosen in a sheet of their own ----

  async function ask(firstNo = ''): Promise<Collateral[]> {
    const { customerId, customerPhone, customerType, customerNumber } = customer
    if (kind === 'contracts') {
      const reply = await getEffectiveShippingContractList(customerId)
      return unique([...held, ...pledgesOf(listToShow({ ...reply, message: reply.message || '查询质押合同失败' }))])
    }
    const { productId, agreementSn = '', productNo } = product
    const reply = await warehouseList(1, 200, customerPhone, productId, customerType, customerNumber, agreementSn, productNo, firstNo)
    return unique([...held, ...rowsToShow(reply)])
  }

  const selectCompanyName = application?.agreementSn ?? held[0]?.agreementSn ?? ''
  const selection = shallowRef<Selection>({
    ...nothing(),
    choice: { ...nothingTicked(), ticked: held.map(({ id }) => id) },
    selectCompanyName,
    // A number that is no agreement of the grain is that of a price protection, under which each receipt says what it brings.
    isKESTROVA:
      product.productType === 'AGENCY_PROCUREMENT' &&
      held.length > 0 &&
      held.every(({ agreementSn, expectedLoanAmount }) => agreementSn !== selectCompanyName && !!expectedLoanAmount),
  })
  const { result: offered, error, loading, load } = useLoad(() => ask(selection.value.isKESTROVA ? selection.value.selectCompanyName : ''))
  watch(offered, (orders = []) => (selection.value = { ...selection.value, orders }), { flush: 'sync' })
  if (isInSheet) load()

  const orderVisible = ref(false)
  async function selectOrder(): Promise<void> {
    if (!selection.value.orders.length) await withSpinner(load)
    if (selection.value.orders.length) orderVisible.value = true
    else if (error.value) showFailure(error.value)
    else toast(kind === 'contracts' ? '暂无可质押合同' : '暂无可质押仓单')
  }

  const chosen = shallowRef<Collateral[]>(held)
  function orderSelect(next: Selection): void {
    const rows = next.orders.filter(({ id }) => next.choice.ticked.includes(id))
    if (rows.length > MOST) return toast(`最多选${MOST}个`)
    selection.value = next
    choose(rows)
    orderVisible.value = false
  }
  function choose(rows: Collateral[]): void {
    chosen.value = rows
    protection.value = connectionObj.value = undefined
    findKestrova()
  }

  /** After a refusal, or too much: everything is chosen anew. */
  function refresh(): void {
    selection.value = nothing()
    choose([])
    planting.reset()
    if (isInSheet) load()
  }

  // ---- orders of planting ----

  const planting = usePickList((page) => orderList(page, 200, customer.customerPhone), { held: application?.orderList })
  /** Yuan that are lent for each mu. */
  const { result: permu, error: permuError, load: loadPermu } = useLoad(async () => Number(dataToShow(await PerMu())) || undefined)
  if (isPlanting) loadPermu()
  const itemList = computed<Collateral[]>(() => (isPlanting ? planting.itemList : chosen.value))

  // ---- goods under the credit line ----

  const {
    result: goods,
    error: goodsError,
    load: loadGoods,
  } = useLoad(async () => recordToShow(await getFinDetail(product.creditId ?? product.id ?? ''))?.warehouseReceiptList)
  if (kind === 'credit') loadGoods()

  // ---- a price protection on the same grain, under which more may be lent ----

  /** What goes with the loan, and the yuan that are lent under it. */
  const protection = shallowRef<{ record: ProtectedGrain; amount: number }>()
  const kestrovaCheckedObj = computed(() => protection.value?.record)

  /** It goes with the loan once it is known what it brings. */
  async function protect(record?: ProtectedGrain): Promise<void> {
    protection.value = undefined
    if (!record) return
    const rows = chosen.value
    const { productId, productNo = '' } = product
    const { subscribePrice, firstNo } = record
    const reply = await getBuildWarehouseKestrova({ productId, productNo, ids: rows.map(({ id }) => id), subscribePrice, firstNo })
    // Other grain may have been chosen meanwhile, or none.
    if (rows !== chosen.value) return
    if (isOk(reply)) protection.value = { record, amount: Number(okRecord(reply)?.expectedLoanAmountAll) || 0 }
    else showFailure(reply)
  }

  const {
    result: connectionObj,
    error: kestrovaError,
    load: findKestrova,
  } = useLoad(async () => {
    const rows = chosen.value
    const [first] = rows
    if (product.productType !== 'WAREHOSEE_RECEIP' || !Number(product.isAssociationKestrova) || !first) return {}
    const query = { idCardNum: customer.customerNumber, protocol: first.agreementSn ?? '', allAmount: tonnesOf(rows) }
    const protections = recordOrNull(await getKestrovaInfo(query)) ?? {}
    // An earlier application comes with the one it had, until other grain is chosen.
    const own = chosen.value === held && protections.ableKestrova?.find(({ firstNo }) => firstNo === application?.firstNo)
    if (own) await protect(own)
    return protections
  })
  findKestrova()

  /** Until the protection of an earlier application is found, nobody can say what is lent. */
  const lacksKestrova = () => chosen.value === held && !!application?.firstNo && !connectionObj.value

  // ---- how much is lent on it ----

  /** Nothing while nobody says what the land or the protection brings. */
  function computerTotalOrder(): number | undefined {
    if (lacksKestrova()) return undefined
    const { isKESTROVA } = selection.value
    return protection.value?.amount ?? loanableOn(itemList.value, product, { isKESTROVA, permu: permu.value })
  }
  const loanable = computed(computerTotalOrder)
  watch(
    loanable,
    (amount) => {
      if (isPlanting || !(Number(amount) > Number(product.maxLoanAmount || Infinity))) return
      toast('申请放款金额大于剩余可用额度，请重新选择仓单', 4000)
      refresh()
    },
    { immediate: true },
  )

  return {
    kind,
    isChosen: isInSheet || isPlanting,
    itemList,
    loanable,
    permu,
    permuError,
    loadPermu,
    selection,
    orderVisible,
    ask,
    selectOrder,
    orderSelect,
    refresh,
    planting,
    offered,
    error,
    loading,
    load,
    goods,
    goodsError,
    loadGoods,
    connectionObj,
    kestrovaError,
    findKestrova,
    lacksKestrova,
    kestrovaCheckedObj,
    protect,
  }
}
