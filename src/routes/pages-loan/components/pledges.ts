// What secures a loan: receipts by their agreement, or one shipping contract.
import type { CollateralReceipt, LoanDetail, ShippingContract } from '@/api/finance'
import { add, sub } from '@/utils/decimal'

export interface Space {
  warehouseName?: string
  hoardingSpaceName?: string
  warehouseList: CollateralReceipt[]
}
export interface Agreement {
  agreementSn: string
  /** Tonnes: all, given back, and still pledged. */
  totalAmount: number
  pledgeAmount: number
  noPledgeAmount: number
  hoardingSpace: Space[]
}

export function agreementsOf({ warehouseReceiptList }: Pick<LoanDetail, 'warehouseReceiptList'>): Agreement[] {
  const groups = new Map<string, Agreement>()
  for (const receipt of warehouseReceiptList ?? []) {
    const { agreementSn = '', hoardingSpaceName, warehouseName, warehouseReceiptStatus, amount = 0 } = receipt
    const group = groups.get(agreementSn) ?? { agreementSn, totalAmount: 0, pledgeAmount: 0, noPledgeAmount: 0, hoardingSpace: [] }
    groups.set(agreementSn, group)
    group.totalAmount = add(group.totalAmount, amount)
    if (warehouseReceiptStatus === 'VOIDED') group.pledgeAmount = add(group.pledgeAmount, amount)
    if (warehouseReceiptStatus === 'PLEDGE') group.noPledgeAmount = add(group.noPledgeAmount, amount)
    let space = group.hoardingSpace.find((one) => one.hoardingSpaceName === hoardingSpaceName)
    if (!space) group.hoardingSpace.push((space = { warehouseName, hoardingSpaceName, warehouseList: [] }))
    space.warehouseList.push(receipt)
  }
  // Whole numbers come first, in rising order; the others as they came.
  const isNumber = ({ agreementSn }: Agreement) => /^(0|[1-9]\d*)$/.test(agreementSn)
  const all = [...groups.values()]
  return [
    ...all.filter(isNumber).sort((one, other) => Number(one.agreementSn) - Number(other.agreementSn)),
    ...all.filter((one) => !isNumber(one)),
  ]
}

const finite = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0)

export interface Shipment {
  title: string
  route: string
  isVoid: boolean
  total: number
  released: number
  left: number
  goods: string
  pledges: { number: string; tonnes: number; value: number }[]
}

export function shipmentOf(contract: ShippingContract): Shipment {
  const pledges = Array.isArray(contract.pledgeList) ? contract.pledgeList : []
  const [first] = pledges
  const status = first?.contractStatus || first?.status || (first?.delFlag && 'INVALID') || contract.contractStatus
  const isVoid = status === 'INVALID'
  const total = finite(first?.pledgeTotalMount)
  const released = isVoid ? total : 0
  const places = [contract.departurePlace || contract.departureAddress, contract.destinationPlace || contract.destinationAddress]
    .filter(Boolean)
    .join('-')
  return {
    title: contract.contractNo || '--',
    route: [places, contract.shipmentMethods].filter(Boolean).join('：') || '--',
    isVoid,
    total,
    released,
    left: sub(total, released),
    goods: contract.commodityName || contract.specification || '--',
    pledges: pledges.map((pledge) => ({
      number: pledge.pledgeConfirmNo || pledge.sn || '--',
      tonnes: finite(pledge.pledgeTotalMount),
      value: finite(pledge.pledgeTotalAmount),
    })),
  }
}

/** Where a shipping contract can be downloaded. */
export function contractFile({ attachmentList, ocrUrl }: ShippingContract): string | undefined {
  const keys = ['url', 'fileUrl', 'fullUrl', 'filePath', 'ossUrl', 'downloadUrl'] as const
  const addresses = (attachmentList ?? []).map((file) => keys.map((key) => file[key]).find(Boolean))
  return addresses.find(Boolean) || ocrUrl || undefined
}
