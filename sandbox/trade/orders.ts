// Summer and autumn orders: offers, submission, signature and deposit.
import type {
  FuturesContractOffer,
  ContractConfirmation,
  OrderDetail,
  OrderForm,
  SigningProgress,
  OfferedOrderDetail,
} from '@/api/summerOrder'
import { add, mul, sub } from '@/utils/decimal'
import { getCurrentIdentity } from '../account'
import { ok, refuse } from '../core'
import type { ApiRequest } from '../core'
import { companies, depots } from '../data/depots'
import type { DepotRecord, Grain } from '../data/depots'
import { getDepositRate, findOrderRule } from '../data/orderRules'
import { listBasisPrices, grainSpecs } from '../data/prices'
import type { ContractKind, SalesData } from './records'
import { getPlaceName } from '../regions'
import { findContract, isOrder, awaitsSignature, refuseUnknownRecord, getSigningError } from './find'
import { getListedPrice, getFuturesPrice } from './market'
import { roundToCents } from './amounts'
import { createContract } from './createRecords'
import { getDepositAccount } from './contractViews'
import { getSalesData } from './salesData'

/**
 * The autumn mode is tested first, so the flag for summer futures matters only for the other
 * modes. The kind then decides which price, which limit on tonnes and which deposit submitOrder
 * applies.
 */
const getContractKind = ({ orderMode, isSummerFuturePrice }: OfferedOrderDetail): ContractKind =>
  orderMode === 2 ? 4 : isSummerFuturePrice ? 9 : 1

/** A seller can have only one open order with each company. */
const canSignWith = ({ contracts }: SalesData, { companyName }: OfferedOrderDetail) =>
  !contracts.some(({ company, status }) => company === companyName && Number(status) < 10)

/**
 * Answers false for an unknown rule instead of refusing. submitOrder runs the same check again,
 * because another order with the company may have been submitted in the meantime.
 */
export function canSignOrder(request: ApiRequest<{ id: string }>) {
  const orderRule = findOrderRule(request.body.id)
  return ok(!!orderRule && canSignWith(getSalesData(request), orderRule))
}

// ---- the depots' capacity and prices ----

const DEPOT_CAPACITY = 5000

/** The third depot of each company is almost full. */
const calculateTonnesOfOtherSellers = ({ id }: DepotRecord) => (id % 10 === 3 ? 4900 : 1200 + (id % 10) * 340)

/**
 * As long as depot ids stay below 10000, these ids all have five digits, so none is the beginning
 * of another. findDepotByOffer depends on that.
 */
const getWarehouseId = ({ id }: DepotRecord) => String(90_000 + id)

const findCompanyDepots = (companyId: unknown) => companies.find(({ id }) => id === String(companyId))?.depots ?? []

/**
 * Rounds the price per kilogram to two decimals before converting it to tonnes, so the result is a
 * multiple of ten: 2.347 yuan per kilogram becomes 235, then 2350 yuan per tonne.
 */
const getFixedPrice = ({ name }: DepotRecord, grain: Grain) =>
  Math.round(getListedPrice(name, grain, grainSpecs[grain].dryMoisture) * 100) * 10

/**
 * Adds this seller's own fixed-price orders to the tonnes of others. An order counts from its
 * submission, also once it is done (10), and drops out when it fails or is cancelled (11 and up).
 * For a depot with id 12, others hold 1200 + 2 * 340 = 1880 tonnes; an order of 100 makes it 1980.
 */
const calculateContractedTonnes = ({ contracts }: SalesData, depot: DepotRecord) =>
  add(
    calculateTonnesOfOtherSellers(depot),
    ...contracts
      .filter((contract) => contract.kind === 1 && contract.acceptedOffer && contract.depot === depot.name && Number(contract.status) < 11)
      .map(({ quantity }) => quantity),
  )

/**
 * An offer brings its own limit, which applies per futures code and not per depot. Without one, a
 * fixed-price order gets what is left of the depot's capacity, 100 tonnes where others hold 4900.
 * For an autumn order the full capacity is the limit each time; earlier orders aren't subtracted.
 */
const calculateAvailableTonnes = (salesData: SalesData, kind: ContractKind, depot: DepotRecord, offer?: FuturesContractOffer) => {
  if (offer) return sub(offer.maxContractTons ?? DEPOT_CAPACITY, offer.alreadyUseContractTons)
  return kind === 1 ? sub(DEPOT_CAPACITY, calculateContractedTonnes(salesData, depot)) : DEPOT_CAPACITY
}

/** Price changes in yuan per tonne by the corn's bulk density in grams per litre. */
const qualitySteps = JSON.stringify([
  { standard: '685', actualMin: '685', actualMax: '850', increment: 0 },
  { standard: '685', actualMin: '670', actualMax: '685', increment: -10 },
  { standard: '685', actualMin: '650', actualMax: '670', increment: -25 },
])

/**
 * The contracted tonnes come from the same calculation that submitOrder checks against, so the
 * room shown here is the room that an order gets.
 */
export function listFixedPriceDepots(request: ApiRequest<{ grainVariety: Grain; platformId: string }>) {
  const { grainVariety: grain, platformId } = request.body
  const depots = findCompanyDepots(platformId).filter(({ grains }) => grains.includes(grain))
  return ok(
    depots.map((depot) => ({
      id: getWarehouseId(depot),
      warehouseName: depot.name,
      warehouseAddress: depot.detailAddress,
      summerSpotPrice: getFixedPrice(depot, grain),
      maxContractQuantity: DEPOT_CAPACITY,
      contractedQuantity: calculateContractedTonnes(getSalesData(request), depot),
      extendInfo: grain === '玉米' ? qualitySteps : '',
    })),
  )
}

/**
 * The grain comes from the order rule, not from the request. With an unknown rule no depot matches
 * and the list is empty.
 */
export function listFuturesDepots({ body }: ApiRequest<{ companyId: string; orderRuleId: string }>) {
  const grain = findOrderRule(body.orderRuleId)?.grainCategoryName as Grain
  return ok(
    findCompanyDepots(body.companyId)
      .filter(({ grains }) => grains.includes(grain))
      .map((depot) => ({ id: getWarehouseId(depot), name: depot.name, detailAddress: depot.detailAddress })),
  )
}

/** A depot's price offers, one for each futures code. An offer's id consists of the depot's warehouse id and the index of the code. */
function listOffersAt({ contracts }: SalesData, depot: DepotRecord, grain: Grain): FuturesContractOffer[] {
  // The seller's orders for this depot and code use up the offer from submission on, while they
  // still wait for the signature.
  const listSignedContracts = (code: string) =>
    contracts.filter(
      (contract) =>
        contract.kind === 9 &&
        contract.acceptedOffer &&
        contract.depot === depot.name &&
        contract.futuresCode === code &&
        Number(contract.status) < 11,
    )
  // The index becomes part of the id, so listBasisPrices must keep its order between listing and
  // submitting: submitOrder builds the list again and looks the id up in it. The provisional price
  // is the futures price plus the basis, for corn with a basis of -50 it is 2280 - 50 = 2230.
  return listBasisPrices(depot, grain).map(({ futuresTarget, basisDiff, effectEndDate }, index) => ({
    id: `${getWarehouseId(depot)}${index}`,
    futuresTarget,
    basisDiff,
    lastTradingDay: `${effectEndDate} 15:00:00`,
    provisionalContractPrice: add(getFuturesPrice(futuresTarget), basisDiff),
    maxContractTons: 3000,
    alreadyUseContractTons: add(index === 2 ? 2900 : 800, ...listSignedContracts(futuresTarget).map(({ quantity }) => quantity)),
  }))
}

/**
 * Accepts a bare warehouse id as well as an offer id, since both begin with the warehouse id:
 * '90012' and '900122' both lead to the depot with id 12.
 */
const findDepotByOffer = (offerId: string) => depots.find((depot) => offerId.startsWith(getWarehouseId(depot)))

export function listBasisOffers(request: ApiRequest<{ warehouseId: string; variety: Grain }>) {
  const depot = findDepotByOffer(String(request.body.warehouseId))
  return ok(depot ? listOffersAt(getSalesData(request), depot, request.body.variety) : [])
}

// ---- signing ----

export function submitOrder(request: ApiRequest<OrderForm>) {
  // All checks come before createContract, so a refused order leaves the seller's records as they
  // were.
  const { body } = request
  const salesData = getSalesData(request)
  const orderRule = findOrderRule(body.ruleId)
  if (!orderRule) return refuseUnknownRecord()
  if (!canSignWith(salesData, orderRule)) return refuse('您与当前公司有签署中或已生效的订单，不能重复签署')
  const kind = getContractKind(orderRule)
  const grain = orderRule.grainCategoryName as Grain
  // A field that is missing, zero or not a number becomes undefined, so the stored offer holds
  // only quantities that were really entered.
  const quantities = {
    dryGrainExpectedDeliveryQty: Number(body.dryGrainExpectedDeliveryQty) || undefined,
    moistGrainExpectedDeliveryQty: Number(body.moistGrainExpectedDeliveryQty) || undefined,
    beanGrainExpectedDeliveryQty: Number(body.beanGrainExpectedDeliveryQty) || undefined,
  }
  const quantity = add(0, ...Object.values(quantities))
  if (!quantity || !body.salesmanId) return refuse('订单信息不完整，请核对后再提交')

  const companyDepots = findCompanyDepots(orderRule.returnCompanyId)
  // The default if the seller chose no depot: the depot in the company's county, or else the company's first depot.
  const countyDepot = companyDepots.find(({ simpleName }) => orderRule.companyName.includes(simpleName)) ?? companyDepots[0]
  // The id is a warehouse id for a fixed price and an offer id for futures. The default is a bare
  // warehouse id, which matches no offer, so a futures order without a chosen offer is refused
  // below.
  const offerId = String(body.summerInStockConfigId ?? body.basisDiffConfigId ?? getWarehouseId(countyDepot))
  const depot = findDepotByOffer(offerId)
  // Price, deadline and used tonnes are worked out anew here; the form supplies only the id.
  const offer = kind === 9 && depot ? listOffersAt(salesData, depot, grain).find(({ id }) => id === offerId) : undefined
  // The search for the depot covers all companies, so it must still be checked that the depot
  // belongs to the company of this rule.
  if (!depot || !companyDepots.includes(depot) || (kind === 9 && !offer)) return refuse('该库点暂无报价，请重新选择')
  if (quantity > calculateAvailableTonnes(salesData, kind, depot, offer)) return refuse('当前签约库点已达签约上限，请联系相关服务人员')
  // For futures this is only the difference to the futures price, and for autumn orders it is 0,
  // as no price is agreed yet.
  const price = kind === 1 ? getFixedPrice(depot, grain) : (offer?.basisDiff ?? 0)
  const provisional = offer?.provisionalContractPrice
  // The deposit is based on the provisional price where there is one, because a futures order's
  // own price is just the basis. With 100 tonnes at 2230 yuan and a rate of 0.1, it would be 22300
  // yuan.
  const { orderId } = createContract(salesData, kind, {
    status: '0',
    grain,
    depot: depot.name,
    company: orderRule.companyName,
    price,
    quantity,
    ...(offer && { futuresCode: offer.futuresTarget, pricingDeadline: offer.lastTradingDay }),
    deliveryDeadline: `${orderRule.grainDeliverEndDate} 23:59:59`,
    depositOwed: kind === 4 ? 0 : roundToCents(mul(quantity, provisional ?? price, getDepositRate(kind === 9))),
    confirmedAt: undefined,
    acceptedOffer: { ...quantities, id: orderRule.id, provisionalContractPrice: provisional, buyIncrease: !!body.buyIncrease },
  })
  return ok(orderId)
}

export function getOrderDetail(request: ApiRequest<{ id: string }>) {
  const contract = findContract(getSalesData(request), request.body.id)
  if (!contract) return refuseUnknownRecord()
  const { enterprise } = getCurrentIdentity(request)
  const { kind, grain, quantity, acceptedOffer } = contract
  // Contracts without an accepted offer have no rule to look up, so their kind supplies the name
  // of the settlement method.
  const { settlementMethodCode } = findOrderRule(acceptedOffer?.id) ?? { settlementMethodCode: kind === 9 ? '期货点价' : '一口价' }
  const quantityField = grain === '玉米' ? { dryGrainExpectedDeliveryQty: quantity } : { beanGrainExpectedDeliveryQty: quantity }
  // The provisional price stays as it was at submission if it was stored; otherwise it follows the
  // current futures price. It stands after the spread offer so that an undefined value there can't
  // replace it.
  return ok({
    orderNo: contract.number,
    companyName: contract.company,
    orderMode: kind === 4 ? 2 : 1,
    settlementMethodCode,
    grainCategoryName: grain,
    ...(acceptedOffer ?? quantityField),
    contractPrice: contract.price,
    contractCode: contract.futuresCode,
    provisionalContractPrice:
      acceptedOffer?.provisionalContractPrice ??
      (contract.futuresCode ? add(getFuturesPrice(contract.futuresCode), contract.price) : undefined),
    deliveryDeadline: contract.deliveryDeadline,
    warehouseName: contract.depot,
    companyDetail: enterprise && { companyDTO: enterprise.company, companyContactsInfoDTO: enterprise.contact },
  } satisfies OrderDetail)
}

/** Stores the seller's address. Returns the file id of the contract, so that the seller can read it. */
export function confirmOrder(request: ApiRequest<ContractConfirmation>) {
  const contract = findContract(getSalesData(request), request.body.id)
  if (!contract) return refuseUnknownRecord()
  if (!awaitsSignature(contract)) return refuse(getSigningError(contract))
  const { supplierAddressProvinceId, supplierAddressCityId, supplierAddressDistrictId, supplierAddressDetail } = request.body
  const region = [supplierAddressProvinceId, supplierAddressCityId, supplierAddressDistrictId].map(getPlaceName).join('')
  // The plus binds tighter than the ||, so the note that the registered address applies is used
  // only if region and detail are both empty.
  contract.address = region + (supplierAddressDetail ?? '') || '以登记地址为准'
  return ok(contract.fileId)
}

/**
 * Changes nothing: it only tells whether signing may begin. The status moves on when the paper
 * itself is signed.
 */
export function startSignature(request: ApiRequest<{ id: string }>) {
  const contract = findContract(getSalesData(request), request.body.id)
  if (!contract) return refuseUnknownRecord()
  return awaitsSignature(contract) ? ok() : refuse(getSigningError(contract))
}

export function cancelOrder(request: ApiRequest<{ id: string }>) {
  const contract = findContract(getSalesData(request), request.body.id)
  // After the signature an order can't be cancelled here. Status 15 also frees its tonnes and lets
  // the seller sign with this company again.
  if (!contract || !awaitsSignature(contract) || !isOrder(contract)) return refuse('当前订单不能取消，请刷新后再试')
  // The company returns a paid deposit.
  Object.assign(contract, { status: '15', depositPaid: 0, depositKept: 0, depositOwed: 0 })
  return ok(null, '订单已取消')
}

export function getSigningProgress(request: ApiRequest) {
  const contract = findContract(getSalesData(request), request.params.orderId)
  if (!contract) return refuseUnknownRecord()
  // Refuses failed, cancelled and closed contracts, while one that is done (10) still gets an
  // answer.
  if (Number(contract.status) > 10) return refuse(getSigningError(contract))
  const { depositOwed, depositPaid, acceptedOffer } = contract
  // Signing sets status '2' and the review later sets '8', so repeated calls see 0, 1 and then 2.
  // The amount needed is the sum of owed and paid, which stays the same when payDeposit moves
  // money from one to the other.
  return ok({
    // Status: 0 to be signed, 1 signed (the signing service hasn't reported it yet), 2 signature confirmed.
    status: awaitsSignature(contract) ? 0 : contract.status === '2' ? 1 : 2,
    buyIncrease: acceptedOffer?.buyIncrease,
    needPayDepositAmount: add(depositOwed, depositPaid),
    paidDepositAmount: depositPaid,
    hasNightTrade: true,
    ...getDepositAccount(contract),
  } satisfies SigningProgress)
}

/**
 * Takes the whole amount owed at once; there are no partial payments. A repeated call adds 0,
 * because nothing is owed any more.
 */
export function payDeposit(request: ApiRequest) {
  const contract = findContract(getSalesData(request), request.params.contractId)
  if (!contract) return refuseUnknownRecord()
  Object.assign(contract, { depositPaid: add(contract.depositPaid, contract.depositOwed), depositOwed: 0 })
  return ok()
}
