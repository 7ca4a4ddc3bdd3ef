// The one trade behind all of a seller's pages: contracts, what was delivered under them, how it is priced, settled and
// paid. Every area reads it and moves it on; lists, counters and to-dos follow from it.
//
// The files of this folder stand in layers, each importing only from those before it. eslint.config.js lists them in order, and
// lint watches over it; this one is the first.
import type { PricingDetail } from '@/api/futures'
import type { Appointment, ReturnContractKind } from '@/api/grainControl'
import type { ProtectionDetail } from '@/api/optionQuote'
import type { BookingForm } from '@/api/reservation'
import type { SaleBooking } from '@/api/saleBook'
import type { Grain } from '../data/depots'

/**
 * How a load is settled: 0 not chosen yet, 1 listed price of the day of return, 2 listed price of a later day, 3 futures,
 * 4 summer fixed price, 5 summer futures, 6 futures and 7 listed second pricing.
 */
export type SettlementMethod = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7

/** Some tonnes of a load, and the pricing or the add-on that was bought by the tonne and is for them. */
export interface Share {
  number: string
  tonnes: number
}

/** One car's grain. Weights in tonnes, prices in yuan per kilogram. */
export interface TradeLoad {
  /** The entry registration number. */
  code: string
  plate: string
  driver: string
  depot: string
  grain: Grain
  /** 1 to 7. */
  grade: number
  moisture: number
  /** When the empty car was weighed. */
  arrivedAt: string
  /** It arrived while the sandbox was running, where a minute at the depot takes a second. */
  isLive?: boolean
  gross: number
  tare: number
  deduction: number
  listPrice: number
  /** The order under which it was delivered, and the contract that settles it where that is another one. */
  orderNumber?: string
  contractNumber?: string
  /** What it came under where that isn't an order: a protocol, or a right. */
  protocol?: string
  /** Its money goes to the bank first. */
  paysLoan?: boolean
  method: SettlementMethod
  /** Once it is fixed. */
  price?: number
  /** The listed price of the day that the seller chose, where that of the day of return was better. */
  lockedPrice?: number
  pricedAt?: string
  pricingNumber?: string
  /** The protection or second pricing that covers all of it. */
  addOnNumber?: string
  /** What was bought by the tonne comes to the loads one after the other, so that one load may have a part of several. */
  shares?: Share[]
  advanceNo?: string
  penalty?: number
  /** Yuan on top, for farm inputs that were bought from the group. */
  reward?: number
  /** Waits for a price or a choice; may be confirmed; waits for the signature; is being paid; is paid. */
  state: 'open' | 'ready' | 'toSign' | 'settling' | 'settled'
  /** The settlement sheet that was confirmed for it. */
  fileId?: string
  confirmedAt?: string
  settledAt?: string
}

/** 1 summer fixed price, 4 autumn order, 5 futures, 6 listed and 7 futures second pricing, 9 summer futures. */
export type ContractKind = 1 | 4 | 5 | 6 | 7 | 9

/** An add-on to a contract: income add-on, price protection, or a second pricing. */
export interface TradeAddOn extends ProtectionDetail {
  product: 'Plumyr' | 'Trovell' | 'second'
  /** The loads that it covers, where it isn't bought by the tonne. */
  loadCodes: string[]
  fileId: string
  /** Takes the place of these once it is signed; until then they hold. */
  replaces?: string[]
  /** What the pricings that it replaces have brought, in yuan. */
  carriedIncome?: number
  /** A later one has taken its place. */
  isRenewed?: boolean
}

/** A later day of delivery, which the seller has asked for. */
export interface TradeDelay {
  id: string
  number: string
  applyTime: string
  /** 1 under review, 4 to be signed, 5 signed. */
  status: number
  from: string
  until: string
  fileId: string
}

/** Weights in tonnes, prices in yuan per tonne. */
export interface TradeContract {
  id: string
  orderId: string
  number: string
  kind: ContractKind
  /** 0 and 1 to be signed, 2 to 7 under review, 8 in force, 9 to be confirmed, 10 done, 11 and 12 failed, 15 cancelled, 16 closed. */
  status: string
  grain: Grain
  depot: string
  /** The group's company. */
  company: string
  /** The order whose grain it settles. */
  orderNumber?: string
  /** The futures contract that the price follows. */
  futures?: string
  /** The fixed price, or the difference to the futures price. */
  price: number
  quantity: number
  deliveryDeadline: string
  pricingDeadline?: string
  depositOwed: number
  depositPaid: number
  /** Kept back when the contract ended early. */
  depositKept?: number
  special?: string
  /** Of an order that was signed here: what it was signed under, and its grain as it was typed. */
  rule?: {
    id: string
    dryGrainExpectedDeliveryQty?: number
    moistGrainExpectedDeliveryQty?: number
    beanGrainExpectedDeliveryQty?: number
    provisionalContractPrice?: number
    /** With the add-on. */
    buyIncrease: boolean
  }
  addOns: TradeAddOn[]
  /** The seller settles instead of taking more time for what was bought. */
  renewalWaived?: boolean
  /** The one under way, and those that were agreed. */
  delay?: TradeDelay
  delays: TradeDelay[]
  /** Where the seller wants to be written to. */
  address?: string
  fileId: string
  confirmedAt?: string
}

export interface TradePricing extends PricingDetail {
  /** The loads that have their price by it. */
  loadCodes: string[]
  /** Made by the group's people: the seller has yet to agree. */
  toConfirm?: boolean
}

export interface TradeAdvance {
  id: string
  advanceNo: string
  /** 1 to be signed, 2 signed, 3 paid. */
  status: number
  createdAt: string
  loadCodes: string[]
  contractNumber?: string
  fileId: string
}

export interface Seller {
  name: string
  phone: string
  idNumber: string
}

/** What a seller has registered with one of the group's companies for the season. Weights in tonnes. */
export interface Planting extends Seller {
  /** The season delivery code; empty until the depot has checked the papers. */
  code: string
  companyId: string
  variety: string
  certified: boolean
  /** Of sellers in somebody's care, whose orders aren't known here. */
  limit?: number
  /** Theirs as well: without a contract, before the bookings. */
  returned?: number
  /** The special right to the green channel, in tonnes or in trips. */
  right?: { number: string; trips: boolean; amount: number; used: number }
}

/** What can be delivered under, besides the orders of the trade. */
export interface Protocol {
  id: string
  kind: ReturnContractKind
  number: string
  seller: Seller
  companyId: string
  green: boolean
  /** Tonnes of grain; of farm inputs the tonnes of right that they carry. */
  quantity: number
  used: number
}

export interface Booking extends Appointment {
  id: string
  bookId: string
  status: string
  mobile: string
  mount: number
  grainSaleBookDo: NonNullable<Appointment['grainSaleBookDo']>
  /** What the truck really brought. */
  weighed?: number
}

/** Who brings grain. */
export interface Truck {
  plate: string
  driver: string
  phone: string
}

/** A sale that was booked from home, as the depot keeps it: what its form said, and how it stands. */
export interface BookedSale extends SaleBooking, Partial<Omit<BookingForm, keyof SaleBooking>> {
  /** 1 in progress, 2 completed, 3 closed. */
  completeFlag: 1 | 2 | 3
  /** Of an earlier season. */
  past?: boolean
  truck?: Truck
  /** The orders and the protocol for which it comes; what has no number comes without one. */
  parts: { number?: string; tonnes: number }[]
}

export interface Returns {
  plantings: Planting[]
  protocols: Protocol[]
  bookings: Booking[]
  sales: BookedSale[]
}

export interface Trade {
  seller: string
  idNumber: string
  phone: string
  contracts: TradeContract[]
  loads: TradeLoad[]
  pricings: TradePricing[]
  advances: TradeAdvance[]
  /** Yuan of subsidy on the price of protections and second pricings. */
  subsidy: number
  /** What may still be brought, and the trucks that are booked. */
  returns: Returns
}
