// Creates the lines of the detail pages, for each kind of operation on a price protection. Missing and zero amounts stay empty.
import type { SubscribeDetail } from '@/api/kestrova'
import type { CardLine } from '@/components/CardItems.vue'
import { amount } from '@/utils/format'
import { getModeName, varietyName } from './names'

const formatIfNotZero = (value?: number) => (Number(value) ? amount(value) : '')
const isSpot = ({ mode }: SubscribeDetail) => Number(mode) === 2

export const createSubscriptionLines = (detail: SubscribeDetail): CardLine[] => [
  { name: '申购时间', value: detail.subscribeTime },
  { name: '申购编号', value: detail.subscribeNo },
  { name: '状态', value: detail.statusValue },
  { name: '申购模式', value: getModeName(detail.mode) },
  { name: '申购品种', value: varietyName(detail.subscribeVariety) },
  { name: '申购数量(吨)', value: detail.subscribeQuantity },
  isSpot(detail) ? { name: '申购地区', value: detail.subscribeAreaName } : { name: '合约编码', value: detail.contractNumber },
  { name: '到期日', value: detail.dueDate },
  { name: '申购价格(元/吨)', value: formatIfNotZero(detail.subscribePrice) },
  { name: '保证金(元/吨)', value: formatIfNotZero(detail.margin) },
  { name: '保证金总金额(元)', value: formatIfNotZero(detail.totalMargin) },
  { name: '价差收益抵扣(元/吨)', value: formatIfNotZero(detail.deductionMoney) },
  { name: '预存保证金抵扣(元)', value: formatIfNotZero(detail.marginActual) },
  { name: '约定价格(元/吨)', value: formatIfNotZero(detail.agreedPrice), bold: true },
]

export const createLockLines = (detail: SubscribeDetail): CardLine[] => [
  { name: '锁价时间', value: detail.lockTime },
  { name: '锁价编号', value: detail.lockNo },
  { name: '状态', value: detail.statusValue },
  { name: '模式', value: getModeName(detail.mode) },
  { name: '品种', value: varietyName(detail.subscribeVariety) },
  { name: '锁价数量(吨)', value: detail.lockQuantity },
  ...(Number(detail.mode) === 1 ? [{ name: '合约编码', value: detail.contractNumber }] : []),
  { name: '锁价价格(元/吨)', value: formatIfNotZero(detail.lockPrice) },
  { name: '约定价格(元/吨)', value: formatIfNotZero(detail.agreedPrice) },
  { name: '价差(元/吨)', value: detail.spreadsPrice || '' },
  { name: '价差收益(元)', value: formatIfNotZero(detail.spreadsAll), bold: true },
]

/** A renewal has two records: the price lock of the old protection (`isLock`), and the new protection. */
export const createRenewalLines = (detail: SubscribeDetail, isLock: boolean): CardLine[] => [
  { name: '续期时间', value: detail.continueTime },
  { name: '续期编号', value: detail.continuetNo },
  { name: '状态', value: detail.statusValue },
  { name: '模式', value: getModeName(detail.mode) },
  { name: '品种', value: varietyName(detail.subscribeVariety) },
  { name: '续期数量(吨)', value: detail.lockQuantity || detail.continueQuantity },
  isSpot(detail) ? { name: '申购地区', value: detail.subscribeAreaName } : { name: '合约编码', value: detail.contractNumber },
  ...(isLock
    ? [
        { name: '锁价价格(元/吨)', value: formatIfNotZero(detail.lockPrice) },
        { name: '续期前约定价格(元/吨)', value: formatIfNotZero(detail.agreedPrice) },
        { name: '价差(元/吨)', value: Number(detail.isSpreads) ? formatIfNotZero(detail.spreadsPrice) : '0.00' },
        { name: '价差收益(元)', value: formatIfNotZero(detail.spreadsAll), bold: true },
      ]
    : [
        { name: '到期日', value: detail.dueDate },
        { name: '申购价格(元/吨)', value: formatIfNotZero(detail.subscribePrice) },
        { name: '保证金(元/吨)', value: formatIfNotZero(detail.margin) },
        { name: '保证金总额(元)', value: formatIfNotZero(detail.totalMargin) },
        { name: '价差收益抵扣(元/吨)', value: formatIfNotZero(detail.deductionMoney) },
        { name: '预存保证金抵扣(元)', value: formatIfNotZero(detail.marginActual) },
        { name: '续期后约定价格(元/吨)', value: formatIfNotZero(detail.agreedPrice), bold: true },
      ]),
]

export function createSettlementLines(detail: SubscribeDetail): CardLine[] {
  const isSettlement = Number(detail.settlementType) === 2
  const direction = Number(detail.tradeContractType)
  const isSpotExercise = direction === 1 && Number(detail.settlementType) === 1 && isSpot(detail)
  return [
    { name: '结算时间', value: isSettlement ? detail.settlementTime : detail.powerTime },
    { name: '结算编号', value: isSettlement ? detail.settlementNo : detail.powermentNo },
    { name: '状态', value: detail.statusValue },
    { name: '模式', value: getModeName(detail.mode) },
    { name: '品种', value: varietyName(detail.subscribeVariety) },
    { name: '结算数量(吨)', value: isSettlement ? detail.settlementQuantity : detail.powermentQuantity },
    ...(direction === 2 ? [{ name: '期初暂定价格(元/吨)', value: formatIfNotZero(detail.initialTentativePrice) }] : []),
    ...(isSpotExercise ? [{ name: '现货约定价格(元/吨)', value: formatIfNotZero(detail.agreedPrice) }] : []),
    ...(direction === 1 ? [{ name: '当期现货价格(元/吨)', value: formatIfNotZero(detail.basicSettlementPrice) }] : []),
    { name: '累计价差(元/吨)', value: formatIfNotZero(detail.allSpreads) },
    { name: '历史累计价差(元/吨)', value: formatIfNotZero(detail.historySpreadsAll) },
    { name: '当笔价差(元/吨)', value: formatIfNotZero(detail.currentSpreadsAll) },
    { name: '质量扣价(元)', value: formatIfNotZero(detail.qualityDeductionPrice) },
    { name: '结算总金额(元)', value: formatIfNotZero(detail.taxIncludedGoodsPriceTotal), bold: true },
    { name: '结算价格(元/吨)', value: formatIfNotZero(detail.settleAveragePrice), bold: true },
  ]
}
