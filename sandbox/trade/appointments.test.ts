// @vitest-environment node
// Tests booked trucks, from the booking to the depot's gate, through the same requests as the app.
import { expect, test } from 'vitest'
import { sub } from '@/utils/decimal'
import { listOrderRules } from '../data/orderRules'
import { runPendingSteps, post, signIn, signAtAddress, useFixedClock } from '../testClient'

useFixedClock()

const grainControlPath = 'order-center/api/grain/control'

/**
 * Binds every request to one signed-in person. The helpers send a new init request on each call,
 * so a test reads the quota as it stands after its latest change.
 */
async function signInFarmer(phone: string) {
  const person = await signIn(phone)
  const fetchData = async (path: string, body: object = {}) => post(`${grainControlPath}/${path}`, body, person)
  const fetchPlanting = async () => (await fetchData('init')).data.plantingInfo.farmerInfoList[0]
  const fetchRemainingTonnes = async () => {
    const { recycleLimit, recycledTonnage } = await fetchPlanting()
    // Binary subtraction leaves tails, for example 0.3 - 0.1 gives 0.19999999999999998. Rounding
    // to two decimals gives 0.2, which toBe can compare exactly with the result of sub.
    return Math.round((recycleLimit - recycledTonnage) * 100) / 100
  }
  return { fetchData, fetchPlanting, fetchRemainingTonnes }
}

test('bookings reduce the quota, cancelled ones free it, and delivered loads can be settled', async () => {
  const { fetchData, fetchPlanting, fetchRemainingTonnes } = await signInFarmer('19971110003')
  const { seasonDeliveryCode, partnersLicenseNum: idCard, companyId } = await fetchPlanting()
  const initialTonnes = await fetchRemainingTonnes()
  // Grain type 1 without a contract makes getBookingError check the quota of the registration,
  // which it finds by the first truck's seasonDeliveryCode.
  const grainSaleBook = { farmerType: 1, grainType: '1', contractNo: null, mobile: '19971110003', idCardNum: idCard }
  const createTruck = (mobile: string, mount: number) => ({ mobile, mount, seasonDeliveryCode, companyId, variety: '玉米', status: '1' })
  const save = (...trucks: object[]) => fetchData('save', { grainSaleBook, grainSaleBookDetailList: trucks })

  // One tonne above the remaining quota must be refused, and a refused request must book nothing:
  // the next expectation still counts from initialTonnes.
  expect((await save(createTruck('13800000001', initialTonnes + 1))).code).toBe('10001')
  // Both trucks go into one request, so their sum of 40 + 36 = 76 t is checked and then taken off
  // the quota.
  expect((await save(createTruck('13800000001', 40), createTruck('13800000002', 36))).code).toBe('10000')
  expect(await fetchRemainingTonnes()).toBe(sub(initialTonnes, 76))

  const listBookings = async (status = '') =>
    (await fetchData('detail/list', { idCard: [idCard], mobile: '', status, page: { pageNo: 1, pageSize: 10 } })).data.list
  // createBooking puts each new booking at the front, so the truck with 36 t comes before the one
  // with 40 t.
  const [second, first] = await listBookings()
  await fetchData('detail/update', { id: second.id, status: '5' })
  // Status 5 ended this booking, so changeBooking refuses a further change. The 36 t are free
  // again, and the 40 t of the other truck still count.
  expect((await fetchData('detail/update', { id: second.id, status: '3' })).code).toBe('10001')
  expect(await fetchRemainingTonnes()).toBe(sub(initialTonnes, 40))

  // Runs the consent that scheduleDriverConsent planned. It changes bookings with status 1, so the
  // cancelled truck stays as it is and a single booking reaches status 2 with a date.
  await runPendingSteps('19971110003')
  expect(await listBookings('2')).toMatchObject([{ id: first.id, sendDate: expect.stringMatching(/^\d{4}-/) }])
  // Status 3 creates the gate code at once and schedules the weighing for later. The code is
  // therefore checked before the pending steps run.
  await fetchData('detail/update', { id: first.id, status: '3' })
  expect((await listBookings('100'))[0].sendQrCode).toMatch(/^\d+$/)
  await runPendingSteps('19971110003')
  // weighTruck passes 40 - 0.36 = 39.64 t to createLoads and keeps the sum of the loads as
  // weighed. From then on the quota counts this figure and not the booked 40 t.
  const [{ weighed }] = await listBookings('4')
  expect(await fetchRemainingTonnes()).toBe(sub(initialTonnes, weighed))

  // The depot's price is scheduled while the truck is weighed, so it needs a further run before
  // the load can be settled.
  await runPendingSteps('19971110003')
  const loads = JSON.parse((await fetchData('settlement/list', {})).data.data).settlementList
  // This response gives kilograms and the booking gives tonnes, hence the factor 1000. The array
  // also requires that there is exactly one load.
  expect(loads).toMatchObject([{ pureWeight: weighed * 1000, state: 2 }])
})

test('a new driver must accept the booking, and brings another truck', async () => {
  const { fetchData, fetchPlanting } = await signInFarmer('19911110007')
  const { partnersLicenseNum } = await fetchPlanting()
  const listBookings = async () =>
    (await fetchData('detail/list', { idCard: [partnersLicenseNum], status: '', page: { pageSize: 99 } })).data.list
  const { id, cardNo } = (await listBookings()).find((booking: { status: string }) => booking.status === '2')
  // Without a status in the body, changeBooking first keeps status 2. The new phone number then
  // resets it to 1 and clears the plate, but the name from the body stays.
  await fetchData('detail/update', { id, mobile: '13800000009', name: '赵小山' })
  const fetchTruck = async () => (await listBookings()).find((booking: { id: string }) => booking.id === id)
  expect(await fetchTruck()).toMatchObject({ status: '1', cardNo: '', name: '赵小山' })
  // After the consent, the plate comes from an earlier trip of this phone number, or else from its
  // last five digits: 13800000009 gives 黑L00009.
  await runPendingSteps('19911110007')
  expect((await fetchTruck()).cardNo).not.toBe(cardNo)
})

test('a driver without an account sees the trucks that were booked for their phone number', async () => {
  const { fetchData } = await signInFarmer('18812340006')
  const { data } = await fetchData('detail/list', { idCard: [], mobile: '18812340006', status: '100' })
  expect(data.list.length).toBeGreaterThan(1)
  // The driver finds the trip by booking.mobile, while custPhone holds the number of the seller
  // who booked it. The two numbers differ here, so the trip belongs to someone else's sales.
  expect(data.list[0]).toMatchObject({ mobile: '18812340006', grainSaleBookDo: { custPhone: '19912340006' } })
})

test('a user who opened the selling pages before the identity check can sign an order and book trucks for it afterwards', async () => {
  const person = await signIn('13811110046')
  const fetchData = async (path: string, body: object = {}) => (await post(path, body, person)).data
  // This request has to come before the identity check, because the test is about sales data that
  // was first used without an identity.
  await fetchData('order-center/api/summerorder/todo')
  const idCardNum = '230126197203051080'
  const identityCard = { realName: '王建国', idCardNum, idCardAddress: '巴彦县' }
  const { certifyId } = await fetchData('user-base/api/customer-personal/getCertifyId', identityCard)
  await fetchData('user-base/api/customer-personal/realNameAuthApp', { ...identityCard, certifyId })

  const { id: ruleId } = listOrderRules('2301').find(
    ({ orderType, grainCategoryName }) => orderType === '2' && grainCategoryName === '玉米',
  )!
  const orderId = await fetchData('order-center/api/order/orderSubmit', {
    ruleId,
    salesmanId: '1',
    orderMode: 1,
    dryGrainExpectedDeliveryQty: 60,
  })
  // orderSubmit answers with the order's id, which confirmSign takes as ossId. The pending steps
  // run after the signature, and then the order is expected among the bookable ones.
  await signAtAddress(await fetchData('order-center/api/orderBilling/confirmSign', { ossId: orderId }))
  await runPendingSteps(person.phone)
  const { summerOrders } = await fetchData(`${grainControlPath}/initInfo`, { idCard: idCardNum })
  expect(summerOrders).toMatchObject([{ undeliveredQuantity: 60 }])
  const [{ orderNo: contractNo, companyId }] = summerOrders
  // The order number becomes contractNo, so getBookingError compares the 30 t with what the order
  // can still take, here 60 t. It would refuse an order that isn't listed under this idCardNum.
  const booking = {
    grainSaleBook: { farmerType: 1, grainType: '4', contractNo, mobile: person.phone, idCardNum },
    grainSaleBookDetailList: [{ mobile: person.phone, mount: 30, seasonDeliveryCode: '', companyId, variety: '玉米', status: '1' }],
  }
  expect(await post(`${grainControlPath}/save`, booking, person)).toMatchObject({ code: '10000' })
})
