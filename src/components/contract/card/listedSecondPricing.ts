// Delivered grain that is priced a second time, against the depot's listed price.
import { navigateTo } from '@/navigation'
import { number } from '@/utils/format'
import { advanceButton, formatIfPresent, isCode, statusName, withoutFalsy } from './contractCard'
import type { CardButton, CardRow, ContractCardBuilder } from './contractCard'

export const listedSecondPricing: ContractCardBuilder = (contract, desk) => {
  const { id, contractNumber, status, showStatus, showSettlementButton } = contract
  const inForce = isCode(showStatus, 3)
  const settle = () => navigateTo('/pages-autumn-order/listed-second/settlement-confirm', { id })
  return {
    status: statusName(contract),
    open: () => navigateTo('/pages-autumn-order/listed-second/index-details', { id }),
    rows: withoutFalsy<CardRow>(
      { label: '品种', value: contract.grainAttribute },
      { label: '平均挂牌价（元/公斤）', value: contract.avgListPrice },
      { label: '签订数量（吨）', value: formatIfPresent(number, contract.contractedQuantity) },
      { label: '定价成本（元/吨）', value: contract.priceCost },
      { label: '定价成本补贴（元）', value: formatIfPresent(number, contract.orderScoreDeduction) },
      isCode(status, 9) && { label: '平均点价价格（元/吨）', value: contract.avgPricingPrice },
      { label: '再点价截止日期', value: contract.pricingDeadline },
      { label: '库点', value: contract.storageLocation },
    ),
    buttons: withoutFalsy<CardButton>(
      isCode(showStatus, 1) && {
        name: '签署协议',
        waits: true,
        act: () => desk.askSubsidy({ type: 6, scoreParams: { id, type: 2 }, row: contract }),
      },
      inForce && isCode(status, 8) && advanceButton(contract, true),
      inForce &&
        isCode(status, 8) &&
        !Number(showSettlementButton) &&
        isCode(contract.showPricingButton, 1) && {
          name: '去点价',
          waits: true,
          act: () => navigateTo('/pages-autumn-order/listed-second/price-apply', { contractNumber }),
        },
      inForce && isCode(showSettlementButton, 1) && { name: '结算', waits: true, act: settle },
      inForce && isCode(showSettlementButton, 2) && { name: '结算进度', act: settle },
    ),
  }
}
