// The terms in a seller's documents. The general clauses are the same in all documents, see pages/documents.ts.
import { add } from '@/utils/decimal'
import type { ContractKind, SalesData, SalesContract, ContractAddOn, DelayApplication, DeliveredLoad } from './records'
import { getPureWeight, sumTonnes, isEnterpriseNumber } from './find'
import { getContractPricingDeadline } from './deadlines'
import { ADVANCE_SHARE, calculateAdvance, calculateAddOnCost, calculateAmounts } from './amounts'

/**
 * Writes the variable sentences of a seller's documents: contracts, add-ons, settlement sheets,
 * advances and delays. Each exported writer returns a list of finished sentences, which
 * joinSentence builds while dropping parts that are empty or false, so optional terms are passed
 * as conditions. Amounts are taken from the shared calculations in amounts and are only formatted
 * here. The texts are made anew from the current data on each call, so a later call can read
 * differently once loads or prices have changed.
 */
export const contractTitles: Record<ContractKind, string> = {
  1: '夏季一口价订单合同',
  4: '秋季订单合同',
  5: '期货点价合同',
  6: '挂牌再点价合同',
  7: '期货再点价合同',
  9: '夏季期货点价订单合同',
}

/**
 * Typed by product, so a new product doesn't compile until it has a title here.
 */
export const addOnTitles: Record<ContractAddOn['product'], string> = {
  Plumyr: 'Plumyr合同',
  Trovell: 'Trovell合同',
  secondPricing: '再点价续期合同',
}

/** Joins the parts to one sentence and skips empty parts. */
const joinSentence = (...parts: (string | false | undefined)[]) => `${parts.filter(Boolean).join('，')}。`
/**
 * Cuts the time off: '2025-10-31 18:00:00' becomes '2025-10-31'. A missing time gives an empty
 * string, and the label in front of it still appears.
 */
const getDate = (time = '') => time.slice(0, 10)
const formatYuan = (amount: number) => `${amount.toFixed(2)}元`

const formatLoad = (load: DeliveredLoad) =>
  joinSentence(`${load.plate}（${load.code}）`, load.grain, `纯重${getPureWeight(load)}吨`, `送粮日挂牌价${load.listPrice}元/公斤`)

/**
 * The order of the tests matters only for the last line, which is left to kinds 5 and 9. A new
 * kind without a test of its own would be described as futures pricing.
 */
function formatPrice({ idNumber }: SalesData, { kind, price, futuresCode }: SalesContract): string {
  if (kind === 1) return `单价${price}元/吨`
  // Only persons can choose how the price of an autumn order is set.
  if (kind === 4) return isEnterpriseNumber(idNumber) ? '单价为送粮日挂牌价' : '单价按送粮后的结算方式确定'
  if (kind === 6) return '基础价为送粮日挂牌价，可按挂牌价再点价一次'
  if (kind === 7) return '基础价为送粮日挂牌价，可按期货价再点价一次'
  // The sign is put in words and the number printed without it: -30 reads 减30 and 30 reads 加30.
  // Zero counts as an addition.
  return `单价为期货合约${futuresCode}点价${price < 0 ? '减' : '加'}${Math.abs(price)}元/吨`
}

/**
 * Prices here are per tonne, while the subsidy part and the earlier income are whole amounts. The
 * double negation turns 0 or undefined into false, so the clause drops out instead of stating
 * 0.00.
 */
const formatAddOn = ({ basePrice, deliveryPrice, contractCode, deadline, orderScoreDeduction, previousAddOnIncome }: ContractAddOn) =>
  joinSentence(
    `期货合约${contractCode}`,
    `基准价${basePrice}元/吨`,
    `定价成本${deliveryPrice}元/吨`,
    !!orderScoreDeduction && `其中${formatYuan(orderScoreDeduction)}由定价成本补贴支付`,
    `点价截止日：${getDate(deadline)}`,
    !!previousAddOnIncome && `续期前的点价收益${formatYuan(previousAddOnIncome)}一并结算`,
  )

export function writeContractTerms(salesData: SalesData, contract: SalesContract): string[] {
  const { kind, number, grain, quantity, depot, deliveryDeadline, address } = contract
  const isSecondPricing = kind === 6 || kind === 7
  const followsFutures = kind === 5 || kind === 9
  // Loads are matched by contract number, so a contract signed before the first delivery simply
  // has no load sentences.
  const loads = salesData.loads.filter(({ contractNumber }) => contractNumber === number)
  // Only the add-on bought along with the contract belongs in its terms. Others are worded by
  // writeAddOnTerms.
  const initialAddOn = contract.addOns.find(({ firstPurchaseFlag }) => firstPurchaseFlag)
  // Second pricings have no delivery deadline in their terms, and only futures kinds state a
  // pricing deadline.
  return [
    joinSentence(
      `合同编号：${number}`,
      grain,
      `${quantity}吨`,
      formatPrice(salesData, contract),
      `交粮库点：${depot}`,
      !isSecondPricing && `交粮截止日：${getDate(deliveryDeadline)}`,
      followsFutures && `点价截止日：${getDate(getContractPricingDeadline(contract))}`,
      !!contract.acceptedOffer?.provisionalContractPrice && `暂定价${contract.acceptedOffer.provisionalContractPrice}元/吨`,
    ),
    ...(initialAddOn ? [formatAddOn(initialAddOn)] : []),
    ...loads.map(formatLoad),
    ...(address ? [`乙方联络地址：${address}。`] : []),
  ]
}

/**
 * The price per tonne stands in the add-on sentence, the total cost in the first one. Loads follow
 * in the order of the seller's data, not of loadCodes.
 */
export const writeAddOnTerms = (salesData: SalesData, addOn: ContractAddOn): string[] => [
  joinSentence(
    `合同编号：${addOn.contractNumber}`,
    `关联合同：${addOn.associatedContractNumber}`,
    addOn.grainAttribute,
    `${addOn.quantity}吨`,
    `定价成本合计${formatYuan(calculateAddOnCost(addOn))}`,
  ),
  formatAddOn(addOn),
  ...salesData.loads.filter(({ code }) => addOn.loadCodes.includes(code)).map(formatLoad),
]

/**
 * One sentence per load, then the totals, then the loan clause if it applies. The loads passed in
 * decide what the document covers.
 */
export function writeSheetTerms(salesData: SalesData, loads: DeliveredLoad[]): string[] {
  const lines = loads.map((load) => {
    const { finalPrice, grainValue, fee, advance, penalty, reward, subsidy, amountDue } = calculateAmounts(salesData, load)
    // Deductions and extras appear only above 0, but the amount due is stated even when it is 0.
    return joinSentence(
      `${load.plate}（${load.code}）`,
      load.grain,
      `纯重${getPureWeight(load)}吨`,
      `结算单价${finalPrice}元/公斤`,
      `粮款${formatYuan(grainValue)}`,
      fee > 0 && `服务费${formatYuan(fee)}`,
      advance > 0 && `已付预付款${formatYuan(advance)}`,
      penalty > 0 && `违约金${formatYuan(penalty)}`,
      reward > 0 && `农资溢价${formatYuan(reward)}`,
      subsidy > 0 && `定价成本补贴${formatYuan(subsidy)}`,
      `应付${formatYuan(amountDue)}`,
    )
  })
  const sumDue = (selectedLoads: DeliveredLoad[]) => add(0, ...selectedLoads.map((load) => calculateAmounts(salesData, load).amountDue))
  // A part of the total, not an addition to it: with 50000 due on a load that pays the loan and
  // 30000 on another, the sheet says 80000 in all, 50000 of it for the loan. At 0 the clause is
  // left out.
  const amountForLender = sumDue(loads.filter(({ paysLoan }) => paysLoan))
  return [
    ...lines,
    joinSentence(`共${loads.length}车${sumTonnes(loads)}吨`, `应付合计${formatYuan(sumDue(loads))}`),
    ...(amountForLender
      ? [joinSentence(`其中${formatYuan(amountForLender)}先用于归还乙方以粮食质押的借款`, '还清后剩余的付至乙方名下的银行账户')]
      : []),
  ]
}

/**
 * The sum adds the same calculated advances that the load sentences show. map also passes the
 * index, so calculateAdvance must not gain a second parameter without changing this call.
 */
export const writeAdvanceTerms = (loads: DeliveredLoad[]): string[] => [
  ...loads.map((load) =>
    joinSentence(
      `${load.plate}（${load.code}）`,
      load.grain,
      `纯重${getPureWeight(load)}吨`,
      `参考单价${load.listPrice}元/公斤`,
      ...(load.penalty ? [`扣违约金${formatYuan(load.penalty)}`] : []),
      `预付款${formatYuan(calculateAdvance(load))}`,
    ),
  ),
  joinSentence(`预付款比例${ADVANCE_SHARE * 100}%`, `合计${formatYuan(add(0, ...loads.map(calculateAdvance)))}`, '结算时从粮款中扣除'),
]

/**
 * Both dates come from the application, so the old deadline stays readable here after the contract
 * has taken on the new one.
 */
export const writeDelayTerms = ({ number, depot }: SalesContract, { from, until }: DelayApplication): string[] => [
  joinSentence(`合同编号：${number}`, `交粮库点：${depot}`, `交粮截止日由${getDate(from)}变更为${getDate(until)}`),
]
