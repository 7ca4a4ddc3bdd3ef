// The endpoints for bank cards, passbooks, and banks with their branches.
import type { BankCard, BankCardForm, PassbookForm } from '@/api/user'
import { isSmsCodeValid, getTimestamp, createId, ok, okPage, refuse, requireSignIn } from '../core'
import type { RouteTable, ApiRequest } from '../core'
import { getAccount, getCurrentIdentity, refuseWrongCode } from '../account'
import { getAllCards, getBankName, banks, listBranches, getCards } from '../bankCards'

/**
 * Manages the bank cards and passbooks of the signed-in identity. Both creation routes end in
 * `addCard`, which stores nothing until its checks have passed. Updates and removal look a card up
 * through `getCards` and write to the object they find, so that lookup has to return the stored
 * objects and not copies.
 */
function addCard(request: ApiRequest<BankCardForm | PassbookForm>, cardFields: Partial<BankCard>) {
  const { cardNo, bankType, reservePhone, verify } = request.body
  // Enterprises need no identity check here, because their application was reviewed.
  if (getCurrentIdentity(request).type === 1 && !getAccount(request.user).person.hasVerify) return refuse('请先完成实名认证')
  if (!isSmsCodeValid(reservePhone, verify)) return refuseWrongCode()
  if (getCards(request).some((card) => card.cardNo === cardNo)) return refuse('该银行卡已绑定，请勿重复添加')
  getAllCards(request).push({ id: createId(), cardNo, bankType, reservePhone, masterName: getCurrentIdentity(request).name, ...cardFields })
  return ok()
}

function updateCard(request: ApiRequest<Partial<BankCard>>) {
  const { body } = request
  const card = getCards(request).find(({ id }) => id === body.id)
  if (!card) return refuse('没有找到该银行卡')
  // A default applies only to undefined, so a field missing from the request keeps the card's
  // value, while null or an empty string overwrites it. Picking three names also keeps the request
  // from changing `id` or `cardNo`.
  const { opBankName = card.opBankName, cnapsNo = card.cnapsNo, bankCardFront = card.bankCardFront } = body
  Object.assign(card, { opBankName, cnapsNo, bankCardFront })
  return ok()
}

export default {
  'GET user-center/api/bank/getBankList': ok(banks),
  'POST user-center/api/bank/getOpenBankList': ({ body }) => okPage(listBranches(body.bankType, body.opBankName), body),

  ...requireSignIn({
    'GET user-center/api/bank/list': (request) => ok(getCards(request)),
    'GET user-center/api/bank/getDetail/:id': (request) => ok(getCards(request).find(({ id }) => id === request.params.id) ?? null),
    'POST bff-farmer/bankcard4Mate/create': (request: ApiRequest<BankCardForm>) => {
      const { bankType, opBankName, cnapsNo, bankCardFront } = request.body
      // The bank's name is looked up from `bankType`, so a `bankName` in the request has no
      // effect.
      return addCard(request, { bankName: getBankName(bankType), opBankName, cnapsNo, bankCardFront })
    },
    'POST user-center/api/bank/create': (request: ApiRequest<PassbookForm>) =>
      addCard(request, { bankDesc: request.body.bankDesc, bankCardFront: String(request.body.bankFile?.[0] ?? '') }),
    'POST user-center/api/bank/updateOpBankNameAndBankCardFront': updateCard,
    'POST user-center/api/bank/updateBankCardFront': updateCard,
    'POST user-center/api/bank/remove': (request) => {
      const card = getCards(request).find(({ id }) => id === request.body.id)
      if (!card) return refuse('没有找到该银行卡')
      // Marks the card with its removal time instead of taking it out of the list, so the record
      // itself stays stored.
      card.removedAt = getTimestamp()
      return ok()
    },
  }),
} satisfies RouteTable
