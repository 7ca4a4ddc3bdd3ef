// The kinds of letters with which users confirm operations on price protections, in the order of their tabs.
import { confirmLetterApi } from '@/api/kestrova'
import type { ConfirmationLetter } from '@/api/kestrova'
import type { CardLine } from '@/components/CardItems.vue'
import type { PageQuery, PageRoute } from '@/navigation'
import { amount, date } from '@/utils/format'
import { varietyName } from './names'

export interface LetterKind {
  name: string
  /**
   * The return type is borrowed from the price loader, so the loader of each entry must fit the
   * same reply type and one screen can handle them alike.
   */
  load: (tradeContractNo?: string) => ReturnType<typeof confirmLetterApi.getPrice>
  /** The main figures, shown in a grid. */
  getFigures: (letter: ConfirmationLetter) => [name: string, unit: string, value?: string | number][]
  getLines: (letter: ConfirmationLetter) => CardLine[]
  /** Returns the detail page of the operation that the letter confirms. */
  getDetailPage: (letter: ConfirmationLetter) => [PageRoute, PageQuery]
}

/**
 * Converting first lets 1 and "1" both count as futures. A missing mode becomes NaN, so the letter
 * gets the labels for spot prices.
 */
const isFutures = ({ mode }: ConfirmationLetter) => Number(mode) === 1
const perTonne = '(元/吨)'
/**
 * Zero is falsy, so a price of 0 becomes a dash just like a missing one. Use `amount` directly
 * where a zero should go through the normal formatting.
 */
const formatAmountOrDash = (value?: number) => (value ? amount(value) : '——')
const getSubscriptionPage = ({ subscribeNo }: ConfirmationLetter): [PageRoute, PageQuery] => [
  '/pages-kestrova/apply/detail',
  { subscribeNo },
]

export const letterKinds: LetterKind[] = [
  {
    name: '价格确认函',
    load: confirmLetterApi.getPrice,
    // The mode changes only the label. The value is read from `agreedPrice` either way.
    getFigures: (letter) => [
      ['数量', '(吨)', letter.quantity],
      [isFutures(letter) ? '期货约定价格' : '现货约定价格', perTonne, amount(letter.agreedPrice)],
      ['保证金', perTonne, amount(letter.margin)],
      ['保证金总金额', '(元)', amount(letter.totalMargin)],
    ],
    // Each end of the period is formatted separately, then both are joined, which gives for
    // example 2026.01.05 - 2026.03.31.
    getLines: ({ pricingStartDate, pricingEndDate }) => [
      { name: '定价期限', value: [pricingStartDate, pricingEndDate].map((day) => date(day, 'YYYY.MM.DD')).join(' - ') },
    ],
    getDetailPage: getSubscriptionPage,
  },
  {
    name: '数量确认函',
    load: confirmLetterApi.getQuantity,
    // This letter has no grid. Its single figure appears as a bold line below instead.
    getFigures: () => [],
    getLines: ({ confirmQuantity }) => [{ name: '数量(吨)', value: confirmQuantity, bold: true }],
    getDetailPage: getSubscriptionPage,
  },
  {
    name: '价差确认函',
    load: confirmLetterApi.getDiffPrice,
    getFigures: (letter) => [
      ['数量', '(吨)', letter.quantity],
      [isFutures(letter) ? '期货点价价格' : '当期现货价格', perTonne, amount(letter.lockPrice)],
      [isFutures(letter) ? '期货价差' : '现货价差', perTonne, amount(letter.priceDifference)],
    ],
    getLines: (letter) => [
      { name: '含税价差总额（元）', value: letter.taxIncludedPriceDifferenceTotal, type: 'amount' },
      { name: '不含税价差总额（元）', value: letter.taxExcludedPriceDifferenceTotal, type: 'amount' },
      { name: '税额（元）', value: letter.taxAmount, type: 'amount' },
      { name: '合约编码', value: letter.contractNumber },
    ],
    // The letter carries the number of its operation in `subscribeNo` whatever the kind, but the
    // page for price locks is opened with `lockNo`. The renaming here matters: passing
    // `subscribeNo` on would give the page a different parameter.
    getDetailPage: ({ subscribeNo: lockNo }) => ['/pages-kestrova/lock/detail', { lockNo }],
  },
  {
    name: '结算确认函',
    load: confirmLetterApi.getSettle,
    // The prices here go through the dash formatter, unlike those of the other kinds, so a
    // settlement without, say, a quality deduction shows a dash in that cell.
    getFigures: (letter) => [
      ['数量', '(吨)', letter.quantity],
      [isFutures(letter) ? '期货价差' : '现货价差', perTonne, formatAmountOrDash(letter.priceDifference)],
      ['现货约定价', perTonne, formatAmountOrDash(letter.spotAgreedPrice)],
      ['质量扣价', perTonne, formatAmountOrDash(letter.qualityDeductionPrice)],
      ['初始定价', perTonne, formatAmountOrDash(letter.initialTentativePrice)],
      ['当期现货价格', perTonne, formatAmountOrDash(letter.spotPrice)],
    ],
    // The variety arrives as a code. `varietyName` returns an empty string for codes it doesn't
    // know, so the line then has a name but no text.
    getLines: (letter) => [
      { name: '含税货款总额（元）', value: letter.taxIncludedGoodsPriceTotal, type: 'amount' },
      { name: '不含税货款总额（元）', value: letter.taxExcludedGoodsPriceTotal, type: 'amount' },
      { name: '税额（元）', value: letter.taxAmount, type: 'amount' },
      { name: '粮食品种', value: varietyName(letter.variety) },
    ],
    // As with price locks, the number in `subscribeNo` is handed over under the name that this
    // page's query uses.
    getDetailPage: ({ subscribeNo: settlementNo }) => ['/pages-kestrova/settle/detail', { settlementNo }],
  },
]
