// Letters by which grain in store gets a new owner. The customer signs first; then the other side and the warehouse seal,
// and the grain is handed over.
import type { GrainTransfer } from '@/api/dopra'
import { mul } from '@/utils/decimal'
import { accountOf } from '../account'
import { day, schedule, newId, perWorldFromSignIn } from '../core'
import type { World } from '../core'
import type { Grain } from '../data/depots'
import { createSigningAddress } from '../esign'
import { storeDocument, findStoredDocument } from '../pages/documents'
import { roundToCents } from '../trade/amounts'
import { warehouseOf } from './index'
import { BUYER, NEIGHBOUR } from './seed'
import { claim, freeFor, handOver, isTied, nextNumber, objection, protocolOf, receiptsOf, toTonnes } from './store'
import type { Receipt } from './store'

export interface Letter {
  id: string
  number: string
  /** Whose signature it waits for: who gives the grain away, or who gets it. */
  party: string
  receipt: Receipt
  /** What it is about stays written in it, whatever becomes of the grain. */
  kilograms: number
  from: { name: string; idNumber: string }
  to: { name: string; idNumber: string }
  /** 5 to be signed, 7 others seal, 8 being handed over, 9 done; 10 void. */
  status: number
  signedOn?: string
  fileId: string
  /** The platform has prepared the signature already. */
  signUrl?: string
}

/** Yuan a tonne. */
const prices: Record<Grain, number> = { 玉米: 2265, 黄大豆: 4880, 水稻: 2850 }
const priceOf = (grain: Grain, kilograms: number) => roundToCents(mul(toTonnes(kilograms), prices[grain]))

const title = '货权转移函'

/** The grain that a letter names is still there, whole and free. */
const isThere = ({ receipt, kilograms, from }: Letter) =>
  receipt.owner === from.idNumber && receipt.kilograms === kilograms && !objection(receipt, 'transfer')

/** Why a letter can't be signed, or nothing: its grain may have left, been divided, or serve something else. */
function refusalOf(letter: Letter): string | undefined {
  if (letter.status !== 5) return '转移函已签署，请刷新后查看'
  return isThere(letter) ? undefined : `仓单${letter.receipt.number}已出库或已用于其他业务，不能转移货权`
}
const isToSign = (letter: Letter) => !refusalOf(letter)

const stateOf = (letter: Letter): GrainTransfer => ({
  id: letter.id,
  transferNo: letter.number,
  fileId: letter.fileId,
  signUrl: letter.signUrl,
  status: letter.status === 5 && refusalOf(letter) ? 10 : letter.status,
  signStatus: isToSign(letter) ? 0 : 2,
  transferType: letter.party === letter.to.idNumber ? 1 : 2,
  signDate: letter.signedOn,
  signVariety: letter.receipt.grain,
  quantity: toTonnes(letter.kilograms),
  includeTaxAmount: priceOf(letter.receipt.grain, letter.kilograms),
  secondPartyName: letter.from.name,
  thirdPartyName: letter.receipt.place.companyName,
})

type Party = Letter['from']

function write(receipt: Receipt, signer: Party, from: Party, to: Party, fields: Partial<Letter> = {}): Letter {
  const { grain, kilograms, place, cell, number } = receipt
  const tonnes = toTonnes(kilograms)
  const fileId = storeDocument({
    title,
    signer: signer.name,
    party: signer === to ? '受让方' : '转让方',
    signedOn: fields.signedOn,
    paragraphs: [
      `转让方：${from.name}`,
      `受让方：${to.name}`,
      `仓储方：${place.companyName}`,
      `一、转让方将存放于${place.name}${cell}的${grain}${tonnes}吨（仓单编号${number}）的货权转移给受让方。`,
      `二、单价每吨${prices[grain]}元，含税总金额${priceOf(grain, kilograms)}元。`,
      '三、货权自三方签署完成时转移，粮食仍存放于原库点，仓储费用自转移之日起由受让方承担。',
    ],
  })
  return { id: newId(), number: nextNumber('HZ'), party: signer.idNumber, receipt, kilograms, from, to, status: 5, fileId, ...fields }
}

/** The others seal, and the grain is theirs. */
function seal(world: World, letter: Letter, seconds = 15): void {
  schedule(world, seconds, () => {
    letter.status = 8
    schedule(world, 15, () => {
      letter.status = 9
      handOver([letter.receipt], letter.number, letter.to.idNumber)
    })
  })
}

function sign(world: World, letter: Letter): string | undefined {
  const refusal = refusalOf(letter) ?? claim([letter.receipt], 'transfer', letter.number)
  if (refusal) return refusal
  Object.assign(letter, { status: 7, signedOn: day() })
  seal(world, letter)
  return undefined
}

const prepare = (world: World, letter: Letter) =>
  createSigningAddress(world, title, () => sign(world, letter), findStoredDocument(letter.fileId))

/** Where a letter is signed, or why it can't be. */
export function startSigning(world: World, letter: Letter): { address?: string; refusal?: string } {
  const refusal = refusalOf(letter)
  return refusal ? { refusal } : { address: prepare(world, letter) }
}

function seed(world: World): Letter[] {
  const warehouse = warehouseOf(world)
  const { person, enterprises } = accountOf(world)
  const letters: Letter[] = []
  const parties = [
    { name: person.realName ?? '', idNumber: person.idCardNum ?? '' },
    ...enterprises.map(({ company }) => ({ name: company.companyName ?? '', idNumber: company.socialCreditCode ?? '' })),
  ]
  for (const party of parties) {
    const free = freeFor('transfer', warehouse, party.idNumber)
    if (!free.length) continue
    letters.push(write(free[free.length - 1], party, party, BUYER))
    for (const receipt of receiptsOf(warehouse, party.idNumber).filter((one) => isTied(one, 'transfer'))) {
      const { by: number } = receipt.ties.find(({ kind }) => kind === 'transfer')!
      const letter = write(receipt, party, party, BUYER, { number, status: 7, signedOn: day(-1) })
      letters.push(letter)
      seal(world, letter, 600)
    }
    const sold = receiptsOf(warehouse, BUYER.idNumber).filter(
      ({ protocolCode }) => protocolOf(warehouse, protocolCode)?.owner === party.idNumber,
    )
    for (const receipt of sold) letters.push(write(receipt, party, party, BUYER, { status: 9, signedOn: day(-13) }))
  }
  const [person1] = parties
  for (const receipt of letters.length ? receiptsOf(warehouse, NEIGHBOUR.idNumber) : []) {
    const letter = write(receipt, person1, NEIGHBOUR, person1)
    letter.signUrl = prepare(world, letter)
    letters.push(letter)
  }
  return letters
}

const lettersOf = perWorldFromSignIn((world) => seed(world))

/** Somebody wants to buy grain that has just come in: it is the owner's to sign, or to leave. */
export function offerToBuy(world: World, receipt: Receipt): void {
  const letters = lettersOf(world)
  schedule(world, 20, () => {
    const { person } = accountOf(world)
    const owner = { name: person.realName ?? '', idNumber: person.idCardNum ?? '' }
    const isOffered = letters.some((letter) => letter.receipt === receipt && isToSign(letter))
    if (receipt.owner === owner.idNumber && !objection(receipt, 'transfer') && !isOffered)
      letters.unshift(write(receipt, owner, owner, BUYER))
  })
}

export const letterOf = (world: World, id: unknown, party: string) =>
  lettersOf(world).find((letter) => letter.id === String(id) && letter.party === party)

/** Letters of one party as lists ask for them; an empty list of states means any. */
export function lettersFor(world: World, party: string, states: number[], signStates: number[]): GrainTransfer[] {
  return lettersOf(world)
    .filter((letter) => letter.party === party)
    .map(stateOf)
    .filter(({ status, signStatus }) => states.includes(status) && (!signStates.length || signStates.includes(signStatus)))
}
export const lettersToSign = (world: World, party: string) => lettersFor(world, party, [5, 6], [0, 1])
