// A contract whose price follows futures: signed at a basis price, priced later. Its grain can be protected meanwhile.
// The summer's differs in where its buttons lead, see summerFutures.
import { getPriceListByContractNo } from '@/api/futures'
import { getOrderFuturesTrovellContract } from '@/api/optionQuote'
import { signOrderFuturesContract } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { trovellStatus } from '@/components/contract/contractStatus'
import { number } from '@/utils/format'
import { listIfAny, listToShow } from '@/utils/answers'
import { addOnsOf, advanceButton, canChange, canRevoke, figure, is, lookUp, revokeButton, statusName, those } from './cardFace'
import type { AddOn, CardButton, CardRow, CardTip, Desk, ListedContract, MakeFace } from './cardFace'
import { trovellTip } from './trovellTip'

export interface FuturesKind {
  rows: CardRow[]
  sign: () => unknown
  /** Buttons before the others, and cards before those of the protections. */
  first?: CardButton[]
  prompts: (string | false)[]
  /** Buys a protection. */
  protect: () => unknown
  protections: PageQuery
  pricings: PageQuery
  /** Prices grain that no protection covers. */
  price: () => unknown
  /** Prices what a protection covers, or changes that price. */
  priceCovered: (record: AddOn, change: boolean) => unknown
  /** Asked before anything is priced. */
  mayPrice?: () => Promise<boolean>
}

export const tonnes = (label: string, value?: number): CardRow => ({ label: `${label}（吨）`, value: figure(number, value) })

export const basisRows = (contract: ListedContract): CardRow[] => [
  { label: '品种', value: contract.grainAttribute },
  { label: '期货合约', value: contract.contractCode },
  { label: '基差价格（元/吨）', value: contract.contractPrice },
  tonnes('签订数量', contract.contractedQuantity),
]

export const protectionOf = ({ contractNumber, contractCode, grainAttribute }: ListedContract): PageQuery => ({
  contractNumber,
  contractCode,
  grainAttribute,
})

export function futuresFace(contract: ListedContract, desk: Desk, kind: FuturesKind) {
  const { id, contractNumber, showStatus, showSettlementButton } = contract
  const { mayPrice = async () => true } = kind
  const priceCovered = (record: AddOn, change: boolean) => async () => {
    if (await mayPrice()) await kind.priceCovered(record, change)
  }

  const prompts = those(...kind.prompts).map((text, index): CardTip => ({
    key: `prompt ${index}`,
    title: '重要提示！',
    text,
    buttons: [{ name: '购买Trovell', act: kind.protect }],
  }))
  const records = addOnsOf(contract, trovellStatus).map((record) => {
    const revocable = canRevoke(contract, record)
    return trovellTip(record, record.quantity, {
      open: () => navigateTo('/pages-settlement/settle-3/transport/detail', { id: record.id }),
      buttons: those<CardButton>(
        is(record.status, 1) && {
          name: '签署协议',
          waits: true,
          act: () => desk.askSubsidy({ type: 5, scoreParams: { id: record.id, type: 3 }, row: record }),
        },
        is(record.status, 3) && { name: '去点价', waits: true, act: priceCovered(record, false) },
        revocable && revokeButton(record, '请确认是否撤销点价', desk, mayPrice),
        revocable && canChange(record) && { name: '改价', act: priceCovered(record, true) },
      ),
    })
  })

  const settle = () => contractNumber && navigateTo('/pages-settlement/settle-3/index-settle', { contractNumber })
  const inForce: CardButton[] = [
    ...(kind.first ?? []),
    advanceButton(contract),
    {
      name: 'Trovell',
      act: () =>
        lookUp(
          async () => listToShow(await getOrderFuturesTrovellContract({ contractNumber: contractNumber ?? '', status: '' })),
          (bought) => {
            if (!bought.length) return kind.protect()
            return navigateTo('/pages-settlement/settle-3/transport/index', { ...protectionOf(contract), ...kind.protections })
          },
        ),
    },
    {
      name: '去点价',
      act: () =>
        contractNumber &&
        lookUp(
          async () => listIfAny(await getPriceListByContractNo({ contractNumber, statusList: [1, 2, 5, 6, 7] })),
          async (priced) => {
            if (priced.length) return navigateTo('/pages-settlement/settle-3/offer/list', { contractNumber, ...kind.pricings })
            return (await mayPrice()) && kind.price()
          },
        ),
    },
    ...those<CardButton>(
      is(showSettlementButton, 1) && { name: '结算', waits: true, act: settle },
      is(showSettlementButton, 2) && { name: '结算进度', act: settle },
    ),
  ]

  return {
    status: statusName(contract),
    open: () => navigateTo('/pages-settlement/settle-3/detail', { id }),
    rows: kind.rows,
    tips: [...prompts, ...records],
    buttons: is(showStatus, 1) ? [{ name: '签署协议', waits: true, act: kind.sign }] : is(showStatus, 3) ? inForce : [],
  }
}

function rowsOf(contract: ListedContract): CardRow[] {
  const { showStatus } = contract
  const delivery: CardRow[] = [
    tonnes('已交付数量', contract.deliveredQuantity),
    tonnes('待交付数量', contract.undeliveredQuantity),
    { label: '送粮截止日期', value: contract.deliveryDeadlineStr },
    { label: '点价截止日期', value: contract.pricingDeadline },
  ]
  const settlement = [
    tonnes('结算数量', contract.settlementWeight),
    { label: '结算金额（元）', value: figure(number, contract.settlementAmount) },
    { label: '预付款（元）', value: figure(number, contract.advancePaymentAmount) },
  ]
  return [
    ...basisRows(contract),
    ...(is(showStatus, 1, 2, 3) ? delivery : []),
    ...(is(showStatus, 3) ? [{ label: '已点价数量（吨）', value: contract.pricedQuantity }] : []),
    ...(is(showStatus, 5) ? settlement : []),
    { label: '库点', value: contract.storageLocation },
  ]
}

export const futuresPricing: MakeFace = (contract, desk) => {
  const { contractNumber, notBuyIncreasesQuantity = 0, renewalIncreasesQuantity = 0 } = contract
  const pricingPage = (query: PageQuery) => navigateTo('/pages-settlement/settle-3/offer/apply', query)
  return futuresFace(contract, desk, {
    rows: rowsOf(contract),
    sign: () => signOrderFuturesContract(contract),
    first: is(contract.basisDelayApplyDTO?.status, 4) ? [] : [{ name: '延期交货', act: () => desk.delayDelivery(contract) }],
    prompts: [
      notBuyIncreasesQuantity > 0 && `此合同有${notBuyIncreasesQuantity}吨未进行Trovell保障，有下跌风险`,
      renewalIncreasesQuantity > 0 && `此合同尚有${renewalIncreasesQuantity}吨未进行Trovell保障，有下跌风险`,
    ],
    protect: () => navigateTo('/pages-settlement/settle-3/transport/apply', protectionOf(contract)),
    protections: {},
    pricings: {},
    price: () => pricingPage({ contractNumber }),
    priceCovered: (record, change) => {
      const { associatedContractNumber, contractNumber: deliveryId, pricingNumber, pricing: pricingPrice } = record
      if (!associatedContractNumber || !deliveryId || (change && !pricingNumber)) return
      pricingPage({ contractNumber: associatedContractNumber, deliveryId, ...(change && { pricingNumber, pricingPrice }) })
    },
  })
}
