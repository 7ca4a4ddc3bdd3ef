// Transfer letters (货权转移函), which give stored grain a new owner. The customer signs first, then the other party and the
// warehouse seal the letter, and the grain changes its owner.
import type { GrainTransfer } from '@/api/dopra'
import { mul } from '@/utils/decimal'
import { getAccount } from '../account'
import { getDateFromToday, schedule, createId, createDataAtSignIn } from '../core'
import type { User } from '../core'
import type { Grain } from '../data/depots'
import { createSigningAddress } from '../esign'
import { storeDocument, findStoredDocument } from '../pages/documents'
import { roundToCents } from '../trade/amounts'
import { getWarehouse } from './index'
import { BUYER, NEIGHBOUR } from './seed'
import {
  reserveReceipts,
  listReservableReceipts,
  transferOwnership,
  isReservedFor,
  createDocumentNumber,
  getReservationRefusal,
  findAgreement,
  listCurrentReceipts,
  toTonnes,
} from './store'
import type { Receipt } from './store'

export interface TransferLetter {
  id: string
  number: string
  /** Identity number of the customer who signs: the seller or the buyer. */
  signerIdNumber: string
  receipt: Receipt
  /** Kilograms in the signed transfer letter. The receipt's weight can change later. */
  kilograms: number
  seller: { name: string; idNumber: string }
  buyer: { name: string; idNumber: string }
  /** 5 to be signed, 7 being sealed by the other parties, 8 being transferred, 9 completed, 10 void. */
  status: number
  signedOn?: string
  fileId: string
  /** The signing address, if the warehouse platform has already started the signing. */
  signUrl?: string
}

/** Sale prices in yuan per tonne. */
const prices: Record<Grain, number> = { 玉米: 2265, 黄大豆: 4880, 水稻: 2850 }
const calculateTotal = (grain: Grain, kilograms: number) => roundToCents(mul(toTonnes(kilograms), prices[grain]))

const letterTitle = '货权转移函'

/** Checks that the receipt still has the same owner and weight, and isn't reserved for something else. */
const isUnchanged = ({ receipt, kilograms, seller }: TransferLetter) =>
  receipt.ownerId === seller.idNumber && receipt.kilograms === kilograms && !getReservationRefusal(receipt, 'transfer')

/** Returns why the transfer letter can't be signed, or undefined if it can. */
function getSigningRefusal(letter: TransferLetter): string | undefined {
  if (letter.status !== 5) return '转移函已签署，请刷新后查看'
  return isUnchanged(letter) ? undefined : `仓单${letter.receipt.number}已出库或已用于其他业务，不能转移货权`
}
const canSign = (letter: TransferLetter) => !getSigningRefusal(letter)

const toGrainTransfer = (letter: TransferLetter): GrainTransfer => ({
  id: letter.id,
  transferNo: letter.number,
  fileId: letter.fileId,
  signUrl: letter.signUrl,
  status: letter.status === 5 && getSigningRefusal(letter) ? 10 : letter.status,
  signStatus: canSign(letter) ? 0 : 2,
  transferType: letter.signerIdNumber === letter.buyer.idNumber ? 1 : 2,
  signDate: letter.signedOn,
  signVariety: letter.receipt.grain,
  quantity: toTonnes(letter.kilograms),
  includeTaxAmount: calculateTotal(letter.receipt.grain, letter.kilograms),
  secondPartyName: letter.seller.name,
  thirdPartyName: letter.receipt.site.companyName,
})

type Party = TransferLetter['seller']

function writeLetter(receipt: Receipt, signer: Party, seller: Party, buyer: Party, fields: Partial<TransferLetter> = {}): TransferLetter {
  const { grain, kilograms, site, bin, number } = receipt
  const tonnes = toTonnes(kilograms)
  const fileId = storeDocument({
    title: letterTitle,
    signer: signer.name,
    party: signer === buyer ? '受让方' : '转让方',
    signedOn: fields.signedOn,
    paragraphs: [
      `转让方：${seller.name}`,
      `受让方：${buyer.name}`,
      `仓储方：${site.companyName}`,
      `一、转让方将存放于${site.name}${bin}的${grain}${tonnes}吨（仓单编号${number}）的货权转移给受让方。`,
      `二、单价每吨${prices[grain]}元，含税总金额${calculateTotal(grain, kilograms)}元。`,
      '三、货权自三方签署完成时转移，粮食仍存放于原库点，仓储费用自转移之日起由受让方承担。',
    ],
  })
  return {
    id: createId(),
    number: createDocumentNumber('HZ'),
    signerIdNumber: signer.idNumber,
    receipt,
    kilograms,
    seller,
    buyer,
    status: 5,
    fileId,
    ...fields,
  }
}

/** Simulates the seals of the other parties, and then transfers the grain. */
function scheduleSeals(user: User, letter: TransferLetter, seconds = 15): void {
  schedule(user, seconds, () => {
    letter.status = 8
    schedule(user, 15, () => {
      letter.status = 9
      transferOwnership([letter.receipt], letter.number, letter.buyer.idNumber)
    })
  })
}

function signLetter(user: User, letter: TransferLetter): string | undefined {
  const refusal = getSigningRefusal(letter) ?? reserveReceipts([letter.receipt], 'transfer', letter.number)
  if (refusal) return refusal
  Object.assign(letter, { status: 7, signedOn: getDateFromToday() })
  scheduleSeals(user, letter)
  return undefined
}

const createLetterAddress = (user: User, letter: TransferLetter) =>
  createSigningAddress(user, letterTitle, () => signLetter(user, letter), findStoredDocument(letter.fileId))

export function startSigningLetter(user: User, letter: TransferLetter): { address?: string; refusal?: string } {
  const refusal = getSigningRefusal(letter)
  return refusal ? { refusal } : { address: createLetterAddress(user, letter) }
}

function createSampleLetters(user: User): TransferLetter[] {
  const warehouse = getWarehouse(user)
  const { person, enterprises } = getAccount(user)
  const letters: TransferLetter[] = []
  const customers = [
    { name: person.realName ?? '', idNumber: person.idCardNum ?? '' },
    ...enterprises.map(({ company }) => ({ name: company.companyName ?? '', idNumber: company.socialCreditCode ?? '' })),
  ]
  for (const party of customers) {
    const available = listReservableReceipts('transfer', warehouse, party.idNumber)
    if (!available.length) continue
    letters.push(writeLetter(available[available.length - 1], party, party, BUYER))
    for (const receipt of listCurrentReceipts(warehouse, party.idNumber).filter((candidate) => isReservedFor(candidate, 'transfer'))) {
      const { documentNumber: number } = receipt.reservations.find(({ kind }) => kind === 'transfer')!
      const letter = writeLetter(receipt, party, party, BUYER, { number, status: 7, signedOn: getDateFromToday(-1) })
      letters.push(letter)
      scheduleSeals(user, letter, 600)
    }
    const soldReceipts = listCurrentReceipts(warehouse, BUYER.idNumber).filter(
      ({ protocolCode }) => findAgreement(warehouse, protocolCode)?.ownerId === party.idNumber,
    )
    for (const receipt of soldReceipts)
      letters.push(writeLetter(receipt, party, party, BUYER, { status: 9, signedOn: getDateFromToday(-13) }))
  }
  const [customer] = customers
  for (const receipt of letters.length ? listCurrentReceipts(warehouse, NEIGHBOUR.idNumber) : []) {
    const letter = writeLetter(receipt, customer, NEIGHBOUR, customer)
    letter.signUrl = createLetterAddress(user, letter)
    letters.push(letter)
  }
  return letters
}

const getLetters = createDataAtSignIn((user) => createSampleLetters(user))

/** Simulates an offer for grain that was just stored: the owner gets a transfer letter, and can sign or ignore it. */
export function schedulePurchaseOffer(user: User, receipt: Receipt): void {
  const letters = getLetters(user)
  schedule(user, 20, () => {
    const { person } = getAccount(user)
    const owner = { name: person.realName ?? '', idNumber: person.idCardNum ?? '' }
    const isOffered = letters.some((letter) => letter.receipt === receipt && canSign(letter))
    if (receipt.ownerId === owner.idNumber && !getReservationRefusal(receipt, 'transfer') && !isOffered)
      letters.unshift(writeLetter(receipt, owner, owner, BUYER))
  })
}

export const findLetter = (user: User, id: unknown, signerIdNumber: string) =>
  getLetters(user).find((letter) => letter.id === String(id) && letter.signerIdNumber === signerIdNumber)

/** Lists the customer's transfer letters with these statuses. An empty `signStates` matches every letter. */
export function listLetters(user: User, signerIdNumber: string, states: number[], signStates: number[]): GrainTransfer[] {
  return getLetters(user)
    .filter((letter) => letter.signerIdNumber === signerIdNumber)
    .map(toGrainTransfer)
    .filter(({ status, signStatus }) => states.includes(status) && (!signStates.length || signStates.includes(signStatus)))
}
export const listLettersToSign = (user: User, signerIdNumber: string) => listLetters(user, signerIdNumber, [5, 6], [0, 1])
