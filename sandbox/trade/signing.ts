// Finds and signs all kinds of documents of a seller. Every signing endpoint uses this file.
import { schedule, getTimestamp, ok, refuse } from '../core'
import type { Caller, ApiRequest, User } from '../core'
import { createSigningAddress } from '../esign'
import { findStoredDocument } from '../pages/documents'
import type { ContractKind, SalesData, AdvancePayment, SalesContract, ContractAddOn, DelayApplication, DeliveredLoad } from './records'
import { findContract, findAddOnContract, findAddOn, awaitsSignature, findLoads, findAllLoads, getSigningError } from './find'
import { contractTitles, addOnTitles } from './wording'
import { approveContract, listInitialAddOns, recordAddOnSignature, createSettlementDocument } from './createRecords'
import { awaitsConfirmation, payLoads, listSettleableLoads } from './progress'
import { applyRenewal } from './renewals'
import { getSalesData } from './salesData'

export interface SignableDocument {
  title: string
  /** Code of the document's kind in the seller's to-do list. */
  todoCode: number
  /** Further fields of the entry in the to-do list. */
  todoFields: object
  fileId: string
  isSigned: boolean
  sign: (user: User) => void
}

const contractTodoCodes: Record<ContractKind, number> = { 1: 1, 4: 4, 5: 5, 6: 6, 7: 7, 9: 12 }
/** To-do codes of price add-ons that are signed separately from their contract, by the contract's kind. */
const addOnTodoCodes: Record<ContractKind, number> = { 1: 2, 4: 2, 5: 3, 6: 6, 7: 11, 9: 13 }

/** Seconds that the company takes to review a signed document. */
const REVIEW_SECONDS = 6

function createSignableContract(contract: SalesContract): SignableDocument {
  const { id, orderId, number: contractNumber, kind } = contract
  return {
    title: contractTitles[kind],
    todoCode: contractTodoCodes[kind],
    todoFields: { id, orderId, contractNumber },
    fileId: contract.fileId,
    isSigned: !awaitsSignature(contract),
    sign: (user) => {
      Object.assign(contract, { status: '2', confirmedAt: getTimestamp() })
      for (const addOn of listInitialAddOns(contract)) recordAddOnSignature(addOn, 2)
      schedule(user, REVIEW_SECONDS, () => approveContract(contract))
    },
  }
}

function createSignableAddOn(salesData: SalesData, addOn: ContractAddOn): SignableDocument {
  const contract = findAddOnContract(salesData, addOn)
  if (contract && addOn.firstPurchaseFlag) return createSignableContract(contract)
  return {
    title: addOnTitles[addOn.product],
    todoCode: addOnTodoCodes[contract?.kind ?? 5],
    todoFields: { id: addOn.id, contractNumber: addOn.contractNumber, firstPurchaseFlag: 0 },
    fileId: addOn.fileId,
    isSigned: Number(addOn.status) !== 1,
    sign: (user) => {
      if (contract) applyRenewal(salesData, contract, addOn)
      recordAddOnSignature(addOn, 2)
      schedule(user, REVIEW_SECONDS, () => recordAddOnSignature(addOn, 3))
    },
  }
}

/** The settlement document of loads that the seller confirmed together. */
function createSignableSettlement(salesData: SalesData, loads: DeliveredLoad[]): SignableDocument {
  const fileId = loads[0].fileId!
  return {
    title: '粮食结算单',
    todoCode: 10,
    todoFields: { settlementSignWorkFlowId: fileId },
    fileId,
    isSigned: loads[0].state !== 'toSign',
    sign: (user) => {
      for (const load of loads) load.state = 'settling'
      schedule(user, REVIEW_SECONDS, () => payLoads(salesData, loads))
    },
  }
}

const createSignableAdvance = (advance: AdvancePayment): SignableDocument => ({
  title: '预付款协议',
  todoCode: 9,
  todoFields: { advanceNo: advance.advanceNo },
  fileId: advance.fileId,
  isSigned: advance.status > 1,
  sign: (user) => {
    advance.status = 2
    schedule(user, REVIEW_SECONDS, () => (advance.status = 3))
  },
})

const createSignableDelay = (contract: SalesContract, delay: DelayApplication): SignableDocument => ({
  title: '期货变更合同',
  todoCode: 8,
  todoFields: { ossId: delay.fileId, contractOssId: delay.fileId, id: delay.id, contractNumber: delay.number },
  fileId: delay.fileId,
  isSigned: delay.status !== 4,
  sign: (user) => {
    delay.status = 5
    schedule(user, REVIEW_SECONDS, () => {
      contract.deliveryDeadline = delay.until
      contract.completedDelayApplications.unshift(delay)
      contract.openDelayApplication = undefined
    })
  },
})

/** Finds a document by its file id, or by any id or number of its contract, add-on or payment. */
function findDocument(salesData: SalesData, documentId: string): SignableDocument | undefined {
  if (!documentId) return undefined
  const advance = salesData.advances.find(({ id, advanceNo, fileId }) => [id, advanceNo, fileId].includes(documentId))
  if (advance) return createSignableAdvance(advance)
  const loads = salesData.loads.filter(({ fileId }) => fileId === documentId)
  if (loads.length) return createSignableSettlement(salesData, loads)
  for (const contract of salesData.contracts) {
    const delay = [contract.openDelayApplication, ...contract.completedDelayApplications].find(
      (candidate) => candidate && [candidate.id, candidate.fileId].includes(documentId),
    )
    if (delay) return createSignableDelay(contract, delay)
  }
  const contract = findContract(salesData, documentId) ?? salesData.contracts.find(({ fileId }) => fileId === documentId)
  if (contract) return createSignableContract(contract)
  const addOn =
    findAddOn(salesData, documentId) ?? salesData.contracts.flatMap(({ addOns }) => addOns).find(({ fileId }) => fileId === documentId)
  return addOn && createSignableAddOn(salesData, addOn)
}

/** A second pricing against futures (kind 7) can only be signed after the seller chose its futures contract and base price. */
const isReadyToSign = ({ kind, addOns }: SalesContract) => kind !== 7 || addOns.length > 0

/** All documents that the seller has to sign, the most urgent first. Contracts that can't be signed yet come last. */
export function listDocumentsToSign(salesData: SalesData): SignableDocument[] {
  const contracts = salesData.contracts.filter(awaitsSignature)
  const documentIds = [
    ...salesData.loads.filter(({ state }) => state === 'toSign').map(({ fileId }) => fileId!),
    ...contracts.filter(isReadyToSign).map(({ id }) => id),
    ...salesData.contracts.flatMap(({ addOns }) => addOns.filter(({ firstPurchaseFlag }) => !firstPurchaseFlag).map(({ id }) => id)),
    ...salesData.contracts.flatMap(({ openDelayApplication }) => (openDelayApplication ? [openDelayApplication.id] : [])),
    ...salesData.advances.map(({ id }) => id),
    ...contracts.map(({ id }) => id),
  ]
  const documents = [...new Set(documentIds)].map((documentId) => findDocument(salesData, documentId)!)
  return documents.filter(({ isSigned }) => !isSigned)
}

/** Returns the address of the page on which the user signs the document. */
export function startSigning(request: ApiRequest, documentId: string) {
  const salesData = getSalesData(request)
  const document = findDocument(salesData, documentId)
  const contract = findContract(salesData, documentId)
  if (!document) return refuse('没有找到需要签署的合同')
  if (document.isSigned) return refuse((contract && getSigningError(contract)) || '该合同已签署，请勿重复签署')
  if (contract && !isReadyToSign(contract)) return refuse('请先选择合约及基准价')
  // The document may have changed since the signing page was opened, so find it again.
  const signIfCurrent = () => {
    const currentDocument = findDocument(salesData, documentId)
    if (!currentDocument || currentDocument.isSigned) return '该合同已失效，或已在别处签署，请返回刷新'
    currentDocument.sign(request.user)
  }
  return ok(createSigningAddress(request.user, document.title, signIfCurrent, findStoredDocument(document.fileId)))
}

export function getDocumentFile(request: ApiRequest, documentId: string) {
  const document = findDocument(getSalesData(request), documentId)
  return document ? ok({ ossId: document.fileId }) : refuse('没有找到该合同')
}

// ---- settlement ----

/** Deletes unsigned advance payments for these loads, because a settled load needs none. */
function deleteUnsignedAdvances(salesData: SalesData, loads: DeliveredLoad[]): void {
  const unsignedAdvances = salesData.advances.filter(
    ({ status, loadCodes }) => status === 1 && loads.some(({ code }) => loadCodes.includes(code)),
  )
  salesData.advances = salesData.advances.filter((advance) => !unsignedAdvances.includes(advance))
  for (const load of salesData.loads) if (unsignedAdvances.some(({ advanceNo }) => advanceNo === load.advanceNo)) load.advanceNo = undefined
}

export const canSettle = (salesData: SalesData, codes: string[]) =>
  listSettleableLoads(salesData, findLoads(salesData, codes)).length === codes.length && codes.length > 0

/** If the loads can be settled, deletes their unsigned advance payments and returns them. Otherwise returns a refusal. */
function takeLoadsToSettle(salesData: SalesData, codes: string[]): DeliveredLoad[] | ReturnType<typeof refuse> {
  const loads = findAllLoads(salesData, codes)
  if (!loads?.every(awaitsConfirmation)) return refuse('所选粮食已提交结算，请刷新后再试')
  if (!canSettle(salesData, codes)) return refuse('该合同还有Plumyr没有点价，请先点价再结算')
  deleteUnsignedAdvances(salesData, loads)
  return loads
}

/** Confirms the settlement of loads. Returns the file id of the settlement document, which the seller signs next. */
export function confirmSettlement(caller: Caller, codes: string[]) {
  const salesData = getSalesData(caller)
  const loads = takeLoadsToSettle(salesData, codes)
  if (!Array.isArray(loads)) return loads
  const fileId = createSettlementDocument(salesData, loads)
  for (const load of loads) Object.assign(load, { state: 'toSign', fileId, confirmedAt: getTimestamp() })
  return ok(fileId)
}

/**
 * Confirms the settlement of loads without a signature, and pays them at once or after some seconds. Used by the list of delivered loads.
 */
export function confirmAndPay(caller: Caller, codes: string[], seconds = 0) {
  const salesData = getSalesData(caller)
  const loads = takeLoadsToSettle(salesData, codes)
  if (!Array.isArray(loads)) return loads
  const fileId = createSettlementDocument(salesData, loads, getTimestamp().slice(0, 10))
  for (const load of loads) Object.assign(load, { state: 'settling', fileId, confirmedAt: getTimestamp() })
  if (seconds) schedule(caller.user, seconds, () => payLoads(salesData, loads))
  else payLoads(salesData, loads)
  return ok()
}
