// Banks with their branches, and the users' bank cards and passbooks.
import type { BankBranch, BankCard } from '@/api/user'
import { getTimestamp, createId, refuse } from './core'
import type { Caller, User } from './core'
import { getBankAccountNumber, createCaller, getCurrentIdentity, isExistingCustomer, createOncePerIdentity } from './account'
import type { ActingIdentity } from './account'
import { sampleFiles } from './files'
import { listPlaces } from './regions'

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

export const getBankName = (bankNo: string) => banks.find((bank) => bank.bankNo === bankNo)?.bankName ?? ''

/** The bank's branches whose name contains the keyword. There is one in every district of the first province. */
export const listBranches = (bankNo: string, keyword = ''): BankBranch[] =>
  listPlaces(listPlaces()[0].code)
    .flatMap((city) =>
      listPlaces(city.code).map((district) => ({
        opBankName: `${getBankName(bankNo)}${city.name.slice(0, -1)}${district.name.replace(/(..)[市县区]$/, '$1')}支行`,
        cnapsNo: `${bankNo}${district.code.slice(-6)}018`,
      })),
    )
    .filter(({ opBankName }) => opBankName.includes(keyword.trim()))

/** Creates a card with all data that a payment needs, including the branch. */
const createCompleteCard = (identity: ActingIdentity): BankCard => ({
  id: createId(),
  masterName: identity.name,
  reservePhone: identity.phone,
  cardNo: getBankAccountNumber(identity),
  bankType: '103',
  bankName: getBankName('103'),
  ...listBranches('103')[14],
  bankCardFront: sampleFiles.bankCard,
})

const createCardWithoutBranch = ({ name, phone }: ActingIdentity): BankCard => ({
  id: createId(),
  masterName: name,
  reservePhone: phone,
  cardNo: `621799261000123${phone.slice(-4)}`,
  bankType: '403',
  bankName: getBankName('403'),
  opBankName: '',
  cnapsNo: '',
})

/** All bank cards, including removed ones. For existing customers it starts with sample cards. */
export const getAllCards = createOncePerIdentity<(BankCard & { removedAt?: string })[]>((identity, user) => {
  if (!isExistingCustomer(user)) return []
  return identity.type === 1 ? [createCompleteCard(identity), createCardWithoutBranch(identity)] : [createCompleteCard(identity)]
})

export const getCards = (caller: Caller) => getAllCards(caller).filter(({ removedAt }) => !removedAt)

/** The card that receives a payment: the first card that wasn't removed yet when the seller confirmed the payment. */
export const findPayeeCard = (caller: Caller, agreedAt = getTimestamp()): BankCard | undefined =>
  getAllCards(caller).find(({ removedAt }) => !removedAt || removedAt > agreedAt)

/** Adds a card for a seller who has none. In reality, the depot records the seller's card when it weighs the grain. */
export function recordBankCardAtDepot(user: User, idNumber: string): void {
  const caller = createCaller(user, idNumber)
  if (!getCards(caller).length) getAllCards(caller).push(createCompleteCard(getCurrentIdentity(caller)))
}

/** Returns a refusal if the seller has no bank card. Without a card, a payment can't be confirmed. */
export const refuseWithoutBankCard = (caller: Caller) =>
  findPayeeCard(caller) ? undefined : refuse('您还没有绑定银行卡，请先在“我的-银行卡”中添加，再来确认')

/** Returns the card's number with only the last four digits visible. */
export const findMaskedCardNumber = (caller: Caller, id?: string) =>
  getCards(caller)
    .find((card) => card.id === id)
    ?.cardNo.replace(/\d(?=\d{4})/g, '*')

export const hasCardPhoto = (caller: Caller) => getCards(caller).some((card) => card.bankCardFront)
