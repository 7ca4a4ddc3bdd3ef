// Banks with their branches, and the users' bank cards and passbooks.
import type { BankBranch, BankCard } from '@/api/user'
import { timestamp, newId, refuse } from './core'
import type { Caller, User } from './core'
import { bankAccountNumber, callerByIdNumber, currentIdentity, isExistingCustomer, perIdentity } from './account'
import type { ActingIdentity } from './account'
import { sampleFiles } from './files'
import { placesIn } from './regions'

export const banks = [
  { bankNo: '102', bankName: '中国工商银行' },
  { bankNo: '103', bankName: '中国农业银行' },
  { bankNo: '104', bankName: '中国银行' },
  { bankNo: '105', bankName: '中国建设银行' },
  { bankNo: '301', bankName: '交通银行' },
  { bankNo: '302', bankName: '中信银行' },
  { bankNo: '303', bankName: '中国光大银行' },
  { bankNo: '305', bankName: '中国民生银行' },
  { bankNo: '308', bankName: '招商银行' },
  { bankNo: '309', bankName: '兴业银行' },
  { bankNo: '313', bankName: '哈尔滨银行' },
  { bankNo: '402', bankName: '黑龙江省农村信用社联合社' },
  { bankNo: '403', bankName: '中国邮政储蓄银行' },
]

export const bankName = (bankNo: string) => banks.find((bank) => bank.bankNo === bankNo)?.bankName ?? ''

/** The bank's branches: one in every district of the first province. */
export const branchesOf = (bankNo: string): BankBranch[] =>
  placesIn(placesIn()[0].code).flatMap((city) =>
    placesIn(city.code).map((district) => ({
      opBankName: `${bankName(bankNo)}${city.name.slice(0, -1)}${district.name.replace(/[市县区]$/, '')}支行`,
      cnapsNo: `${bankNo}${district.code.slice(-6)}018`,
    })),
  )

/** Creates a card with all data that a payment needs, including the branch. */
const createCompleteCard = (identity: ActingIdentity): BankCard => ({
  id: newId(),
  masterName: identity.name,
  reservePhone: identity.phone,
  cardNo: bankAccountNumber(identity),
  bankType: '103',
  bankName: bankName('103'),
  ...branchesOf('103')[14],
  bankCardFront: sampleFiles.bankCard,
})

const createCardWithoutBranch = ({ name, phone }: ActingIdentity): BankCard => ({
  id: newId(),
  masterName: name,
  reservePhone: phone,
  cardNo: `621799261000123${phone.slice(-4)}`,
  bankType: '403',
  bankName: bankName('403'),
  opBankName: '',
  cnapsNo: '',
})

/** All bank cards, including removed ones. For existing customers it starts with sample cards. */
export const allCardsOf = perIdentity<(BankCard & { removedAt?: string })[]>((identity, user) => {
  if (!isExistingCustomer(user.phone)) return []
  return identity.type === 1 ? [createCompleteCard(identity), createCardWithoutBranch(identity)] : [createCompleteCard(identity)]
})

export const cardsOf = (caller: Caller) => allCardsOf(caller).filter(({ removedAt }) => !removedAt)

/** The card that receives a payment: the first card that wasn't removed yet when the seller confirmed the payment. */
export const payeeCard = (caller: Caller, agreedAt = timestamp()): BankCard | undefined =>
  allCardsOf(caller).find(({ removedAt }) => !removedAt || removedAt > agreedAt)

/** Adds a card for a seller who has none. In reality, the depot records the seller's card when it weighs the grain. */
export function recordCardAtDepot(user: User, idNumber: string): void {
  const caller = callerByIdNumber(user, idNumber)
  if (!cardsOf(caller).length) allCardsOf(caller).push(createCompleteCard(currentIdentity(caller)))
}

/** Returns a refusal if the seller has no bank card. Without a card, a payment can't be confirmed. */
export const refuseWithoutBankCard = (caller: Caller) =>
  payeeCard(caller) ? undefined : refuse('您还没有绑定银行卡，请先在“我的-银行卡”中添加，再来确认')

/** Returns the card's number with only the last four digits visible. */
export const findMaskedCardNumber = (caller: Caller, id?: string) =>
  cardsOf(caller)
    .find((card) => card.id === id)
    ?.cardNo.replace(/\d(?=\d{4})/g, '*')

export const hasCardPhoto = (caller: Caller) => cardsOf(caller).some((card) => card.bankCardFront)
