// All that a seller can have to sign, whatever it is called in a call: one desk for every signing endpoint.
import { later, moment, ok, refuse } from '../core'
import type { Call, World } from '../core'
import { signingAddress } from '../esign'
import { storedDocument } from '../pages/documents'
import type { ContractKind, Trade, TradeContract, TradeCover, TradeLoad } from './records'
import { contractOf, contractOfCover, coverOf, isToSign, pick } from './find'
import { tradeOf } from './trade'

export interface Paper {
  title: string
  /** The code under which the seller's to-do names it. */
  todo: number
  /** What else the to-do says of it. */
  fields: object
  fileId: string
  signed: boolean
  sign: (world: World) => void
}

const titles: Record<ContractKind, [title: string, todo: number]> = {
  1: ['夏季一口价订单合同', 1],
  4: ['秋季订单合同', 4],
  5: ['期货点价合同', 5],
  6: ['挂牌再点价合同', 6],
  7: ['期货再点价合同', 7],
  9: ['夏季期货点价订单合同', 12],
}

/** Seconds that the group's people take for a review. */
const REVIEW = 6

function ofContract(contract: TradeContract): Paper {
  const [title, todo] = titles[contract.kind]
  return {
    title,
    todo,
    fields: { id: contract.id, contractNumber: contract.number },
    fileId: contract.fileId,
    signed: !isToSign(contract),
    sign: (world) => {
      contract.status = '2'
      contract.confirmedAt = moment()
      const first = contract.covers.filter(({ firstPurchaseFlag, status }) => firstPurchaseFlag && Number(status) === 1)
      for (const cover of first) cover.status = 2
      later(world, REVIEW, () => {
        contract.status = '8'
        for (const cover of first) cover.status = 3
      })
    },
  }
}

function ofCover(trade: Trade, cover: TradeCover): Paper {
  const contract = contractOfCover(trade, cover)
  // The second pricing that came with its contract is signed with it.
  if (contract && cover.firstPurchaseFlag && isToSign(contract)) return ofContract(contract)
  const todo = { 1: 2, 4: 2, 5: 3, 6: 6, 7: 7, 9: 13 }[contract?.kind ?? 5]
  const title = { Plumyr: 'Plumyr合同', Trovell: 'Trovell合同', second: '再点价续期合同' }[cover.product]
  return {
    title,
    todo,
    fields: { id: cover.id, contractNumber: cover.contractNumber },
    fileId: cover.fileId,
    signed: Number(cover.status) !== 1,
    sign: (world) => {
      cover.status = 2
      cover.orderFuturesTrovellRecordSubscribeDetailDTOList?.push({ operationTime: moment(), action: 2, currentStatus: 2 })
      later(world, REVIEW, () => {
        cover.status = 3
        cover.orderFuturesTrovellRecordSubscribeDetailDTOList?.push({ operationTime: moment(), action: 3, currentStatus: 3 })
        if (cover.product === 'Trovell') {
          cover.orderFuturesTrovellRecordBargainingDetailDTOList?.push({ operationTime: moment(), action: 4, currentStatus: 3 })
        }
      })
    },
  }
}

/** The sheets that were confirmed together are signed together. */
function ofSheets(loads: TradeLoad[]): Paper {
  return {
    title: '粮食结算单',
    todo: 10,
    fields: { settlementSignWorkFlowId: loads[0].fileId },
    fileId: loads[0].fileId!,
    signed: loads[0].state !== 'toSign',
    sign: (world) => {
      for (const load of loads) load.state = 'settling'
      later(world, REVIEW, () => {
        for (const load of loads) Object.assign(load, { state: 'settled', settledAt: moment() })
      })
    },
  }
}

/** By any of the numbers and ids under which the app asks for it. */
export function paperOf(trade: Trade, key: string): Paper | undefined {
  const advance = trade.advances.find(({ id, advanceNo, fileId }) => [id, advanceNo, fileId].includes(key))
  if (advance) {
    return {
      title: '预付款协议',
      todo: 9,
      fields: { advanceNo: advance.advanceNo },
      fileId: advance.fileId,
      signed: advance.status > 1,
      sign: (world) => {
        advance.status = 2
        later(world, REVIEW, () => (advance.status = 3))
      },
    }
  }
  const sheets = trade.loads.filter(({ fileId, state }) => fileId === key && state !== 'open')
  if (sheets.length) return ofSheets(sheets)
  const delay = trade.contracts.find((contract) => contract.delay && [contract.delay.id, contract.delay.fileId].includes(key))?.delay
  if (delay) {
    return {
      title: '期货变更合同',
      todo: 8,
      fields: { ossId: delay.fileId, id: delay.id, contractNumber: delay.number },
      fileId: delay.fileId,
      signed: delay.status !== 4,
      sign: () => (delay.status = 5),
    }
  }
  const contract = contractOf(trade, key) ?? trade.contracts.find(({ fileId }) => fileId === key)
  if (contract) return ofContract(contract)
  const cover = coverOf(trade, key)
  return cover && ofCover(trade, cover)
}

/** Everything that waits for the seller's signature, the most urgent first. */
export function papersToSign(trade: Trade): Paper[] {
  const keys = [
    ...trade.loads.filter(({ state }) => state === 'toSign').map(({ fileId }) => fileId!),
    ...trade.contracts.filter(isToSign).map(({ id }) => id),
    ...trade.contracts.flatMap(({ covers }) => covers.map(({ id }) => id)),
    ...trade.contracts.flatMap(({ delay }) => (delay ? [delay.id] : [])),
    ...trade.advances.map(({ id }) => id),
  ]
  const papers = keys.map((key) => paperOf(trade, key)!).filter(({ signed }) => !signed)
  return papers.filter((paper, index) => papers.findIndex(({ fileId }) => fileId === paper.fileId) === index)
}

/** The address at which something is signed. */
export function signAt(call: Call, key: string) {
  const paper = paperOf(tradeOf(call), key)
  if (!paper) return refuse('没有找到需要签署的合同')
  if (paper.signed) return refuse('该合同已签署，请勿重复签署')
  const sign = () => paper.signed || paper.sign(call.world)
  return ok(signingAddress(call.world, paper.title, sign, storedDocument(paper.fileId)))
}

/** The file of something that is signed, to be read first. */
export function fileOf(call: Call, key: string) {
  const paper = paperOf(tradeOf(call), key)
  return paper ? ok({ ossId: paper.fileId }) : refuse('没有找到该合同')
}

/** Confirms loads: their sheets become one document that waits for the signature. Gives its file id. */
export function confirmSheets(call: Call, codes: string[], store: (title: string) => string) {
  const loads = pick(tradeOf(call), codes)
  if (!loads.length || loads.some(({ state }) => state !== 'ready')) return refuse('所选粮食已提交结算，请刷新后再试')
  const fileId = store('粮食结算单')
  for (const load of loads) Object.assign(load, { state: 'toSign', fileId, confirmedAt: moment() })
  return ok(fileId)
}
