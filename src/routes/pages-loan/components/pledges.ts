// Groups the grain that secures a loan: stored grain by agreement and storage place, and grain in transit by shipping contract.
import type { CollateralReceipt, LoanDetail, ShippingContract } from '@/api/finance'
import { add, sub } from '@/utils/decimal'

export interface StorageSpace {
  warehouseName?: string
  hoardingSpaceName?: string
  warehouseList: CollateralReceipt[]
}
export interface Agreement {
  agreementSn: string
  /** Total tonnes. */
  totalAmount: number
  /** Released tonnes, contrary to the name. */
  pledgeAmount: number
  /** Tonnes that are still pledged, contrary to the name. */
  noPledgeAmount: number
  hoardingSpace: StorageSpace[]
}

/**
 * Makes one pass over the receipts and adds each to its agreement's totals and storage place. A
 * missing list gives an empty result, and receipts without an agreement code share one group.
 */
export function groupByAgreement({ warehouseReceiptList }: Pick<LoanDetail, 'warehouseReceiptList'>): Agreement[] {
  const groups = new Map<string, Agreement>()
  for (const receipt of warehouseReceiptList ?? []) {
    const { agreementSn = '', hoardingSpaceName, warehouseName, warehouseReceiptStatus, amount = 0 } = receipt
    const group = groups.get(agreementSn) ?? { agreementSn, totalAmount: 0, pledgeAmount: 0, noPledgeAmount: 0, hoardingSpace: [] }
    groups.set(agreementSn, group)
    // Sums go through the decimal helpers, because repeated floating-point addition would show
    // rounding errors in the tonnes.
    group.totalAmount = add(group.totalAmount, amount)
    // Other statuses count only towards the total, so the two parts can add up to less. A `FROZEN`
    // receipt of 10 tonnes raises `totalAmount` by 10 and neither part.
    if (warehouseReceiptStatus === 'VOIDED') group.pledgeAmount = add(group.pledgeAmount, amount)
    if (warehouseReceiptStatus === 'PLEDGE') group.noPledgeAmount = add(group.noPledgeAmount, amount)
    let space = group.hoardingSpace.find((otherSpace) => otherSpace.hoardingSpaceName === hoardingSpaceName)
    // Places are matched by `hoardingSpaceName` alone, so a space keeps the `warehouseName` of its
    // first receipt.
    if (!space) group.hoardingSpace.push((space = { warehouseName, hoardingSpaceName, warehouseList: [] }))
    space.warehouseList.push(receipt)
  }
  // Sort agreements by number. Agreements whose code isn't a number follow in their original order.
  const hasNumericCode = ({ agreementSn }: Agreement) => /^(0|[1-9]\d*)$/.test(agreementSn)
  // A Map iterates in insertion order, which keeps the codes that aren't numbers in their original
  // order. A code with a leading zero, such as '007', is one of them.
  const agreements = [...groups.values()]
  return [
    ...agreements.filter(hasNumericCode).sort((first, second) => Number(first.agreementSn) - Number(second.agreementSn)),
    ...agreements.filter((agreement) => !hasNumericCode(agreement)),
  ]
}

/**
 * Turns numeric strings into numbers and anything unusable into 0, so that NaN can't reach the
 * tonnes: '32.5' gives 32.5, undefined gives 0.
 */
const toFiniteNumber = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0)

export interface Shipment {
  title: string
  route: string
  isCancelled: boolean
  /** Including released tonnes. */
  pledgedTonnes: number
  releasedTonnes: number
  remainingTonnes: number
  grainName: string
  pledges: { number: string; tonnes: number; value: number }[]
}

export function toShipment(contract: ShippingContract): Shipment {
  const pledges = Array.isArray(contract.pledgeList) ? contract.pledgeList : []
  const [first] = pledges
  // The first pledge's own status takes precedence over its `delFlag`, and the contract's status
  // is the last resort.
  const status = first?.contractStatus || first?.status || (first?.delFlag && 'INVALID') || contract.contractStatus
  const isCancelled = status === 'INVALID'
  const pledgedTonnes = toFiniteNumber(first?.pledgeTotalMount)
  // Release is all or nothing: of 32.5 pledged tonnes, a cancelled contract leaves 0 and any other
  // leaves 32.5.
  const releasedTonnes = isCancelled ? pledgedTonnes : 0
  // Empty places are dropped before joining, so a lone departure place has no trailing hyphen.
  const places = [contract.departurePlace || contract.departureAddress, contract.destinationPlace || contract.destinationAddress]
    .filter(Boolean)
    .join('-')
  return {
    title: contract.contractNo || '--',
    route: [places, contract.shipmentMethods].filter(Boolean).join('：') || '--',
    isCancelled,
    pledgedTonnes,
    releasedTonnes,
    remainingTonnes: sub(pledgedTonnes, releasedTonnes),
    grainName: contract.commodityName || contract.specification || '--',
    pledges: pledges.map((pledge) => ({
      number: pledge.pledgeConfirmNo || pledge.sn || '--',
      tonnes: toFiniteNumber(pledge.pledgeTotalMount),
      value: toFiniteNumber(pledge.pledgeTotalAmount),
    })),
  }
}

/** Returns the download URL of a shipping contract. The platform sends it in one of several fields. */
export function getContractUrl({ attachmentList, ocrUrl }: ShippingContract): string | undefined {
  const keys = ['url', 'fileUrl', 'fullUrl', 'filePath', 'ossUrl', 'downloadUrl'] as const
  // Takes each file's first non-empty field in the order of `keys`. A file without one yields
  // undefined, which the next line skips.
  const fileUrls = (attachmentList ?? []).map((file) => keys.map((key) => file[key]).find(Boolean))
  return fileUrls.find(Boolean) || ocrUrl || undefined
}
