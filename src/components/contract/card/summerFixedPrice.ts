// A summer contract at a fixed price, with the income add-on that may be bought on it.
import type { ProtectionRecord } from '@/api/optionQuote'
import { confirmOrder } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import { plumyrStatus } from '@/components/contract/contractStatus'
import { amount, number } from '@/utils/format'
import {
  getAddOns,
  advanceButton,
  canChange,
  canRevoke,
  cancelButton,
  depositButton,
  formatIfPresent,
  isCode,
  revokeButton,
  statusName,
  subsidyRow,
  withoutFalsy,
} from './contractCard'
import type { AddOn, CardButton, CardRow, CardTip, CardActions, ListedContract, ContractCardBuilder } from './contractCard'

const signed = '0 1 2 3 4 5 6 7 8 10'.split(' ')
const delivering = ['8', '10']
const ended = ['15', '16']

/** The figures that mean something in the contract's state. A special business keeps its prices to itself. */
export function fixedPriceRows(contract: ListedContract, secret = false): CardRow[] {
  const price = (value?: number) => (secret ? '--' : formatIfPresent(amount, value))
  const tonnes = (value?: number) => formatIfPresent(number, value)
  const rows: [label: string, value: CardRow['value'], states?: string[]][] = [
    ['品种', contract.grainAttribute],
    ['一口价价格（元/吨）', price(contract.contractPrice)],
    ['签订数量（吨）', tonnes(contract.contractedQuantity)],
    ['已交付数量（吨）', tonnes(contract.deliveredQuantity), delivering],
    ['待交付数量（吨）', tonnes(contract.undeliveredQuantity), delivering],
    ['已缴纳保证金（元）', price(contract.paidDepositAmount), signed],
    ['待追缴保证金（元）', price(contract.pendingPaymentDepositAmount), signed],
    ['扣除保证金（元）', formatIfPresent(amount, contract.amount3), ended],
    ['送粮截止日期', contract.deliveryDeadlineStr, signed],
    ['库点', contract.storageLocation],
  ]
  return rows.filter(([, , states]) => !states || states.includes(String(contract.status))).map(([label, value]) => ({ label, value }))
}

/** An income add-on: what it covers, or what it has brought, and what can be done with it. */
export const plumyrTip = (record: AddOn, title: Pick<CardTip, 'title' | 'picture'>, buttons: CardButton[]): CardTip => ({
  key: record.id,
  ...title,
  rows: isCode(record.status, 6)
    ? [{ label: 'Plumyr收益', value: record.settlementPrice, unit: '元/吨' }, ...subsidyRow(record)]
    : [
        { label: '基准价', value: record.basePrice, unit: '元/吨' },
        { label: '数量', value: record.quantity, unit: '吨' },
        { label: '截止日', value: record.deadlineStr },
      ],
  open: () => navigateTo('/pages-summer-order/plumyr/detail', { id: record.id }),
  buttons,
})

/** What can be done with an income add-on now. `names` for pages that call it otherwise. */
export function plumyrButtons(
  now: Pick<ListedContract, 'systemTime'>,
  record: ProtectionRecord,
  desk: Pick<CardActions, 'revokePricing' | 'askSubsidy'>,
  question: string,
  names = { sign: '签署协议', revoke: '撤销', change: '修改' },
): CardButton[] {
  const { id, status } = record
  const price = (modify?: true) => () => id && navigateTo('/pages-summer-order/plumyr/price/index', { id, modify })
  const revocable = canRevoke(now, record)
  return withoutFalsy(
    isCode(status, 1) && {
      name: names.sign,
      waits: true,
      act: () => desk.askSubsidy({ type: 1, scoreParams: { id, type: 4 }, row: record }),
    },
    isCode(status, 3) && { name: '去点价', waits: true, act: price() },
    revocable && { ...revokeButton(record, question, desk), name: names.revoke },
    revocable && canChange(record) && { name: names.change, act: price(true) },
  )
}

export const buyPlumyr = ({ id }: Pick<ListedContract, 'id'>, renewal: 0 | 1) =>
  navigateTo('/pages-summer-order/plumyr/apply', { id, renewal })

export const summerFixedPrice: ContractCardBuilder = (contract, desk) => {
  const { id, contractNumber, showStatus, showSettlementButton, notBuyIncreasesQuantity = 0 } = contract
  const special = !!contract.specialBusinessTypeRemark
  const addOns = getAddOns(contract, plumyrStatus)
  const settle = () => navigateTo('/pages-summer-order/settle/confirm', { id })
  const settling = isCode(showSettlementButton, 2)

  const face = {
    status: statusName(contract),
    rows: fixedPriceRows(contract, special),
  }
  if (special) return face

  const records = addOns.map((record) =>
    plumyrTip(record, { title: `Plumyr-${record.statusDesc}` }, plumyrButtons(contract, record, desk, '是否撤销该Plumyr点价申请')),
  )
  return {
    ...face,
    open: () => navigateTo('/pages-summer-order/order-sign/sign/detail', { id }),
    tips: withoutFalsy(
      notBuyIncreasesQuantity > 0 &&
        !settling && {
          key: 'buy',
          title: '重要提示！',
          text: `此合同尚有${notBuyIncreasesQuantity}吨未进行Plumyr保障，可购买Plumyr对冲粮价上涨`,
          buttons: [{ name: '购买Plumyr', act: () => buyPlumyr(contract, 0) }],
        },
      ...records,
    ),
    buttons: withoutFalsy<CardButton>(
      isCode(showStatus, 1) && cancelButton(contract, desk),
      isCode(showStatus, 1) && {
        name: '签 署',
        waits: true,
        act: () => confirmOrder(contract),
      },
      isCode(showStatus, 3) && isCode(showSettlementButton, 1) && { name: '结算', waits: true, act: settle },
      isCode(showStatus, 3) && settling && { name: '结算进度', act: settle },
      isCode(showStatus, 3, 5) && advanceButton(contract, true),
      depositButton(contract),
      addOns.length > 0 && {
        name: 'Plumyr详情',
        act: () =>
          navigateTo('/pages-summer-order/plumyr/list', {
            contractNumber,
            id,
            canBuy: (contract.renewalIncreasesQuantity ?? 0) > 0 && !settling,
          }),
      },
    ),
  }
}
