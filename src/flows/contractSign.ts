// Starts the signature of every kind of contract. The functions show their failures to the user and return nothing.
import type { Reply } from '@/api/common/request'
import { viewContractPdf } from '@/api/futures'
import { getDeliveryContract } from '@/api/optionQuote'
import { getContractSignUrl, getContractSignUrlBySignFlowId } from '@/api/settlement'
import type { ContractFile } from '@/api/settlement'
import { getSummerOrderList } from '@/api/summerOrder'
import type { OrderContract, OrderTodo } from '@/api/summerOrder'
import { navigateTo, redirectTo, useIsCurrentPage } from '@/navigation'
import type { PageQuery, PageRoute } from '@/navigation'
import { ContractKind } from '@/utils/enums'
import { toast, withSpinner } from '@/utils/feedback'
import { optionalRecord, recordOrNull } from '@/utils/replies'
import { isSuccess } from '@/utils/isOk'
import { openContract } from '@/utils/openContract'
import { sameId } from '@/utils/sameId'

/** The fields that are needed to sign a contract, or an add-on to it: an income add-on or a price protection. */
export interface Signable {
  id: string
  contractNumber?: string
  /** 1: the add-on was bought together with its contract and is part of the contract's file. */
  firstPurchaseFlag?: number
}

/** Opens the contract on top of the current page (`navigateTo`) or instead of it (`redirectTo`). */
type OpenPage = typeof navigateTo

const isFirstPurchase = ({ firstPurchaseFlag }: Signable) => Number(firstPurchaseFlag) === 1

// ---- contracts that the seller reads as a file before signing ----

interface FileSignature {
  fetchFile: (record: Signable) => Promise<Reply<ContractFile | null>>
  /** For a contract with a file: the page that the sign button below the file opens, and the query for that page. */
  fileSigningPage: PageRoute
  getQuery: (record: Signable) => PageQuery
  /** For a contract without a file: the page that opens the signing service's website. */
  urlSigningPage: PageRoute
  /** The query field in which `urlSigningPage` expects the website's URL. */
  signingUrlField?: string
}

const showMissingContract = (reply: Reply): void => toast(reply.message || '获取合同失败')

/** Returns a function that opens a contract's file, below which the seller can sign. */
const createFileSigner =
  ({ fetchFile, fileSigningPage, getQuery, urlSigningPage, signingUrlField }: FileSignature) =>
  async (record: Signable, open: OpenPage = navigateTo): Promise<void> => {
    const isCurrentPage = useIsCurrentPage()
    const reply = await withSpinner(() => fetchFile(record))
    const { ossId: fileId, esignUrl: signingUrl } = recordOrNull(reply) ?? {}
    if (!fileId && !signingUrl) return showMissingContract(reply)
    if (!isCurrentPage()) return
    openContract({ fileId, signingUrl }, { fileSigningPage: [fileSigningPage, getQuery(record)], urlSigningPage, signingUrlField, open })
  }

const idAndOrderNumber = ({ id, contractNumber: orderNo }: Signable) => ({ id, orderNo })

export const signOrderFuturesContract = createFileSigner({
  fetchFile: ({ id }) => viewContractPdf(id),
  fileSigningPage: '/pages-settlement/settle-3/sign-result',
  getQuery: idAndOrderNumber,
  urlSigningPage: '/pages-settlement/esign-view',
})

/** Signs a second pricing (再点价) at the listed price. */
export const signListedSecond = createFileSigner({
  fetchFile: ({ id }) => viewContractPdf(id),
  fileSigningPage: '/pages-autumn-order/settle/sign-result',
  getQuery: ({ id }) => ({ id }),
  urlSigningPage: '/pages-autumn-order/settle/sign-result',
  signingUrlField: 'esignUrl',
})

/** Signs the renewal of a futures second pricing. Needs the record of the renewal, not of the second pricing itself. */
export const signRenewal = createFileSigner({
  fetchFile: ({ id }) => getDeliveryContract(id),
  fileSigningPage: '/pages-autumn-order/settle/sign-result',
  getQuery: ({ id }) => ({ id, firstPurchaseFlag: 0 }),
  urlSigningPage: '/pages-autumn-order/settle/sign-result',
  signingUrlField: 'esignUrl',
})

export const signPlumyr = createFileSigner({
  fetchFile: ({ id }) => getDeliveryContract(id),
  fileSigningPage: '/pages-summer-order/plumyr/sign-result',
  getQuery: idAndOrderNumber,
  urlSigningPage: '/pages-summer-order/esign-view',
})

export const signDeliveryContract = createFileSigner({
  fetchFile: (record) => (isFirstPurchase(record) ? viewContractPdf : getDeliveryContract)(record.id),
  fileSigningPage: '/pages-settlement/settle-3/transport/transport-sign-result',
  getQuery: ({ id, firstPurchaseFlag }) => ({ id, firstPurchaseFlag }),
  urlSigningPage: '/pages-settlement/settle-3/transport/transport-sign-result',
  signingUrlField: 'esignUrl',
})

/** Signs the change of a delivery date. */
export function signDelayApply({ id, contractOssId }: { id?: string; contractOssId?: string }): void {
  if (!id || !contractOssId) return
  openContract({ fileId: contractOssId }, { fileSigningPage: ['/pages-settlement/settle-3/sign-result', { delayApplyId: id }] })
}

// ---- contracts without a file: the seller signs them on a web page ----

/** Returns a function that signs a contract on the web page whose URL `fetchSigningUrl` returns. */
const createWebPageSigner =
  (
    fetchSigningUrl: (id: string) => Promise<Reply<string>>,
    urlSigningPage: PageRoute,
    open: OpenPage,
    isAccepted: (reply: Reply<string>) => boolean = () => true,
  ) =>
  async (id?: string): Promise<void> => {
    if (!id) return
    const isCurrentPage = useIsCurrentPage()
    const reply = await withSpinner(() => fetchSigningUrl(id))
    if (!isAccepted(reply) || !reply.data) return showMissingContract(reply)
    if (isCurrentPage()) open(urlSigningPage, { url: reply.data })
  }

/** Signs the contract of an advance payment, identified by the number of the advance. */
export const advanceMethods = createWebPageSigner(
  getContractSignUrl,
  '/pages-autumn-order/sign/contract-sign-result',
  redirectTo,
  isSuccess,
)

/** Signs a settlement sheet, identified by the id of its signing flow. */
export const settlementMethods = createWebPageSigner(getContractSignUrlBySignFlowId, '/pages-settlement/esign-view', navigateTo)

// ---- orders that the seller confirms before signing ----

/** The confirmation page of each kind of contract, and the query field in which the page expects the order's id. */
const confirmationPages: Record<number, [route: PageRoute, idField: string]> = {
  [ContractKind.summerFixedPrice]: ['/pages-summer-order/order-sign/sign/contract-confirm', 'id'],
  [ContractKind.autumnOrder]: ['/pages-autumn-order/sign/contract-info-confirm', 'orderId'],
  [ContractKind.summerFutures]: ['/pages-summer-order/order-sign/sign/contract-confirm-futures', 'id'],
}

/** Opens the confirmation page of an order. Each kind of contract has its own page, because prices and deposits differ. */
export function confirmOrder({ type = 0, orderId }: Partial<OrderContract> = {}, open: OpenPage = navigateTo): void {
  const [route, idField] = confirmationPages[type] ?? []
  if (route && idField && orderId) open(route, { [idField]: orderId })
}

/** Finds an order with this company that still needs the seller's signature. `confirmOrder` opens it. */
export async function findOrderToSign(company: string): Promise<OrderContract | undefined> {
  const contracts = normalizeContracts(await optionalRecord(getSummerOrderList()))
  return contracts.find((contract) => contract.companyName === company && contract.type in confirmationPages && needsSignature(contract))
}

// ---- add-ons and second pricings ----

export const SignKind = { incomeAddOn: 1, priceProtection: 5, listedSecondPricing: 6, futuresSecondPricing: 7 } as const
export type SignKind = (typeof SignKind)[keyof typeof SignKind]

/** How the seller signs each kind, and the backend's code for the kind in requests about the subsidy. */
const signatures = {
  [SignKind.incomeAddOn]: { sign: signPlumyr, subsidyType: 4 },
  [SignKind.priceProtection]: { sign: signDeliveryContract, subsidyType: 3 },
  [SignKind.listedSecondPricing]: { sign: signListedSecond, subsidyType: 2 },
  [SignKind.futuresSecondPricing]: { sign: signDeliveryContract, subsidyType: 5 },
}

export const signMethods = (kind: SignKind, record: Signable) => signatures[kind].sign(record)

/** Whether the seller still has to choose the base price of a second pricing before signing it. */
export const needsBasePriceChoice = ({ status, chooseContract }: Pick<OrderContract, 'status' | 'chooseContract'>) =>
  String(status) === '0' && chooseContract === false

export function openBasePriceChoice(contract: OrderContract) {
  const { id, grainAttribute: goodsType, vehicleDetails, contractedQuantity: pricingWeight, avgListPrice } = contract
  const codeList = (vehicleDetails ?? '').split(',').filter(Boolean)
  return navigateTo('/pages-autumn-order/settle/apply-mode-1', { params: { goodsType, codeList, pricingWeight, avgListPrice, id } })
}

// ---- the seller's to-dos ----

/**
 * The data for asking the seller about the subsidy, and for signing afterwards: `SubsidyPrompt` gets `scoreParams`, and `signMethods` gets
 * `type` and `row`.
 */
export interface SubsidyRequest {
  type: SignKind
  scoreParams: { id: string; type: number }
  row: Signable
}

export function createSubsidyRequest(type: SignKind, row: Signable): SubsidyRequest {
  const subsidyType = type === SignKind.futuresSecondPricing && isFirstPurchase(row) ? 1 : signatures[type].subsidyType
  return { type, scoreParams: { id: row.id, type: subsidyType }, row }
}

/** Asks about the subsidy for a futures second pricing before it is signed. */
export function signFuturesSecond(record: Signable & { futuresContractId?: string }, askSubsidy: (request: SubsidyRequest) => void): void {
  const { id, futuresContractId } = record
  askSubsidy(createSubsidyRequest(SignKind.futuresSecondPricing, { ...record, id: (isFirstPurchase(record) && futuresContractId) || id }))
}

export interface TodoOptions {
  /** Called instead of starting the signature at once, if the seller may use a subsidy. */
  askSubsidy?: (request: SubsidyRequest) => void
  /** Shown if the add-on to sign no longer exists. */
  nothingFoundText?: string
}

/** For each type of to-do that concerns an add-on: the kind of the add-on's contract, and how the add-on is signed. */
const addOnTodos: Record<number, [contractKind: number, signKind: SignKind]> = {
  2: [ContractKind.summerFixedPrice, SignKind.incomeAddOn],
  3: [ContractKind.futuresPricing, SignKind.priceProtection],
  6: [ContractKind.listedSecondPricing, SignKind.listedSecondPricing],
  7: [ContractKind.futuresSecondPricing, SignKind.futuresSecondPricing],
  11: [ContractKind.futuresSecondPricing, SignKind.futuresSecondPricing],
  13: [ContractKind.summerFutures, SignKind.incomeAddOn],
}

/** Finds the contract that belongs to a to-do, and starts its signature. */
export async function signTodo(todo: OrderTodo, { askSubsidy, nothingFoundText = '' }: TodoOptions = {}): Promise<void> {
  const isCurrentPage = useIsCurrentPage()
  const todoType = Number(todo.type)
  // Advances and settlement sheets aren't in the list of contracts.
  if (todoType === 9) return advanceMethods(todo.advanceNo)
  if (todoType === 10) return settlementMethods(todo.settlementSignWorkFlowId)
  const contractList = await withSpinner(() => optionalRecord(getSummerOrderList()))
  // The to-do for a changed delivery date contains the file to sign, so it works without the list of contracts.
  const hasFile = todoType === 8 && !!todo.ossId
  if (!contractList && !hasFile) return toast('获取订单列表失败')
  if (!isCurrentPage()) return
  const contracts = normalizeContracts(contractList)

  switch (todoType) {
    case 1:
      return confirmOrder(findContractToSign(contracts, ContractKind.summerFixedPrice))
    case 4:
      return confirmOrder(findContractToSign(contracts, ContractKind.autumnOrder), redirectTo)
    case 5: {
      const contract = findContractToSign(contracts, ContractKind.futuresPricing)
      return contract && signOrderFuturesContract(contract, redirectTo)
    }
    case 8: {
      const delays = contracts.flatMap(({ basisDelayApplyDTO: delay }) => (Number(delay?.status) === 4 ? [delay!] : []))
      const delay = delays.find(({ contractOssId }) => !hasFile || sameId(contractOssId, todo.ossId))
      if (delay) return signDelayApply(delay)
      return hasFile
        ? void openContract({ fileId: todo.ossId }, { fileSigningPage: ['/pages-autumn-order/autumn-order/index'] })
        : toast(nothingFoundText)
    }
    case 12:
      return confirmOrder(findContractToSign(contracts, ContractKind.summerFutures))
  }

  const [contractKind, signKind] = addOnTodos[todoType] ?? []
  // The subsidy for a second pricing at the listed price belongs to the contract, not to an add-on.
  const contractWithSubsidy =
    signKind === SignKind.listedSecondPricing &&
    askSubsidy &&
    contracts.find((contract) => contract.type === contractKind && needsSignature(contract))
  const recordToSign = contractWithSubsidy || (contractKind && findPendingAddOn(contracts, contractKind))
  const contractWithoutBasePrice =
    !recordToSign && contracts.find((contract) => contract.type === contractKind && needsBasePriceChoice(contract))
  if (contractWithoutBasePrice) return void openBasePriceChoice(contractWithoutBasePrice)
  if (!recordToSign || !signKind) return toast(nothingFoundText)
  if (!askSubsidy) return signMethods(signKind, recordToSign)
  askSubsidy(createSubsidyRequest(signKind, recordToSign))
}

/** `showStatus` of a contract that the seller must sign. */
const TO_SIGN = 1

/**
 * Normalizes the seller's contracts. `type` may be a number or a text, and is missing in some summer contracts. Some contracts have no
 * `showStatus`; then `status` 0 or 1 means that the seller must sign.
 */
export const normalizeContracts = (reply: { list?: OrderContract[] | null } | null): OrderContract[] =>
  (reply?.list ?? []).map(({ type, showStatus, ...contract }) => ({
    ...contract,
    type: Number(type) || ContractKind.summerFixedPrice,
    showStatus: showStatus ?? (['0', '1'].includes(String(contract.status)) ? TO_SIGN : undefined),
  }))

export const needsSignature = ({ showStatus }: OrderContract): boolean => Number(showStatus) === TO_SIGN

/** Finds a contract of this kind. `contracts` also contains signed ones, so this prefers a contract that needs a signature. */
function findContractToSign(contracts: OrderContract[], kind: number): OrderContract | undefined {
  const contractsOfKind = contracts.filter(({ type }) => type === kind)
  return contractsOfKind.find(needsSignature) ?? contractsOfKind[0]
}

/** Finds the add-on that the seller must sign. */
function findPendingAddOn(contracts: OrderContract[], kind: number): Signable | undefined {
  const contractsOfKind = contracts.filter(({ type }) => type === kind)
  const addOns = contractsOfKind.flatMap((contract) => contract.summerOrderIncreasesApiDTOList ?? [])
  const addOn = addOns.find(({ status }) => Number(status) === 1)
  // A second pricing at the listed price has no add-on, so the seller signs the contract itself.
  if (!addOn) return kind === ContractKind.listedSecondPricing ? contractsOfKind.find(needsSignature) : undefined
  // After a renewal, the seller signs the record of the renewal (`extendId`), not that of the first purchase.
  return kind === ContractKind.futuresSecondPricing && !isFirstPurchase(addOn) ? { ...addOn, id: addOn.extendId ?? addOn.id } : addOn
}
