// The types of a seller's sales data: contracts, delivered loads, pricings, settlements and payments. The request handlers in
// sandbox/areas read and change these records; all lists, counters and to-dos are calculated from them.
import type { PricingOrderDetail } from '@/api/futures'
import type { Appointment, DeliveryContractKind } from '@/api/grainControl'
import type { ProtectionDetail } from '@/api/optionQuote'
import type { BookingForm } from '@/api/reservation'
import type { SaleBooking } from '@/api/saleBook'
import type { Grain } from '../data/depots'

/**
 * How a load is settled: 0 not chosen yet, 1 listed price of the delivery day, 2 listed price of a later day, 3 futures,
 * 4 summer fixed price, 5 summer futures, 6 second pricing against futures, 7 second pricing at the listed price.
 */
export type SettlementMethod = 0 | 1 | 2 | 3 | 4 | 5 | 6 | 7

/** The tonnes of a load to which one pricing or price add-on applies. */
export interface PricedPart {
  /** Number of the pricing or the add-on. */
  number: string
  tonnes: number
}

/** The grain that one truck delivered. Weights in tonnes, prices in yuan per kilogram. */
export interface DeliveredLoad {
  /** The number under which the depot registered the truck when it arrived. */
  code: string
  plate: string
  driver: string
  depot: string
  grain: Grain
  /** Quality grade, from 1 (best) to 7. */
  grade: number
  moisture: number
  /** When the unloaded truck was weighed, which ends the delivery. */
  deliveredAt: string
  /** Set if the load was delivered while the sandbox was running: its steps at the depot are seconds apart instead of minutes. */
  hasFastSteps?: boolean
  gross: number
  tare: number
  deduction: number
  listPrice: number
  /** The order under which the load was delivered. */
  orderNumber?: string
  /** The contract that settles the load, if that isn't the order. */
  contractNumber?: string
  /** If there was no order: number of the agreement or the green-channel quota (绿色通道) under which the load was delivered. */
  agreementNumber?: string
  /** The payment for this load first repays the seller's loan. */
  paysLoan?: boolean
  method: SettlementMethod
  /** The price that the seller is paid. Missing until it is fixed. */
  price?: number
  /** The listed price of the day that the seller chose. `price` is higher if the delivery day's price was better. */
  lockedPrice?: number
  pricedAt?: string
  pricingNumber?: string
  /** Number of the price protection or second pricing that covers the whole load. */
  addOnNumber?: string
  /** The pricings and price add-ons that apply to a part of the load. Empty if `addOnNumber` covers the whole load. */
  pricedParts?: PricedPart[]
  advanceNo?: string
  penalty?: number
  /** Yuan paid on top because the seller bought farm inputs from the group. */
  reward?: number
  /** open: no price or settlement method yet; ready: to be confirmed; toSign: to be signed; settling: being paid; settled: paid. */
  state: 'open' | 'ready' | 'toSign' | 'settling' | 'settled'
  /** The confirmed settlement sheet. */
  fileId?: string
  confirmedAt?: string
  settledAt?: string
  /** Yuan of the payment that repaid the seller's loans. The rest went to the bank card. */
  loanRepayment?: number
}

/**
 * 1 fixed-price summer order, 4 autumn order, 5 futures contract, 6 second pricing at the listed price, 7 second pricing against futures,
 * 9 summer order against futures.
 */
export type ContractKind = 1 | 4 | 5 | 6 | 7 | 9

/** An add-on to a contract: Plumyr (pays when prices rise), Trovell (price protection) or a second pricing. */
export interface ContractAddOn extends ProtectionDetail {
  product: 'Plumyr' | 'Trovell' | 'secondPricing'
  /** Codes of the loads that the add-on covers. Empty if it covers a number of tonnes instead. */
  loadCodes: string[]
  fileId: string
  /** Numbers of the add-ons that this renewal replaces. They stay valid until it is signed. */
  replaces?: string[]
  /** Only for a renewal: the income from the add-ons that it replaced, in yuan. */
  previousAddOnIncome?: number
  /** A signed renewal has replaced this add-on. */
  isRenewed?: boolean
}

/** The seller's application for a later delivery deadline. */
export interface DelayApplication {
  id: string
  number: string
  applyTime: string
  /** 1 under review, 4 to be signed, 5 signed. */
  status: number
  from: string
  until: string
  fileId: string
}

/** A seller's contract with a company of the group. Quantities are in tonnes, prices in yuan per tonne. */
export interface SalesContract {
  id: string
  orderId: string
  number: string
  kind: ContractKind
  /** 0 and 1 to be signed, 2 to 7 under review, 8 in force, 9 to be confirmed, 10 done, 11 and 12 failed, 15 cancelled, 16 closed. */
  status: string
  grain: Grain
  depot: string
  /** The company that buys the grain. */
  company: string
  /** The order whose loads this contract settles. */
  orderNumber?: string
  /** Code of the exchange's futures contract that the price follows. */
  futuresCode?: string
  /** The fixed price, or the difference to the futures price (basis). */
  price: number
  quantity: number
  deliveryDeadline: string
  pricingDeadline?: string
  depositOwed: number
  depositPaid: number
  /** The part of the deposit that the company kept because the contract ended early. */
  depositKept?: number
  specialRemark?: string
  /** Id of the order offer that the seller accepted, and the entered quantities. Missing for orders of the sample data. */
  acceptedOffer?: {
    id: string
    dryGrainExpectedDeliveryQty?: number
    moistGrainExpectedDeliveryQty?: number
    beanGrainExpectedDeliveryQty?: number
    provisionalContractPrice?: number
    /** The seller wants to buy Plumyr with the order. */
    buyIncrease: boolean
  }
  addOns: ContractAddOn[]
  /** The seller gave up renewing the price add-ons, in order to settle now. */
  hasWaivedRenewal?: boolean
  /** The application for a later delivery deadline that isn't completed yet. */
  openDelayApplication?: DelayApplication
  /** Completed applications for a later delivery deadline. */
  completedDelayApplications: DelayApplication[]
  /** The seller's postal address. */
  address?: string
  fileId: string
  confirmedAt?: string
}

export interface LoadPricing extends PricingOrderDetail {
  /** Codes of the loads whose price this pricing sets. */
  loadCodes: string[]
  /** The company fixed this price for the seller, who still has to confirm it. */
  needsConfirmation?: boolean
}

export interface AdvancePayment {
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

/** A seller's registration with one of the group's companies for the season. Weights in tonnes. */
export interface SeasonRegistration extends Seller {
  /** The season delivery code; empty until the depot has checked the seller's documents. */
  code: string
  companyId: string
  variety: string
  isHadrellCertified: boolean
  /** Delivery quota of a seller whose trucks an intermediary books. For other sellers it is calculated from their orders. */
  deliveryQuota?: number
  /** Tonnes that this seller delivered without a contract before using the app. */
  previouslyDelivered?: number
  /** Limit for using a depot's green channel (fast lane): trips if `isCountedInTrips` is true, otherwise tonnes. */
  greenChannelQuota?: { number: string; isCountedInTrips: boolean; amount: number; used: number }
}

/** An agreement under which the seller can deliver grain, other than an order: cooperation, loan or farm inputs. */
export interface DeliveryAgreement {
  id: string
  kind: DeliveryContractKind
  number: string
  seller: Seller
  companyId: string
  usesGreenChannel: boolean
  /** Tonnes of grain. For farm-input orders: tonnes that may use the green channel (fast lane). */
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
  /** Tonnes that the truck delivered. */
  weighed?: number
}

export interface Truck {
  plate: string
  driver: string
  phone: string
}

/** A booked sale (预约售粮): the fields of its form, and its state. */
export interface BookedSale extends SaleBooking, Partial<Omit<BookingForm, keyof SaleBooking>> {
  /** 1 in progress, 2 completed, 3 closed. */
  completeFlag: 1 | 2 | 3
  /** The booking belongs to an earlier season. */
  isPast?: boolean
  truck?: Truck
  /** How the tonnes are divided among orders and agreements. Tonnes without a number belong to none of them. */
  tonnesByOrder: { number?: string; tonnes: number }[]
}

export interface DeliveryRecords {
  registrations: SeasonRegistration[]
  agreements: DeliveryAgreement[]
  bookings: Booking[]
  sales: BookedSale[]
}

export interface SalesData {
  sellerName: string
  idNumber: string
  phone: string
  contracts: SalesContract[]
  loads: DeliveredLoad[]
  pricings: LoadPricing[]
  advances: AdvancePayment[]
  /** Yuan of subsidy that the seller can spend on price add-ons. */
  subsidy: number
  /** Delivery quotas and booked trucks (回粮). */
  deliveries: DeliveryRecords
}
