// Sample data for deliveries: registrations, agreements, and a booked truck in every state that a page can show.
import type { DeliveryContractKind } from '@/api/grainControl'
import { getAccount, DRIVER_PREFIX, createIdentityNumber } from '../account'
import { getDateFromToday, getTimestamp, createId, getUser } from '../core'
import type { User } from '../core'
import type { Booking, SeasonRegistration, DeliveryRecords, Seller, SalesData, DeliveredLoad } from './records'
import { isInForce, getPureWeight, isEnterpriseNumber } from './find'
import { drivers, createNumber } from './createRecords'
import { findDepot } from './market'
import { findCompany, CURRENT_SEASON_YEAR } from './quotas'
import { createBooking, createGateCode } from './appointments'

/** The first digits of the phone number select special kinds of sellers. */
export const getSellerKind = ({ phone, idNumber }: SalesData) =>
  isEnterpriseNumber(idNumber)
    ? 'enterprise'
    : (({ 19971: 'withoutContracts', 19972: 'intermediary', 19973: 'withoutCode' } as const)[phone.slice(0, 5)] ?? 'farmer')

/** Registers the seller with a company for the season. Without a registration no truck can be booked. */
export function registerForSeason(
  salesData: SalesData,
  companyId: string,
  variety: string,
  fields: Partial<SeasonRegistration> = {},
): void {
  const { deliveries, sellerName: name, phone, idNumber } = salesData
  // A seller of the kind withoutCode gets an empty code. Other sellers get the company id followed
  // by the last four digits of the phone, so 19911110001 has the code 110001 at company 11. The
  // bookings below build seasonDeliveryCode by the same rule, so change both together.
  const code = getSellerKind(salesData) === 'withoutCode' ? '' : companyId + phone.slice(-4)
  // The given fields are spread last, so they override defaults such as isHadrellCertified.
  deliveries.registrations.push({ name, phone, idNumber, code, companyId, variety, isHadrellCertified: false, ...fields })
}

/**
 * The seller's kind decides how far this runs. An intermediary gets customers only. A seller
 * without contracts stops after the first registration, enterprises and sellers without a code
 * stop after the agreements, and only a farmer gets further registrations and booked trucks.
 */
export function seedDeliveries(salesData: SalesData, user: User): void {
  const { deliveries, sellerName: name, phone, idNumber } = salesData
  const seller: Seller = { name, phone, idNumber }
  const sellerKind = getSellerKind(salesData)
  if (sellerKind === 'intermediary') return seedCustomers(deliveries, phone)
  const isOwnTruckLoad = ({ depot, method, paysLoan }: DeliveredLoad) =>
    method === 1 && !paysLoan && findDepot(depot).companyName === findCompany('11').name
  // At most seven loads become finished trips. Other kinds of sellers get an empty list here and
  // return before the loop that reads it.
  const deliveredLoads = sellerKind === 'farmer' ? salesData.loads.filter(isOwnTruckLoad).slice(0, 7) : []
  registerForSeason(salesData, '11', '玉米')
  if (sellerKind === 'withoutContracts') return
  // The kind selects the prefix of the number, and kinds that aren't in the small table fall back
  // to NZ.
  const addAgreement = (kind: DeliveryContractKind, companyId: string, quantity: number, used: number, usesGreenChannel = false) =>
    deliveries.agreements.push({
      id: createId(),
      kind,
      number: createNumber({ cooperationProtocols: 'SD', loanProtocols: 'CV' }[kind as string] ?? 'NZ'),
      seller,
      companyId,
      usesGreenChannel,
      quantity,
      used,
    })
  addAgreement('cooperationProtocols', '14', 200, 43.223)
  addAgreement('loanProtocols', '12', 160, 32, true)
  // This agreement has to stay the last one added, because a truck below takes its number with
  // at(-1).
  addAgreement('farmerOders', '11', 14, 2.5, true)
  if (sellerKind !== 'farmer') return
  registerForSeason(salesData, '12', '大豆', {
    isHadrellCertified: true,
    greenChannelQuota: { number: createNumber('LT'), isCountedInTrips: true, amount: 6, used: 1 },
  })
  registerForSeason(salesData, '14', '水稻')

  // The driver's phone follows from the seller's, with the leading 199 replaced, so each seller
  // keeps the same driver account.
  const driver = phone.replace(/^199/, DRIVER_PREFIX)
  const driverName = getAccount(getUser(driver)).identityCard.name
  const addBookedTruck = (
    status: string,
    mount: number,
    daysAgo: number,
    fields: Partial<Booking> = {},
    grainType = '1',
    contractNo = '',
  ) => {
    // Resolving the company first keeps its id, its name and the season code consistent when a
    // truck goes to another company.
    const company = findCompany(fields.companyId ?? '11')
    const { variety = '玉米' } = fields
    // The creation time lies 35 minutes before the same time of day daysAgo days back, so 4 days
    // give an offset of -5795 minutes. A truck with status 1 gets no plate and no sending date.
    // The fields come last and can replace these values too.
    const trip = createBooking(salesData, user, {
      status,
      mount,
      userId: phone,
      farmerName: name,
      idCard: idNumber,
      companyId: company.id,
      companyName: company.name,
      grainCollectionTime: CURRENT_SEASON_YEAR,
      seasonDeliveryCode: company.id + phone.slice(-4),
      variety,
      isGreen: '0',
      greenChannelType: '',
      isHadrell: 0,
      hadrellNumber: '',
      name: driverName,
      mobile: driver,
      gmtCreate: getTimestamp(-60 * 24 * daysAgo - 35),
      grainSaleBookDo: { grainCategoryName: variety, custPhone: phone, grainType, contractNo },
      ...(status !== '1' && { cardNo: '黑L3K726', sendDate: getDateFromToday(-daysAgo) }),
      ...fields,
    })
    // The gate code is made from the finished booking, so it can only be added after createBooking
    // returned.
    if (status === '3') trip.booking.sendQrCode = createGateCode(trip.booking)
  }
  const createGreenFields = (greenChannelType: string) => ({ isGreen: '1', greenChannelType })
  for (const load of [...deliveredLoads].reverse()) {
    const weighed = getPureWeight(load)
    const mobile = drivers.find(({ plate }) => plate === load.plate)?.phone
    // The T turns the stored time into a form that Date.parse reads as local time. The result can
    // be a fraction: a load delivered 36 hours ago gives 1.5, and its truck is booked 2.5 days
    // ago.
    const daysAgo = (Date.now() - Date.parse(load.deliveredAt.replace(' ', 'T'))) / 86_400_000
    addBookedTruck(
      '4',
      Math.round(weighed),
      daysAgo + 1,
      { weighed, cardNo: load.plate, name: load.driver, mobile, variety: load.grain.slice(-2), sendDate: load.deliveredAt.slice(0, 10) },
      load.orderNumber ? '4' : '1',
      load.orderNumber,
    )
  }
  addBookedTruck('5', 35, 4)
  // If no contract of kind 1 is in force, the number is undefined and the default, an empty
  // contractNo, applies.
  addBookedTruck(
    '5',
    40,
    3,
    createGreenFields('夏季订单绿通'),
    '4',
    salesData.contracts.find((contract) => contract.kind === 1 && isInForce(contract))?.number,
  )
  addBookedTruck('3', 38, 0, { ...createGreenFields('农资订单绿通'), grainWeightForNf: 1.9 }, '8', deliveries.agreements.at(-1)!.number)
  addBookedTruck('3', 32, 1, { companyId: '12', variety: '大豆', isHadrell: 1, hadrellNumber: 'HD20261187' })
  addBookedTruck('2', 36, 0)
  addBookedTruck('1', 40, 0)
  // The seller drives this truck in person, so name and mobile replace those of the driver.
  addBookedTruck('1', 35, 0, { name, mobile: phone })
}

const customers: [
  name: string,
  companyId: string,
  deliveryQuota: number,
  previouslyDelivered: number,
  variety: string,
  greenChannelQuota?: SeasonRegistration['greenChannelQuota'],
][] = [
  ['周桂芳', '11', 480, 126.4, '玉米'],
  ['吴长海', '12', 300, 82, '大豆', { number: 'LT20260911', isCountedInTrips: false, amount: 160, used: 40 }],
  ['郑玉山', '13', 150, 150, ''],
  ['冯淑芬', '11', 220, 0, '', { number: 'LT20260927', isCountedInTrips: true, amount: 3, used: 1 }],
  ['韩国栋', '14', 90, 61.5, '水稻'],
]

function seedCustomers({ registrations, agreements }: DeliveryRecords, phone: string): void {
  customers.forEach(([name, companyId, deliveryQuota, previouslyDelivered, variety, greenChannelQuota], index) => {
    // The index keeps the customers of one intermediary apart, and the last digits of the phone
    // separate intermediaries. For 19972110001 the first customer gets the phone 13912110001.
    const seller = {
      name,
      phone: `139${index + 1}${phone.slice(-7)}`,
      idNumber: createIdentityNumber('230126', `19${62 + index * 3}-04-1${index}`, index * 37 + Number(phone.slice(-3))),
    }
    // The index is part of the code because two customers share company 11. For a phone ending in
    // 001 their codes are 110001 and 113001.
    registrations.push({
      ...seller,
      code: `${companyId}${index}${phone.slice(-3)}`,
      companyId,
      variety,
      isHadrellCertified: index === 1,
      deliveryQuota,
      previouslyDelivered,
      greenChannelQuota,
    })
    // Only the first two customers get an agreement: index 0 a summer order with 60 of 180 used,
    // index 1 a farmer order with 1 of 9 used.
    if (index < 2) {
      const kind = index ? 'farmerOders' : 'summerOrders'
      agreements.push({
        id: createId(),
        kind,
        number: createNumber(index ? 'NZ' : 'XJ'),
        seller,
        companyId,
        usesGreenChannel: true,
        quantity: index ? 9 : 180,
        used: index ? 1 : 60,
      })
    }
  })
}
