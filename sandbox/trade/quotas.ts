// Delivery quotas (回粮): how much grain each seller can still deliver.
import type { GreenLimit, SeasonQuota, DeliveryContract, DeliveryContractKind } from '@/api/grainControl'
import { add, sub } from '@/utils/decimal'
import { getDateFromToday } from '../core'
import { companies } from '../data/depots'
import type { Grain } from '../data/depots'
import type { Booking, SeasonRegistration, DeliveryAgreement, SalesData, SalesContract } from './records'
import {
  calculateBookedTonnes,
  isInForce,
  isOrder,
  isBookingOpen,
  listOpenSaleBookings,
  getPureWeight,
  sumTonnes,
  calculateUndeliveredTonnes,
  isEnterpriseNumber,
} from './find'
import { findDepot, getSeasonYear, parseGrain } from './market'
import { getContractRow } from './contractViews'

/**
 * Calculated once when the module loads, so it doesn't follow a change of season while the program
 * runs.
 */
export const CURRENT_SEASON_YEAR = String(getSeasonYear(getDateFromToday()))
/**
 * An unknown id gives the first company in the list, so callers can read the name without a check.
 */
export const findCompany = (id: string) => companies.find((company) => company.id === id) ?? companies[0]

// ---- booked and delivered tonnes ----

const subtractUsed = (total: number, ...used: number[]) => Math.max(0, sub(total, ...used))

/**
 * Tonnes that use up a quota, split by whether the grain is still expected or has arrived. Both
 * parts are subtracted when the remaining tonnes are calculated.
 */
interface UsedTonnes {
  booked: number
  delivered: number
}

/**
 * The leading 0 makes an empty list of rows add up to 0.
 */
const sumUsedTonnes = (rows: UsedTonnes[]): UsedTonnes => ({
  booked: add(0, ...rows.map(({ booked }) => booked)),
  delivered: add(0, ...rows.map(({ delivered }) => delivered)),
})

/**
 * Callers can replace both amounts, for example to count just part of a truck. Passing undefined
 * for weighed selects the default, the booking's own value, and a truck that has no weight at all
 * counts as 0 delivered.
 */
const getTonnesOfTruck = (booking: Booking, amount = booking.mount, weighed = booking.weighed): UsedTonnes => ({
  booked: isBookingOpen(booking) ? amount : 0,
  delivered: weighed ?? 0,
})

type StoredGrainSource = (salesData: SalesData, number: string) => UsedTonnes
/**
 * Shared by the whole module. Each source is asked again whenever the use of an agreement is
 * calculated, except for farm-input orders, so its result must be current and must not repeat
 * tonnes from the sales data.
 */
const storedGrainSources: StoredGrainSource[] = []

/** Adds a function that returns the tonnes of stored grain, which aren't in the sales data. The warehouse calls this. */
export const addStoredGrainSource = (source: StoredGrainSource) => storedGrainSources.push(source)

/** Tonnes booked and delivered under an agreement. For farm-input orders: the tonnes of their green-channel quota that were used. */
function calculateUsedByAgreement(
  salesData: SalesData,
  { kind, number, used }: Pick<DeliveryAgreement, 'kind' | 'number' | 'used'>,
): UsedTonnes {
  const bookings = salesData.deliveries.bookings.filter(({ grainSaleBookDo }) => grainSaleBookDo.contractNo === number)
  if (kind === 'farmerOders') {
    // Just the green-channel share of a truck counts, even after weighing. A truck booked with 10
    // tonnes, 4 of them green, uses 4 while it is open and still 4 once it is weighed at 9.8. A
    // missing share counts as 0.
    const greenTonnesOfTrucks = bookings.map((booking) => {
      const greenTonnes = Number(booking.grainWeightForNf ?? 0)
      return getTonnesOfTruck(booking, greenTonnes, booking.weighed && greenTonnes)
    })
    return sumUsedTonnes([{ booked: 0, delivered: used }, ...greenTonnesOfTrucks])
  }
  // The seller's own trucks are skipped because their grain is counted through the loads in
  // soldTonnes. Including them here would count it twice.
  const deliveredByOthers = bookings.filter(({ idCard }) => idCard !== salesData.idNumber).map(({ weighed }) => weighed)
  const soldTonnes = sumTonnes(salesData.loads.filter(({ agreementNumber }) => agreementNumber === number))
  return sumUsedTonnes([
    { booked: calculateBookedTonnes(salesData, number), delivered: add(used, soldTonnes, ...deliveredByOthers) },
    ...storedGrainSources.map((getStoredTonnes) => getStoredTonnes(salesData, number)),
  ])
}

/** Tonnes that the seller can still book under an order or agreement. */
export function calculateBookableTonnes(
  salesData: SalesData,
  agreement: SalesContract | Pick<DeliveryAgreement, 'kind' | 'number' | 'used' | 'quantity'>,
): number {
  // The used field tells an agreement from a sales contract. For a contract, the delivered tonnes
  // are already taken off by calculateUndeliveredTonnes, so just the booked ones remain to be
  // subtracted.
  if (!('used' in agreement))
    return subtractUsed(calculateUndeliveredTonnes(salesData, agreement), calculateBookedTonnes(salesData, agreement.number))
  const { booked, delivered } = calculateUsedByAgreement(salesData, agreement)
  // With a quantity of 100, 30 booked and 50 delivered, 20 tonnes remain. If more was used than
  // agreed, the result is 0, not a negative number.
  return subtractUsed(agreement.quantity, booked, delivered)
}

/** Tonnes that were booked or delivered without an order or agreement. */
function calculateTonnesWithoutOrder(salesData: SalesData, filter: { grain?: Grain; companyId?: string; sellerId?: string }): UsedTonnes {
  // The company name of each depot must occur in companies, because the id is read without a
  // check.
  const findCompanyAt = (depot: string) => companies.find(({ name }) => name === findDepot(depot).companyName)!.id
  // Brings loads, sale bookings and trucks into rows with the same keys, so that one filter works
  // for all three. The first two belong to the current seller, while trucks can belong to other
  // sellers as well.
  const rows = [
    ...salesData.loads
      .filter(({ orderNumber, agreementNumber, paysLoan }) => !orderNumber && !agreementNumber && !paysLoan)
      .map((load) => ({
        grain: load.grain,
        companyId: findCompanyAt(load.depot),
        sellerId: salesData.idNumber,
        booked: 0,
        delivered: getPureWeight(load),
      })),
    ...listOpenSaleBookings(salesData).map(({ grainCategoryDesc, warehouseName, tonnesByOrder }) => ({
      grain: parseGrain(grainCategoryDesc),
      companyId: findCompanyAt(warehouseName),
      sellerId: salesData.idNumber,
      booked: add(0, ...tonnesByOrder.filter(({ number }) => !number).map((part) => part.tonnes)),
      delivered: 0,
    })),
    ...salesData.deliveries.bookings
      .filter(({ grainSaleBookDo }) => grainSaleBookDo.grainType === '1')
      // Count 0 weighed tonnes for the seller's own trucks, because the loads above already include them.
      .map((booking) => ({
        grain: parseGrain(booking.variety),
        companyId: booking.companyId,
        sellerId: booking.idCard,
        ...getTonnesOfTruck(booking, booking.mount, booking.idCard === salesData.idNumber ? 0 : booking.weighed),
      })),
  ]
  // Each key in the filter must match, and an omitted key matches any value. Leave a key out
  // rather than set it to undefined, because a key that is present is compared even then.
  return sumUsedTonnes(rows.filter((row) => (Object.keys(filter) as (keyof typeof filter)[]).every((key) => row[key] === filter[key])))
}

/**
 * Counted in trips, each booking uses one trip whatever its weight: 10 trips with 3 used before
 * and 4 bookings leave 3. Counted in tonnes, the weighed amount replaces the booked one: 50 tonnes
 * with 10 used before, a truck weighed at 9.5 and one booked for 12 leave 18.5.
 */
export function calculateRemainingGreenQuota(salesData: SalesData, { greenChannelQuota, idNumber, companyId }: SeasonRegistration): number {
  if (!greenChannelQuota) return 0
  const bookings = salesData.deliveries.bookings.filter(
    (booking) =>
      booking.grainSaleBookDo.grainType === '9' && booking.idCard === idNumber && booking.companyId === companyId && booking.status !== '5',
  )
  return greenChannelQuota.isCountedInTrips
    ? subtractUsed(greenChannelQuota.amount, greenChannelQuota.used, bookings.length)
    : subtractUsed(greenChannelQuota.amount, greenChannelQuota.used, ...bookings.map(({ weighed, mount }) => weighed ?? mount))
}

/** Only fixed-price summer orders and autumn orders count for delivery quotas and sale bookings. */
export const countsForQuota = ({ kind }: SalesContract) => kind === 1 || kind === 4

/** Delivery quotas in tonnes for sellers without orders. */
const [FARM_QUOTA, ENTERPRISE_QUOTA] = [120, 5000]

/** The seller's delivery quota for a grain in tonnes: the quantity of their orders. Deliveries without an order use it up too. */
export function getDeliveryQuota(salesData: SalesData, grain: Grain) {
  // Returns total = completed + booked + surplus. Example for a farm without orders, with 20
  // tonnes booked and 30 delivered: total 120, surplus 70, completed 30, booked 20.
  const isEnterprise = isEnterpriseNumber(salesData.idNumber)
  // An enterprise's quota doesn't depend on its orders.
  const orders = salesData.contracts.filter(
    (contract) =>
      !isEnterprise && countsForQuota(contract) && contract.grain === grain && (isInForce(contract) || contract.status === '10'),
  )
  const defaultQuota = isEnterprise ? ENTERPRISE_QUOTA : FARM_QUOTA
  // Without orders, each sum is the default quota, whichever value is asked for. Total, bookable
  // and undelivered tonnes then start out equal, and just the deliveries and bookings without an
  // order reduce the surplus.
  const sumOrders = (value: (order: SalesContract) => number) => (orders.length ? add(0, ...orders.map(value)) : defaultQuota)
  const total = sumOrders(({ quantity }) => quantity)
  const { booked, delivered } = calculateTonnesWithoutOrder(salesData, { grain, sellerId: salesData.idNumber })
  const surplus = subtractUsed(
    sumOrders((order) => calculateBookableTonnes(salesData, order)),
    booked,
    delivered,
  )
  // The first operand caps the result when more was delivered than the quota allows: with a total
  // of 120 and 150 delivered without an order, completed is 120, and booked stays at 0 instead of
  // turning negative.
  const completed = Math.min(
    sub(total, surplus),
    add(total, delivered, -sumOrders((order) => calculateUndeliveredTonnes(salesData, order))),
  )
  return { grain, total, completed, booked: sub(total, completed, surplus), surplus }
}

/**
 * The quota depends on the grain and not on the company, so two registrations for the same grain
 * give two equal entries.
 */
export const listDeliveryQuotas = (salesData: SalesData) =>
  salesData.deliveries.registrations
    .filter(({ idNumber }) => idNumber === salesData.idNumber)
    .map(({ variety }) => getDeliveryQuota(salesData, parseGrain(variety)))

/** The delivery quota for a seller's season registration. Booked tonnes count as used. */
export function calculateRegistrationQuota(
  salesData: SalesData,
  { idNumber: sellerId, companyId, variety, deliveryQuota = 0, previouslyDelivered }: SeasonRegistration,
) {
  // For the current seller the quota comes from their orders, and the registration's own
  // deliveryQuota and previouslyDelivered are ignored.
  if (sellerId === salesData.idNumber) {
    const { total, surplus } = getDeliveryQuota(salesData, parseGrain(variety))
    return { limit: total, used: sub(total, surplus) }
  }
  // For another seller just truck bookings can match, because loads and sale bookings carry the
  // current seller's number. Grain isn't part of the filter, so all varieties at this company
  // count together, and used may exceed the limit.
  const { booked, delivered } = calculateTonnesWithoutOrder(salesData, { sellerId, companyId })
  return { limit: deliveryQuota, used: add(previouslyDelivered, booked, delivered) }
}

export function toSeasonQuota(salesData: SalesData, registration: SeasonRegistration): SeasonQuota {
  const { greenChannelQuota, companyId } = registration
  const { limit, used } = calculateRegistrationQuota(salesData, registration)
  // The green-channel period is calculated from today, 30 days back to 60 days ahead, so a
  // configured quota is in effect whenever it is requested.
  return {
    seasonDeliveryCode: registration.code,
    grainCollectionTime: CURRENT_SEASON_YEAR,
    companyName: findCompany(companyId).name,
    companyId,
    platformId: companyId,
    farmerName: registration.idNumber === salesData.idNumber ? salesData.sellerName : registration.name,
    mobile: registration.phone,
    partnersLicenseNum: registration.idNumber,
    licenseNum: registration.idNumber,
    farmerType: isEnterpriseNumber(registration.idNumber) ? 2 : 1,
    variety: registration.variety,
    isHadrell: registration.isHadrellCertified ? 1 : 0,
    recycleLimit: limit,
    recycledTonnage: used,
    remainingGreenLimit: calculateRemainingGreenQuota(salesData, registration),
    greenLimitType: greenChannelQuota?.isCountedInTrips ? 2 : 1,
    hasGreenPassConfig: greenChannelQuota ? 1 : 0,
    greenEffectiveStartTime: greenChannelQuota ? getDateFromToday(-30) : '',
    greenEffectiveEndTime: greenChannelQuota ? getDateFromToday(60) : '',
    hasContract: listDeliverableContracts(salesData, registration.idNumber).length > 0 ? 1 : 0,
  }
}

/** Returns a green-channel quota as the real backend does: as JSON text if it is counted in trips, and as an object if in tonnes. */
export function calculateGreenLimit(salesData: SalesData, idCard: string, companyId: string): GreenLimit | string | null {
  // An empty companyId matches any company, and the first registration with a green-channel quota
  // is then used.
  const registration = salesData.deliveries.registrations.find(
    (candidate) => candidate.greenChannelQuota && candidate.idNumber === idCard && (!companyId || candidate.companyId === companyId),
  )
  if (!registration?.greenChannelQuota) return null
  const { isCountedInTrips, amount, number } = registration.greenChannelQuota
  const remainingQuota = calculateRemainingGreenQuota(salesData, registration)
  const period = { contractNo: number, greenEffectiveStartTime: getDateFromToday(-30), greenEffectiveEndTime: getDateFromToday(60) }
  // Callers must handle both forms: this branch returns a string that has to be parsed, the one
  // below an object.
  if (isCountedInTrips)
    return JSON.stringify({ greenLimitType: 2, greenTimes: amount, remainingGreenTimes: remainingQuota, ...period } satisfies GreenLimit)
  return { greenLimitType: 1, greenTonnage: amount, remainingGreenTonnage: remainingQuota, ...period }
}

/**
 * The kind travels with the contract because it decides which fields hold the tonnes: a
 * 'farmerOders' entry uses quantity and the cerealPoint fields, the others use the contracted,
 * delivered and undelivered quantities.
 */
type DeliverableContract = [kind: DeliveryContractKind, contract: DeliveryContract]

function convertOrder(salesData: SalesData, contract: SalesContract): DeliverableContract {
  const { contractedQuantity, deliveredQuantity } = getContractRow(salesData, contract)
  // A county company can sign the order, but the regional company receives the grain.
  const company = companies.find(({ name }) => name === findDepot(contract.depot).companyName)!
  // The undelivered quantity leaves out tonnes that are already booked, so together with the
  // delivered quantity it can be less than the contracted one.
  return [
    contract.kind === 4 ? 'autumnOrders' : 'summerOrders',
    {
      id: contract.id,
      contractNumber: contract.number,
      orderNo: contract.number,
      grainCategoryName: contract.grain,
      fastTrack: contract.kind === 9 ? '0' : '1',
      contractedQuantity,
      deliveredQuantity,
      undeliveredQuantity: calculateBookableTonnes(salesData, contract),
      customerName: salesData.sellerName,
      companyId: company.id,
      companyName: company.name,
      grainCollectionTime: CURRENT_SEASON_YEAR,
      seasonDeliveryCode: salesData.deliveries.registrations.find(({ companyId }) => companyId === company.id)?.code ?? '',
    },
  ]
}

function convertAgreement(salesData: SalesData, agreement: DeliveryAgreement): DeliverableContract {
  const { kind, id, number, quantity, usesGreenChannel, companyId, seller } = agreement
  // Booked tonnes appear in neither value. With a quantity of 100, 50 delivered and 30 booked, the
  // entry shows 50 delivered and 20 undelivered.
  const [delivered, undelivered] = [calculateUsedByAgreement(salesData, agreement).delivered, calculateBookableTonnes(salesData, agreement)]
  return [
    kind,
    {
      id,
      contractNumber: number,
      orderNo: number,
      fastTrack: usesGreenChannel ? '1' : '0',
      ...(kind === 'farmerOders'
        ? { quantity, cerealPointUsed: delivered, cerealPointUnused: undelivered }
        : { contractedQuantity: quantity, deliveredQuantity: delivered, undeliveredQuantity: undelivered }),
      customerName: seller.name,
      companyId,
      companyName: findCompany(companyId).name,
      grainCollectionTime: CURRENT_SEASON_YEAR,
      seasonDeliveryCode:
        salesData.deliveries.registrations.find(
          (registration) => registration.companyId === companyId && registration.idNumber === seller.idNumber,
        )?.code ?? '',
    },
  ]
}

export function listDeliverableContracts(salesData: SalesData, idNumber: string): DeliverableContract[] {
  // The sales data holds contracts of the current seller, so for another number just the
  // agreements are listed.
  const orders = idNumber === salesData.idNumber ? salesData.contracts.filter((contract) => isInForce(contract) && isOrder(contract)) : []
  const agreements = salesData.deliveries.agreements.filter(({ seller }) => seller.idNumber === idNumber)
  return [
    ...orders.map((contract) => convertOrder(salesData, contract)),
    ...agreements.map((agreement) => convertAgreement(salesData, agreement)),
  ]
}
