// The endpoints for bank cards, passbooks, and banks with their branches.
import type { BankCard, BankCardForm, PassbookForm } from '@/api/user'
import { isSmsCodeValid, timestamp, newId, ok, paged, refuse, requireSignIn } from '../core'
import type { RouteTable, Call } from '../core'
import { accountOf, currentIdentity, wrongCodeRefusal } from '../account'
import { allCardsOf, bankName, banks, branchesOf, cardsOf } from '../bankCards'

function addCard(call: Call<BankCardForm | PassbookForm>, cardFields: Partial<BankCard>) {
  const { cardNo, bankType, reservePhone, verify } = call.body
  // Enterprises need no identity check here, because their application was reviewed.
  if (currentIdentity(call).type === 1 && !accountOf(call.world).person.hasVerify) return refuse('请先完成实名认证')
  if (!isSmsCodeValid(reservePhone, verify)) return wrongCodeRefusal()
  if (cardsOf(call).some((card) => card.cardNo === cardNo)) return refuse('该银行卡已绑定，请勿重复添加')
  allCardsOf(call).push({ id: newId(), cardNo, bankType, reservePhone, masterName: currentIdentity(call).name, ...cardFields })
  return ok()
}

function updateCard(call: Call<Partial<BankCard>>) {
  const { body } = call
  const card = cardsOf(call).find(({ id }) => id === body.id)
  if (!card) return refuse('没有找到该银行卡')
  const { opBankName = card.opBankName, cnapsNo = card.cnapsNo, bankCardFront = card.bankCardFront } = body
  Object.assign(card, { opBankName, cnapsNo, bankCardFront })
  return ok()
}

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
      return addCard(call, { bankName: bankName(bankType), opBankName, cnapsNo, bankCardFront })
    },
    'POST user-center/api/bank/create': (call: Call<PassbookForm>) =>
      addCard(call, { bankDesc: call.body.bankDesc, bankCardFront: String(call.body.bankFile?.[0] ?? '') }),
    'POST user-center/api/bank/updateOpBankNameAndBankCardFront': updateCard,
    'POST user-center/api/bank/updateBankCardFront': updateCard,
    'POST user-center/api/bank/remove': (call) => {
      const card = cardsOf(call).find(({ id }) => id === call.body.id)
      if (!card) return refuse('没有找到该银行卡')
      card.removedAt = timestamp()
      return ok()
    },
  }),
} satisfies RouteTable
