// All that a seller can have to sign, whatever it is called in a call: one desk for every signing endpoint.
import { schedule, timestamp, ok, refuse } from '../core'
import type { Call, World } from '../core'
import { createSigningAddress } from '../esign'
import { findStoredDocument } from '../pages/documents'
import type { ContractKind, Trade, TradeAdvance, TradeContract, TradeAddOn, TradeDelay, TradeLoad } from './records'
import { findContract, findAddOnContract, findAddOn, isToSign, findLoads, findAllLoads, signingObjection } from './find'
import { contractTitles, coverTitles } from './wording'
import { approveContract, initialAddOns, recordAddOnSignature, createSettlementDocument } from './createRecords'
import { isToConfirm, payLoads, settleableLoads } from './progress'
import { applyRenewal } from './renewals'
import { tradeOf } from './trade'

export interface SignableDocument {
  title: string
  /** The code under which the seller's to-do names it. */
  todo: number
  /** What else the to-do says of it. */
  fields: object
  fileId: string
  signed: boolean
  sign: (world: World) => void
}

const todos: Record<ContractKind, number> = { 1: 1, 4: 4, 5: 5, 6: 6, 7: 7, 9: 12 }
/** Of add-ons that aren't signed with their contract. */
const coverTodos: Record<ContractKind, number> = { 1: 2, 4: 2, 5: 3, 6: 6, 7: 11, 9: 13 }

/** Seconds that the group's people take for a review. */
const REVIEW = 6

function ofContract(contract: TradeContract): SignableDocument {
  const { id, orderId, number: contractNumber, kind } = contract
  return {
    title: contractTitles[kind],
    todo: todos[kind],
    fields: { id, orderId, contractNumber },
    fileId: contract.fileId,
    signed: !isToSign(contract),
    sign: (world) => {
      Object.assign(contract, { status: '2', confirmedAt: timestamp() })
      for (const cover of initialAddOns(contract)) recordAddOnSignature(cover, 2)
      schedule(world, REVIEW, () => approveContract(contract))
    },
  }
}

function ofCover(trade: Trade, cover: TradeAddOn): SignableDocument {
  const contract = findAddOnContract(trade, cover)
  if (contract && cover.firstPurchaseFlag) return ofContract(contract)
  return {
    title: coverTitles[cover.product],
    todo: coverTodos[contract?.kind ?? 5],
    fields: { id: cover.id, contractNumber: cover.contractNumber, firstPurchaseFlag: 0 },
    fileId: cover.fileId,
    signed: Number(cover.status) !== 1,
    sign: (world) => {
      if (contract) applyRenewal(trade, contract, cover)
      recordAddOnSignature(cover, 2)
      schedule(world, REVIEW, () => recordAddOnSignature(cover, 3))
    },
  }
}

/** The sheets that were confirmed together are signed together. */
function ofSheets(trade: Trade, loads: TradeLoad[]): SignableDocument {
  const fileId = loads[0].fileId!
  return {
    title: '粮食结算单',
    todo: 10,
    fields: { settlementSignWorkFlowId: fileId },
    fileId,
    signed: loads[0].state !== 'toSign',
    sign: (world) => {
      for (const load of loads) load.state = 'settling'
      schedule(world, REVIEW, () => payLoads(trade, loads))
    },
  }
}

const ofAdvance = (advance: TradeAdvance): SignableDocument => ({
  title: '预付款协议',
  todo: 9,
  fields: { advanceNo: advance.advanceNo },
  fileId: advance.fileId,
  signed: advance.status > 1,
  sign: (world) => {
    advance.status = 2
    schedule(world, REVIEW, () => (advance.status = 3))
  },
})

const ofDelay = (contract: TradeContract, delay: TradeDelay): SignableDocument => ({
  title: '期货变更合同',
  todo: 8,
  fields: { ossId: delay.fileId, contractOssId: delay.fileId, id: delay.id, contractNumber: delay.number },
  fileId: delay.fileId,
  signed: delay.status !== 4,
  sign: (world) => {
    delay.status = 5
    schedule(world, REVIEW, () => {
      contract.deliveryDeadline = delay.until
      contract.delays.unshift(delay)
      contract.delay = undefined
    })
  },
})

/** By any of the numbers and ids under which the app asks for it. */
function paperOf(trade: Trade, key: string): SignableDocument | undefined {
  if (!key) return undefined
  const advance = trade.advances.find(({ id, advanceNo, fileId }) => [id, advanceNo, fileId].includes(key))
  if (advance) return ofAdvance(advance)
  const sheets = trade.loads.filter(({ fileId }) => fileId === key)
  if (sheets.length) return ofSheets(trade, sheets)
  for (const contract of trade.contracts) {
    const delay = [contract.delay, ...contract.delays].find((one) => one && [one.id, one.fileId].includes(key))
    if (delay) return ofDelay(contract, delay)
  }
  const contract = findContract(trade, key) ?? trade.contracts.find(({ fileId }) => fileId === key)
  if (contract) return ofContract(contract)
  const cover = findAddOn(trade, key) ?? trade.contracts.flatMap(({ addOns }) => addOns).find(({ fileId }) => fileId === key)
  return cover && ofCover(trade, cover)
}

/** A second pricing against futures is signed once its futures contract and base price are chosen. */
const isComplete = ({ kind, addOns }: TradeContract) => kind !== 7 || addOns.length > 0

/** Everything that waits for the seller's signature, the most urgent first, and last what needs a choice before. */
export function documentsToSign(trade: Trade): SignableDocument[] {
  const contracts = trade.contracts.filter(isToSign)
  const keys = [
    ...trade.loads.filter(({ state }) => state === 'toSign').map(({ fileId }) => fileId!),
    ...contracts.filter(isComplete).map(({ id }) => id),
    ...trade.contracts.flatMap(({ addOns }) => addOns.filter(({ firstPurchaseFlag }) => !firstPurchaseFlag).map(({ id }) => id)),
    ...trade.contracts.flatMap(({ delay }) => (delay ? [delay.id] : [])),
    ...trade.advances.map(({ id }) => id),
    ...contracts.map(({ id }) => id),
  ]
  const papers = [...new Set(keys)].map((key) => paperOf(trade, key)!)
  return papers.filter(({ signed }) => !signed)
}

/** The address at which something is signed. */
export function startSigning(call: Call, key: string) {
  const trade = tradeOf(call)
  const paper = paperOf(trade, key)
  const contract = findContract(trade, key)
  if (!paper) return refuse('没有找到需要签署的合同')
  if (paper.signed) return refuse((contract && signingObjection(contract)) || '该合同已签署，请勿重复签署')
  if (contract && !isComplete(contract)) return refuse('请先选择合约及基准价')
  // Time has passed until it is signed, so it is looked up again.
  const sign = () => {
    const now = paperOf(trade, key)
    if (!now || now.signed) return '该合同已失效，或已在别处签署，请返回刷新'
    now.sign(call.world)
  }
  return ok(createSigningAddress(call.world, paper.title, sign, findStoredDocument(paper.fileId)))
}

/** The file of something that is signed, to be read first. */
export function getDocumentFile(call: Call, key: string) {
  const paper = paperOf(tradeOf(call), key)
  return paper ? ok({ ossId: paper.fileId }) : refuse('没有找到该合同')
}

// ---- confirming ----

/** Who settles a load needs no advance on it: an agreement that wasn't signed lapses. */
function dropAdvances(trade: Trade, loads: TradeLoad[]): void {
  const lapsed = trade.advances.filter(({ status, loadCodes }) => status === 1 && loads.some(({ code }) => loadCodes.includes(code)))
  trade.advances = trade.advances.filter((advance) => !lapsed.includes(advance))
  for (const load of trade.loads) if (lapsed.some(({ advanceNo }) => advanceNo === load.advanceNo)) load.advanceNo = undefined
}

export const canSettle = (trade: Trade, codes: string[]) =>
  settleableLoads(trade, findLoads(trade, codes)).length === codes.length && codes.length > 0

/** The loads that the seller agrees to settle, or why they can't be. */
function agreeOn(trade: Trade, codes: string[]): TradeLoad[] | ReturnType<typeof refuse> {
  const loads = findAllLoads(trade, codes)
  if (!loads?.every(isToConfirm)) return refuse('所选粮食已提交结算，请刷新后再试')
  if (!canSettle(trade, codes)) return refuse('该合同还有Plumyr没有点价，请先点价再结算')
  dropAdvances(trade, loads)
  return loads
}

/** Confirms loads: their sheets become one document that waits for the signature. Gives its file id. */
export function confirmSettlement(call: Pick<Call, 'world' | 'session'>, codes: string[]) {
  const trade = tradeOf(call)
  const loads = agreeOn(trade, codes)
  if (!Array.isArray(loads)) return loads
  const fileId = createSettlementDocument(trade, loads)
  for (const load of loads) Object.assign(load, { state: 'toSign', fileId, confirmedAt: timestamp() })
  return ok(fileId)
}

/** The list of delivered loads asks for no signature. They are paid at once, or after some seconds. */
export function confirmAndPay(call: Pick<Call, 'world' | 'session'>, codes: string[], seconds = 0) {
  const trade = tradeOf(call)
  const loads = agreeOn(trade, codes)
  if (!Array.isArray(loads)) return loads
  const fileId = createSettlementDocument(trade, loads, timestamp().slice(0, 10))
  for (const load of loads) Object.assign(load, { state: 'settling', fileId, confirmedAt: timestamp() })
  if (seconds) schedule(call.world, seconds, () => payLoads(trade, loads))
  else payLoads(trade, loads)
  return ok()
}
