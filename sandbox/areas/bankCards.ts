// Bank cards and passbooks, and the banks with their branches.
import type { BankBranch, BankCard, BankCardForm, PassbookForm } from '@/api/user'
import { isSmsCodeValid, timestamp, newId, ok, paged, refuse, requireSignIn } from '../core'
import type { RouteTable, Call } from '../core'
import { bankAccountNumber, accountOf, currentIdentity, isExistingCustomer, perIdentity, wrongCodeRefusal } from '../account'
import type { Caller } from '../account'
import { sampleFiles } from '../files'
import { placesIn } from '../regions'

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

const bankName = (bankNo: string) => banks.find((bank) => bank.bankNo === bankNo)?.bankName ?? ''

/** One branch in every district of the province. */
const branchesOf = (bankNo: string): BankBranch[] =>
  placesIn(placesIn()[0].code).flatMap((city) =>
    placesIn(city.code).map((district) => ({
      opBankName: `${bankName(bankNo)}${city.name.slice(0, -1)}${district.name.replace(/[市县区]$/, '')}支行`,
      cnapsNo: `${bankNo}${district.code.slice(-6)}018`,
    })),
  )

/** An old customer has a complete card, and a person also one that still lacks its branch and photo. Newcomers have to add theirs. */
const allCardsOf = perIdentity<(BankCard & { removedAt?: string })[]>((identity, world) => {
  if (!isExistingCustomer(world.phone)) return []
  const card = { masterName: identity.name, reservePhone: identity.phone }
  const cards = [
    {
      ...card,
      id: newId(),
      cardNo: bankAccountNumber(identity),
      bankType: '103',
      bankName: bankName('103'),
      ...branchesOf('103')[14],
      bankCardFront: sampleFiles.bankCard,
    },
    {
      ...card,
      id: newId(),
      cardNo: `621799261000123${identity.phone.slice(-4)}`,
      bankType: '403',
      bankName: bankName('403'),
      opBankName: '',
      cnapsNo: '',
    },
  ]
  return identity.type === 1 ? cards : cards.slice(0, 1)
})

const cardsOf = (call: Caller) => allCardsOf(call).filter(({ removedAt }) => !removedAt)

/** The card to which money went that was agreed on at a time, or would go now. */
export const payeeCard = (call: Caller, agreedAt = timestamp()): BankCard | undefined =>
  allCardsOf(call).find(({ removedAt }) => !removedAt || removedAt > agreedAt)

/** Nobody is paid who has no card: a person adds one first. Enterprises have theirs from the depot. */
export const needsBankCard = (call: Caller) =>
  currentIdentity(call).type === 1 && !payeeCard(call) ? refuse('您还没有绑定银行卡，请先在“我的-银行卡”中添加，再来确认') : undefined

function add(call: Call<BankCardForm | PassbookForm>, own: Partial<BankCard>) {
  const { cardNo, bankType, reservePhone, verify } = call.body
  // An enterprise was checked when it applied.
  if (currentIdentity(call).type === 1 && !accountOf(call.world).person.hasVerify) return refuse('请先完成实名认证')
  if (!isSmsCodeValid(reservePhone, verify)) return wrongCodeRefusal()
  if (cardsOf(call).some((card) => card.cardNo === cardNo)) return refuse('该银行卡已绑定，请勿重复添加')
  allCardsOf(call).push({ id: newId(), cardNo, bankType, reservePhone, masterName: currentIdentity(call).name, ...own })
  return ok()
}

function update(call: Call<Partial<BankCard>>) {
  const { body } = call
  const card = cardsOf(call).find(({ id }) => id === body.id)
  if (!card) return refuse('没有找到该银行卡')
  const { opBankName = card.opBankName, cnapsNo = card.cnapsNo, bankCardFront = card.bankCardFront } = body
  Object.assign(card, { opBankName, cnapsNo, bankCardFront })
  return ok()
}

/** As it may be shown. */
export const findCardNumber = (call: Caller, id?: string) =>
  cardsOf(call)
    .find((card) => card.id === id)
    ?.cardNo.replace(/\d(?=\d{4})/g, '*')

export const hasCardPhoto = (call: Caller) => cardsOf(call).some((card) => card.bankCardFront)

export default {
  'GET user-center/api/bank/getBankList': ok(banks),
  'POST user-center/api/bank/getOpenBankList': ({ body }) =>
    paged(
      branchesOf(body.bankType).filter((branch) => branch.opBankName.includes(String(body.opBankName ?? '').trim())),
      body,
    ),

  ...requireSignIn({
    'GET user-center/api/bank/list': (call) => ok(cardsOf(call)),
    'GET user-center/api/bank/getDetail/:id': (call) => ok(cardsOf(call).find(({ id }) => id === call.params.id) ?? null),
    'POST bff-farmer/bankcard4Mate/create': (call: Call<BankCardForm>) => {
      const { bankType, opBankName, cnapsNo, bankCardFront } = call.body
      return add(call, { bankName: bankName(bankType), opBankName, cnapsNo, bankCardFront })
    },
    'POST user-center/api/bank/create': (call: Call<PassbookForm>) =>
      add(call, { bankDesc: call.body.bankDesc, bankCardFront: String(call.body.bankFile?.[0] ?? '') }),
    'POST user-center/api/bank/updateOpBankNameAndBankCardFront': update,
    'POST user-center/api/bank/updateBankCardFront': update,
    'POST user-center/api/bank/remove': (call) => {
      const card = cardsOf(call).find(({ id }) => id === call.body.id)
      if (!card) return refuse('没有找到该银行卡')
      card.removedAt = timestamp()
      return ok()
    },
  }),
} satisfies RouteTable
