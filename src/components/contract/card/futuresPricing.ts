// A contract whose price follows futures: signed at a basis price, priced later. Its grain can be protected meanwhile.
// The summer's differs in where its buttons lead, see summerFutures.
import { getPriceListByContractNo } from '@/api/futures'
import { getOrderFuturesTrovellContract } from '@/api/optionQuote'
import { signOrderFuturesContract } from '@/flows/contractSign'
import { navigateTo } from '@/navigation'
import type { PageQuery } from '@/navigation'
import { trovellStatus } from '@/components/contract/contractStatus'
import { number } from '@/utils/format'
import { listOrEmpty, listToShow } from '@/utils/replies'
import {
  getAddOns,
  advanceButton,
  canChange,
  canRevoke,
  formatIfPresent,
  isCode,
  fetchThenOpen,
  revokeButton,
  statusName,
  withoutFalsy,
} from './contractCard'
import type { AddOn, CardButton, CardRow, CardTip, CardActions, ListedContract, ContractCardBuilder } from './contractCard'
import { trovellTip } from './trovellTip'

export interface FuturesCardOptions {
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

export const tonnesRow = (label: string, value?: number): CardRow => ({ label: `${label}（吨）`, value: formatIfPresent(number, value) })

export const basisRows = (contract: ListedContract): CardRow[] => [
  { label: '品种', value: contract.grainAttribute },
  { label: '期货合约', value: contract.contractCode },
  { label: '基差价格（元/吨）', value: contract.contractPrice },
  tonnesRow('签订数量', contract.contractedQuantity),
]

export const protectionQuery = ({ contractNumber, contractCode, grainAttribute }: ListedContract): PageQuery => ({
  contractNumber,
  contractCode,
  grainAttribute,
})

export function createFuturesCard(contract: ListedContract, desk: CardActions, kind: FuturesCardOptions) {
  const { id, contractNumber, showStatus, showSettlementButton } = contract
  const { mayPrice = async () => true } = kind
  const priceCovered = (record: AddOn, change: boolean) => async () => {
    if (await mayPrice()) await kind.priceCovered(record, change)
  }

  const prompts = withoutFalsy(...kind.prompts).map((text, index): CardTip => ({
    key: `prompt ${index}`,
    title: '重要提示！',
    text,
    buttons: [{ name: '购买Trovell', act: kind.protect }],
  }))
  const records = getAddOns(contract, trovellStatus).map((record) => {
    const revocable = canRevoke(contract, record)
    return trovellTip(record, record.quantity, {
      open: () => navigateTo('/pages-settlement/settle-3/transport/detail', { id: record.id }),
      buttons: withoutFalsy<CardButton>(
        isCode(record.status, 1) && {
          name: '签署协议',
          waits: true,
          act: () => desk.askSubsidy({ type: 5, scoreParams: { id: record.id, type: 3 }, row: record }),
        },
        isCode(record.status, 3) && { name: '去点价', waits: true, act: priceCovered(record, false) },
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
        fetchThenOpen(
          async () => listToShow(await getOrderFuturesTrovellContract({ contractNumber: contractNumber ?? '', status: '' })),
          (bought) => {
            if (!bought.length) return kind.protect()
            return navigateTo('/pages-settlement/settle-3/transport/index', { ...protectionQuery(contract), ...kind.protections })
          },
        ),
    },
    {
      name: '去点价',
      act: () =>
        contractNumber &&
        fetchThenOpen(
          async () => listOrEmpty(await getPriceListByContractNo({ contractNumber, statusList: [1, 2, 5, 6, 7] })),
          async (priced) => {
            if (priced.length) return navigateTo('/pages-settlement/settle-3/offer/list', { contractNumber, ...kind.pricings })
            return (await mayPrice()) && kind.price()
          },
        ),
    },
    ...withoutFalsy<CardButton>(
      isCode(showSettlementButton, 1) && { name: '结算', waits: true, act: settle },
      isCode(showSettlementButton, 2) && { name: '结算进度', act: settle },
    ),
  ]

  return {
    status: statusName(contract),
    open: () => navigateTo('/pages-settlement/settle-3/detail', { id }),
    rows: kind.rows,
    tips: [...prompts, ...records],
    buttons: isCode(showStatus, 1) ? [{ name: '签署协议', waits: true, act: kind.sign }] : isCode(showStatus, 3) ? inForce : [],
  }
}

function rowsOf(contract: ListedContract): CardRow[] {
  const { showStatus } = contract
  const delivery: CardRow[] = [
    tonnesRow('已交付数量', contract.deliveredQuantity),
    tonnesRow('待交付数量', contract.undeliveredQuantity),
    { label: '送粮截止日期', value: contract.deliveryDeadlineStr },
    { label: '点价截止日期', value: contract.pricingDeadline },
  ]
  const settlement = [
    tonnesRow('结算数量', contract.settlementWeight),
    { label: '结算金额（元）', value: formatIfPresent(number, contract.settlementAmount) },
    { label: '预付款（元）', value: formatIfPresent(number, contract.advancePaymentAmount) },
  ]
  return [
    ...basisRows(contract),
    ...(isCode(showStatus, 1, 2, 3) ? delivery : []),
    ...(isCode(showStatus, 3) ? [{ label: '已点价数量（吨）', value: contract.pricedQuantity }] : []),
    ...(isCode(showStatus, 5) ? settlement : []),
    { label: '库点', value: contract.storageLocation },
  ]
}

export const futuresPricing: ContractCardBuilder = (contract, desk) => {
  const { contractNumber, notBuyIncreasesQuantity = 0, renewalIncreasesQuantity = 0 } = contract
  const pricingPage = (query: PageQuery) => navigateTo('/pages-settlement/settle-3/offer/apply', query)
  return createFuturesCard(contract, desk, {
    rows: rowsOf(contract),
    sign: () => signOrderFuturesContract(contract),
    first: isCode(contract.basisDelayApplyDTO?.status, 4) ? [] : [{ name: '延期交货', act: () => desk.delayDelivery(contract) }],
    prompts: [
      notBuyIncreasesQuantity > 0 && `此合同有${notBuyIncreasesQuantity}吨未进行Trovell保障，有下跌风险`,
      renewalIncreasesQuantity > 0 && `此合同尚有${renewalIncreasesQuantity}吨未进行Trovell保障，有下跌风险`,
    ],
    protect: () => navigateTo('/pages-settlement/settle-3/transport/apply', protectionQuery(contract)),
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
