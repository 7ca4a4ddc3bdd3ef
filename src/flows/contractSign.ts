// The one way to start the signature of any contract. Each function reports its own failures; it has no result.
import type { Reply } from '@/api/common/request'
import { viewContractPdf } from '@/api/futures'
import { getDeliveryContract } from '@/api/optionQuote'
import { getContractSignUrl, getContractSignUrlBySignFlowId } from '@/api/settlement'
import type { ContractFile } from '@/api/settlement'
import { getSummerOrderList } from '@/api/summerOrder'
import type { OrderContract, OrderTodo } from '@/api/summerOrder'
import { navigateTo, redirectTo, useIsOnTop } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import { ContractKind } from '@/utils/enums'
import { toast, withSpinner } from '@/utils/feedback'
import { optionalRecord, recordOrNull } from '@/utils/replies'
import { isSuccess } from '@/utils/isOk'
import { openContract } from '@/utils/openContract'
import { sameId } from '@/utils/sameId'

/** A contract or an add-on, as far as its signature needs it. */
export interface Signable {
  id: string
  contractNumber?: string
  /** 1: an add-on bought together with its contract; its file is the contract's. */
  firstPurchaseFlag?: number
}

/** `redirectTo` gives the contract the present page's place. */
type Open = typeof navigateTo

const isFirstPurchase = ({ firstPurchaseFlag }: Signable) => Number(firstPurchaseFlag) === 1

// ---- contracts that are read as a file first ----

interface FileRoad {
  file: (record: Signable) => Promise<Reply<ContractFile | null>>
  /** Where the sign button under the file leads, with what of the record. */
  signAt: PageRoute
  values: (record: Signable) => PageQuery
  /** Takes the signing address of a contract without a file. */
  signView: PageRoute
  addressKey?: string
}

const tellMissing = (reply: Reply): void => toast(reply.message || '获取合同失败')

const fromFile =
  ({ file, signAt, values, signView, addressKey }: FileRoad) =>
  async (record: Signable, open: Open = navigateTo): Promise<void> => {
    const isOnTop = useIsOnTop()
    const reply = await withSpinner(() => file(record))
    const { ossId: fileId, esignUrl: signingAddress } = recordOrNull(reply) ?? {}
    if (!fileId && !signingAddress) return tellMissing(reply)
    if (!isOnTop()) return
    openContract({ fileId, signingAddress }, { signAt: [signAt, values(record)], signView, addressKey, open })
  }

const numbered = ({ id, contractNumber: orderNo }: Signable) => ({ id, orderNo })

export const signOrderFuturesContract = fromFile({
  file: ({ id }) => viewContractPdf(id),
  signAt: '/pages-settlement/settle-3/sign-result',
  values: numbered,
  signView: '/pages-settlement/esign-view',
})

export const signListedSecond = fromFile({
  file: ({ id }) => viewContractPdf(id),
  signAt: '/pages-autumn-order/settle/sign-result',
  values: ({ id }) => ({ id }),
  signView: '/pages-autumn-order/settle/sign-result',
  addressKey: 'esignUrl',
})

/** The renewal of a futures second pricing, by its own record. */
export const signRenewal = fromFile({
  file: ({ id }) => getDeliveryContract(id),
  signAt: '/pages-autumn-order/settle/sign-result',
  values: ({ id }) => ({ id, firstPurchaseFlag: 0 }),
  signView: '/pages-autumn-order/settle/sign-result',
  addressKey: 'esignUrl',
})

export const signPlumyr = fromFile({
  file: ({ id }) => getDeliveryContract(id),
  signAt: '/pages-summer-order/plumyr/sign-result',
  values: numbered,
  signView: '/pages-summer-order/esign-view',
})

export const signDeliveryContract = fromFile({
  file: (record) => (isFirstPurchase(record) ? viewContractPdf : getDeliveryContract)(record.id),
  signAt: '/pages-settlement/settle-3/transport/transport-sign-result',
  values: ({ id, firstPurchaseFlag }) => ({ id, firstPurchaseFlag }),
  signView: '/pages-settlement/settle-3/transport/transport-sign-result',
  addressKey: 'esignUrl',
})

/** The change of a delivery date. */
export function signDelayApply({ id, contractOssId }: { id?: string; contractOssId?: string }): void {
  if (!id || !contractOssId) return
  openContract({ fileId: contractOssId }, { signAt: ['/pages-settlement/settle-3/sign-result', { delayApplyId: id }] })
}

// ---- contracts whose signing address is there at once ----

const fromAddress =
  (
    ask: (number: string) => Promise<Reply<string>>,
    signView: PageRoute,
    open: Open,
    accepts: (reply: Reply<string>) => boolean = () => true,
  ) =>
  async (number?: string): Promise<void> => {
    if (!number) return
    const isOnTop = useIsOnTop()
    const reply = await withSpinner(() => ask(number))
    if (!accepts(reply) || !reply.data) return tellMissing(reply)
    if (isOnTop()) open(signView, { url: reply.data })
  }

/** An advance, by its number. */
export const advanceMethods = fromAddress(getContractSignUrl, '/pages-autumn-order/sign/contract-sign-result', redirectTo, isSuccess)

/** A settlement sheet, by its signing flow. */
export const settlementMethods = fromAddress(getContractSignUrlBySignFlowId, '/pages-settlement/esign-view', navigateTo)

// ---- orders that the seller confirms before signing ----

const confirmations: Record<number, [route: PageRoute, key: string]> = {
  [ContractKind.summerFixedPrice]: ['/pages-summer-order/order-sign/sign/contract-confirm', 'id'],
  [ContractKind.autumnOrder]: ['/pages-autumn-order/sign/contract-info-confirm', 'orderId'],
  [ContractKind.summerFutures]: ['/pages-summer-order/order-sign/sign/contract-confirm-futures', 'id'],
}

/** Shows the order as its kind of contract has it: another kind has another price and deposit. */
export function confirmOrder({ type = 0, orderId }: Partial<OrderContract> = {}, open: Open = navigateTo): void {
  const [route, key] = confirmations[type] ?? []
  if (route && key && orderId) open(route, { [key]: orderId })
}

/** Whether an order with a company still waits for the seller's signature; `confirmOrder` opens it. */
export async function findOrderToSign(company: string): Promise<OrderContract | undefined> {
  const contracts = listedContracts(await optionalRecord(getSummerOrderList()))
  return contracts.find((one) => one.companyName === company && one.type in confirmations && needsSignature(one))
}

// ---- add-ons and second pricings ----

const methods = { 1: signPlumyr, 5: signDeliveryContract, 6: signListedSecond, 7: signDeliveryContract }

/** 1 Plumyr, 5 Trovell, 6 listed and 7 futures second pricing. */
export type SignKind = keyof typeof methods

export const signMethods = (kind: SignKind, record: Signable) => methods[kind](record)

/** The cars have their contract, and the seller still has to choose what it follows. */
export const needsBasePriceChoice = ({ status, chooseContract }: Pick<OrderContract, 'status' | 'chooseContract'>) =>
  String(status) === '0' && chooseContract === false

export function chooseBasePrice(contract: OrderContract) {
  const { id, grainAttribute: goodsType, vehicleDetails, contractedQuantity: pricingWeight, avgListPrice } = contract
  const codeList = (vehicleDetails ?? '').split(',').filter(Boolean)
  return navigateTo('/pages-autumn-order/settle/apply-mode-1', { params: { goodsType, codeList, pricingWeight, avgListPrice, id } })
}

// ---- what the seller's to-do means ----

/** What `SubsidyPrompt` takes as `scoreParams`, and `signMethods` once the seller has decided. */
export interface SubsidyRequest {
  type: SignKind
  scoreParams: { id: string; type: number }
  row: Signable
}

const subsidyTypes = { 1: 4, 5: 3, 6: 2, 7: 5 }

function subsidyRequest(type: SignKind, row: Signable): SubsidyRequest {
  const purchase = type === 7 && isFirstPurchase(row) ? 1 : subsidyTypes[type]
  return { type, scoreParams: { id: row.id, type: purchase }, row }
}

/** A futures second pricing, by its own record. */
export function signFuturesSecond(record: Signable & { futuresContractId?: string }, askSubsidy: (request: SubsidyRequest) => void): void {
  const { id, futuresContractId } = record
  askSubsidy(subsidyRequest(7, { ...record, id: (isFirstPurchase(record) && futuresContractId) || id }))
}

export interface TodoOptions {
  /** Is given what a subsidy may be used for, instead of its signature starting at once. */
  askSubsidy?: (request: SubsidyRequest) => void
  /** Told when the add-on to sign isn't there (any more). */
  nothingFoundText?: string
}

/** To-do types that mean an add-on: on which kind of contract, and how it is signed. */
const addOns: Record<number, [contractKind: number, signKind: SignKind]> = {
  2: [ContractKind.summerFixedPrice, 1],
  3: [ContractKind.futuresPricing, 5],
  6: [ContractKind.listedSecondPricing, 6],
  7: [ContractKind.futuresSecondPricing, 7],
  11: [ContractKind.futuresSecondPricing, 7],
  13: [ContractKind.summerFutures, 1],
}

/** Finds the contract that waits for the seller, and starts its signature. */
export async function signTodo(todo: OrderTodo, { askSubsidy, nothingFoundText: nothingFound = '' }: TodoOptions = {}): Promise<void> {
  const isOnTop = useIsOnTop()
  const kind = Number(todo.type)
  // These stand in no list of contracts.
  if (kind === 9) return advanceMethods(todo.advanceNo)
  if (kind === 10) return settlementMethods(todo.settlementSignWorkFlowId)
  const listed = await withSpinner(() => optionalRecord(getSummerOrderList()))
  // The change of a delivery date has its file in any case.
  const hasFile = kind === 8 && !!todo.ossId
  if (!listed && !hasFile) return toast('获取订单列表失败')
  if (!isOnTop()) return
  const contracts = listedContracts(listed)

  switch (kind) {
    case 1:
      return confirmOrder(contractToSign(contracts, ContractKind.summerFixedPrice))
    case 4:
      return confirmOrder(contractToSign(contracts, ContractKind.autumnOrder), redirectTo)
    case 5: {
      const contract = contractToSign(contracts, ContractKind.futuresPricing)
      return contract && signOrderFuturesContract(contract, redirectTo)
    }
    case 8: {
      const delays = contracts.flatMap(({ basisDelayApplyDTO: delay }) => (Number(delay?.status) === 4 ? [delay!] : []))
      const delay = delays.find(({ contractOssId }) => !hasFile || sameId(contractOssId, todo.ossId))
      if (delay) return signDelayApply(delay)
      return hasFile
        ? void openContract({ fileId: todo.ossId }, { signAt: ['/pages-autumn-order/autumn-order/index'] })
        : toast(nothingFound)
    }
    case 12:
      return confirmOrder(contractToSign(contracts, ContractKind.summerFutures))
  }

  const [contractKind, type] = addOns[kind] ?? []
  // The subsidy on a listed second pricing is known by its contract, as on its card.
  const listedSecond = type === 6 && askSubsidy && contracts.find((one) => one.type === contractKind && needsSignature(one))
  const row = listedSecond || (contractKind && pendingAddOn(contracts, contractKind))
  const unfinished = !row && contracts.find((one) => one.type === contractKind && needsBasePriceChoice(one))
  if (unfinished) return void chooseBasePrice(unfinished)
  if (!row || !type) return toast(nothingFound)
  if (!askSubsidy) return signMethods(type, row)
  askSubsidy(subsidyRequest(type, row))
}

const TO_SIGN = 1

/**
 * The seller's contracts. Kinds come as numbers or as text, and a summer contract may lack its kind; some contracts only have the
 * status of their own, which names two states before the signature.
 */
export const listedContracts = (listed: { list?: OrderContract[] | null } | null): OrderContract[] =>
  (listed?.list ?? []).map(({ type, showStatus, ...contract }) => ({
    ...contract,
    type: Number(type) || ContractKind.summerFixedPrice,
    showStatus: showStatus ?? (['0', '1'].includes(String(contract.status)) ? TO_SIGN : undefined),
  }))

export const needsSignature = ({ showStatus }: OrderContract): boolean => Number(showStatus) === TO_SIGN

/** Signed contracts stay in the list, so the one that waits goes first. */
function contractToSign(contracts: OrderContract[], kind: number): OrderContract | undefined {
  const own = contracts.filter(({ type }) => type === kind)
  return own.find(needsSignature) ?? own[0]
}

function pendingAddOn(contracts: OrderContract[], kind: number): Signable | undefined {
  const own = contracts.filter(({ type }) => type === kind)
  const addOns = own.flatMap((contract) => contract.summerOrderIncreasesApiDTOList ?? [])
  const addOn = addOns.find(({ status }) => Number(status) === 1)
  // A listed second pricing has no add-on: the contract itself is signed.
  if (!addOn) return kind === ContractKind.listedSecondPricing ? own.find(needsSignature) : undefined
  // A renewed second pricing is signed under its own record.
  return kind === ContractKind.futuresSecondPricing && !isFirstPurchase(addOn) ? { ...addOn, id: addOn.extendId ?? addOn.id } : addOn
}
