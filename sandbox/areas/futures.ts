// Futures contracts and price fixing: a contract that waits for its signature, and second pricings at a quote.
import { fileOfPaper, signPaper } from '../contracts'
import { emptyList, emptyRecord, nothing, ok, signedIn } from '../core'
import { purchase } from './optionQuote'
import type { Area } from '../core'

export default signedIn({
  'POST order-center/api/order/futures/getContracts': emptyList,
  'POST order-center/api/order/futures/getContract/:id': emptyRecord,
  'POST order-center/api/order/futures/getContractsByContractNumber': emptyRecord,
  'POST order-center/api/order/futures/viewContractPdf/:id': ({ world, params }) => ok(fileOfPaper(world, params.id)),
  'POST order-center/api/order/futures/esgin/:id': ({ world, params }) => ok(signPaper(world, params.id)),
  'POST order-center/api/order/futures/getCarDetail/:id': emptyList,
  'POST order-center/api/order/futures/queryVehicle': emptyList,
  'POST order-center/api/order/futures/getCarDetailByPriceNumber': emptyList,
  'POST order-center/api/order/futures/settlementReceipt/:contractId': emptyList,
  'POST order-center/api/order/futures/checkSettlement/:id': nothing,
  'POST order-center/api/order/judgeExistEffectOrderContract': ok(false),

  'POST order-center/api/order/pricing/getPriceListByContractNo': emptyList,
  'POST order-center/api/order/pricing/getPriceListByStatus': emptyList,
  'POST order-center/api/order/pricing/getPriceDetailByContractNo': emptyList,
  'POST order-center/api/order/pricing/getPricingRecordByPricingNumber/:pricingNumber': emptyRecord,
  'POST order-center/api/order/pricing/getPricingRecordListByContractNo/:contractNumber': nothing,
  'POST order-center/api/order/pricing/queryPricingParameter/:contractNumber': emptyRecord,
  'POST order-center/api/order/pricing/applyFuturesPricing': emptyList,
  'POST order-center/api/order/pricing/updateFuturesPricing': nothing,
  'POST order-center/api/order/pricing/cancelFuturesPricing': nothing,
  'POST order-center/api/order/pricing/confirmFuturesPricing': nothing,
  'POST order-center/api/order/pricing/getByContractNoList': emptyList,
  'POST order-center/api/order/pricing/getSettlementListByPricingNumber': emptyList,
  'POST order-center/api/order/pricing/getSettlementListByContractNo': emptyList,
  'POST order-center/api/order/pricing/CheckFuturesPriceSettlement': nothing,

  'POST order-center/api/basisDelayApply/saveOrUpdate': nothing,
  'POST order-center/api/basisDelayApply/esign/:id': nothing,
  'POST order-center/api/basisDelayApply/getBasisDelayApply/:id': emptyList,

  'POST order-center/api/autumnOrder/settlementMethod/submitCheck': emptyRecord,
  'POST order-center/api/autumnOrder/settlementMethod/configSettlement/:id': nothing,
  'POST order-center/api/autumnOrder/settlementMethod/futuresRepricingApply': nothing,
  'POST order-center/api/autumnOrder/settlementMethod/futuresRepricingSettlementMethod': purchase((cover) => cover),
  'POST order-center/api/autumnOrder/settlementMethod/getSecondStickerPriceConfig': emptyList,
  'POST order-center/api/autumnOrder/settlementMethod/stickerPrice': purchase((cover) => cover),
  'POST order-center/api/autumnOrder/settlementMethod/futuresSecondPoint': nothing,
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewal/getVehicle': emptyList,
  'POST order-center/api/autumnOrder/futuresSecondPoint/renewalContract': purchase((cover) => cover),
} satisfies Area)
