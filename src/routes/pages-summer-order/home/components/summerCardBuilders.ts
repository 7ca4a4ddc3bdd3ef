// The contract cards of the summer start page. The card of a fixed-price contract also offers the add-ons that can be bought today.
import { confirmOrder } from '@/flows/contractSign'
import { getAddOns, createCancelButton, createDepositButton, isOneOf, withoutFalsy } from '@/components/contract/card/contractCard'
import type { CardButton, AddOnCard, ContractCardBuilder } from '@/components/contract/card/contractCard'
import { contractCardBuilders } from '@/components/contract/card/contractCardBuilders'
import {
  openPlumyrPurchase,
  createFixedPriceRows,
  createPlumyrButtons,
  createPlumyrAddOnCard,
} from '@/components/contract/card/summerFixedPrice'
import { toPhoneTime } from '@/components/contract/card/fetchContracts'
import { navigateTo } from '@/navigation'
import { plumyrStatus, getSummerStatusName } from '@/components/contract/contractStatus'
import { picUrl } from '@/utils/environment'

const icon = `${picUrl}/static/summer-order/plumyr-icon.png`

/**
 * Missing quantities count as 0, so the comparisons below fail and no purchase card is added for
 * them.
 */
const fixedPrice: ContractCardBuilder = (contract, cardActions) => {
  const { id, contractNumber, systemTime, lastTradeTime, notBuyIncreasesQuantity = 0, renewalIncreasesQuantity = 0 } = contract
  const status = getSummerStatusName(contract.status)
  // These records feed both the add-on cards and the details button, so a contract without add-ons
  // gets neither.
  const addOns = getAddOns(contract, plumyrStatus)
  // The last argument is passed on to the purchase: 0 buys a new add-on, 1 renews one.
  const createPurchaseCard = (key: string, text: string, name: string, renewal: 0 | 1): AddOnCard => ({
    key,
    title: '重要提示！',
    iconUrl: icon,
    text,
    buttons: [{ name, onClick: () => openPlumyrPurchase(contract, renewal) }],
  })
  // Entries whose condition is false are dropped from the cards and buttons. With 50 tonnes to buy
  // and none to renew, the purchase card comes first and the existing add-ons follow directly.
  return {
    status,
    open: () => navigateTo('/pages-summer-order/order-sign/sign/detail', { id }),
    rows: createFixedPriceRows(contract),
    addOnCards: withoutFalsy(
      notBuyIncreasesQuantity > 0 && {
        ...createPurchaseCard('buy', `此合同尚有${notBuyIncreasesQuantity}吨未进行Plumyr保障，购买权限仅限今日！`, '购买Plumyr', 0),
        endsToday: true,
      },
      renewalIncreasesQuantity > 0 &&
        createPurchaseCard('renew', `此合同有${renewalIncreasesQuantity}吨Plumyr保障可以续买`, '续买Plumyr', 1),
      ...addOns.map((record) =>
        createPlumyrAddOnCard(
          record,
          { title: `Plumyr ${record.statusDesc}`, iconUrl: icon },
          createPlumyrButtons(contract, record, cardActions, '请确认是否撤销点价'),
        ),
      ),
    ),
    offer: isOneOf(contract.buyIncreasesFlag, 1)
      ? {
          tradingEnd: systemTime && lastTradeTime ? toPhoneTime(lastTradeTime, systemTime) : undefined,
          // Starts the same new purchase as the card above, but depends on the flag of the
          // contract and not on the remaining quantity.
          open: () => openPlumyrPurchase(contract, 0),
        }
      : undefined,
    buttons: withoutFalsy<CardButton>(
      status === '待签署' && createCancelButton(contract, cardActions),
      status === '待签署' && { name: '签 署', isSellersTurn: true, onClick: () => confirmOrder(contract) },
      createDepositButton(contract),
      addOns.length > 0 && {
        name: 'Plumyr详情',
        onClick: () => navigateTo('/pages-summer-order/plumyr/list', { contractNumber, id }),
      },
    ),
  }
}

const futuresPrice: ContractCardBuilder = (contract, cardActions) => {
  // The shared builder has to be taken from the imported table. In the table exported below, key 9
  // is this function, which would call itself without end.
  const card = contractCardBuilders[9]!(contract, cardActions)
  if (!isOneOf(contract.showStatus, 1)) return card
  // Puts the cancel button before the shared ones in a copy of the card. The shared card may have
  // no buttons, hence the empty list.
  return { ...card, buttons: [createCancelButton(contract, cardActions), ...(card.buttons ?? [])] }
}

/**
 * The spread has to come first, so that the builders for 1 and 9 replace the shared ones while
 * other types keep theirs.
 */
export const summerCardBuilders = { ...contractCardBuilders, 1: fixedPrice, 9: futuresPrice }
