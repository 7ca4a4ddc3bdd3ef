// @vitest-environment node
// A truck's way from its booking to the gate, over the same calls as the app's.
import { expect, test } from 'vitest'
import { sub } from '@/utils/decimal'
import { orderRulesIn } from '../data/orderRules'
import { runPendingSteps, post, signIn, signAtAddress, useFixedClock } from '../testClient'

useFixedClock()

const control = 'order-center/api/grain/control'

/**
 * Signs in and returns helpers bound to that person. `entry` requests `init` anew on each call and
 * takes the first farmer listed, so `left` gives the balance at that moment and not the one at
 * sign-in.
 */
async function farmerOf(phone: string) {
  const person = await signIn(phone)
  const ask = async (path: string, body: object = {}) => post(`${control}/${path}`, body, person)
  const entry = async () => (await ask('init')).data.plantingInfo.farmerInfoList[0]
  const left = async () => {
    const { recycleLimit, recycledTonnage } = await entry()
    // Rounded to two decimals because the tests compare with `toBe`, and a plain difference can
    // miss: 0.3 - 0.1 gives 0.19999999999999998.
    return Math.round((recycleLimit - recycledTonnage) * 100) / 100
  }
  return { ask, entry, left }
}

test('what is booked is held, what is cancelled comes back, and what is weighed is used up and settled', async () => {
  const { ask, entry, left } = await farmerOf('19971110003')
  const { seasonDeliveryCode, partnersLicenseNum: idCard, companyId } = await entry()
  // The baseline, read before anything is booked. Every later balance is checked against it.
  const free = await left()
  // Without a contract number and with grain type 1, the trucks count against the seller's season
  // quota and not against an order.
  const grainSaleBook = { farmerType: 1, grainType: '1', contractNo: null, mobile: '19971110003', idCardNum: idCard }
  const truck = (mobile: string, mount: number) => ({ mobile, mount, seasonDeliveryCode, companyId, variety: '玉米', status: '1' })
  const save = (...trucks: object[]) => ask('save', { grainSaleBook, grainSaleBookDetailList: trucks })

  // One tonne over the quota is refused. The refused truck must hold nothing, so the two accepted
  // ones alone take 40 + 36 = 76 off the balance.
  expect((await save(truck('13800000001', free + 1))).code).toBe('10001')
  expect((await save(truck('13800000001', 40), truck('13800000002', 36))).code).toBe('10000')
  expect(await left()).toBe(sub(free, 76))

  const list = async (status = '') =>
    (await ask('detail/list', { idCard: [idCard], mobile: '', status, page: { pageNo: 1, pageSize: 10 } })).data.list
  // The truck saved last is expected in front. Cancelling `second` must therefore release its 36
  // tonnes and leave 40 held.
  const [second, first] = await list()
  await ask('detail/update', { id: second.id, status: '5' })
  // A cancelled booking can't be moved on to another status.
  expect((await ask('detail/update', { id: second.id, status: '3' })).code).toBe('10001')
  expect(await left()).toBe(sub(free, 40))

  await runPendingSteps('19971110003')
  // `toMatchObject` also compares the length of an array, so this checks that the cancelled truck
  // wasn't carried along.
  expect(await list('2')).toMatchObject([{ id: first.id, sendDate: expect.stringMatching(/^\d{4}-/) }])
  await ask('detail/update', { id: first.id, status: '3' })
  expect((await list('100'))[0].sendQrCode).toMatch(/^\d+$/)
  await runPendingSteps('19971110003')
  const [{ weighed }] = await list('4')
  // The weighed tonnes now replace the 40 that were booked. They must be taken off once, though
  // both the booking and the new load carry them.
  expect(await left()).toBe(sub(free, weighed))

  await runPendingSteps('19971110003')
  // The settlement list arrives as JSON text inside the response and has to be parsed again. Its
  // weights are in kilograms, hence the factor of 1000.
  const loads = JSON.parse((await ask('settlement/list', {})).data.data).settlementList
  expect(loads).toMatchObject([{ pureWeight: weighed * 1000, state: 2 }])
})

test('who takes over a truck has yet to agree, and names a truck of their own', async () => {
  const { ask, entry } = await farmerOf('19911110007')
  const { partnersLicenseNum } = await entry()
  const list = async () => (await ask('detail/list', { idCard: [partnersLicenseNum], status: '', page: { pageSize: 99 } })).data.list
  const { id, cardNo } = (await list()).find((one: { status: string }) => one.status === '2')
  // A new phone and name put the booking back to status 1 and clear its plate, until the pending
  // steps have run.
  await ask('detail/update', { id, mobile: '13800000009', name: '赵小山' })
  const now = async () => (await list()).find((one: { id: string }) => one.id === id)
  expect(await now()).toMatchObject({ status: '1', cardNo: '', name: '赵小山' })
  await runPendingSteps('19911110007')
  expect((await now()).cardNo).not.toBe(cardNo)
})

test('a driver who has only a phone sees the trucks that were booked for it', async () => {
  const { ask } = await farmerOf('18812340006')
  // With no identity number the search rests on the phone alone. The bookings found were made by a
  // customer with another phone.
  const { data } = await ask('detail/list', { idCard: [], mobile: '18812340006', status: '100' })
  expect(data.list.length).toBeGreaterThan(1)
  expect(data.list[0]).toMatchObject({ mobile: '18812340006', grainSaleBookDo: { custPhone: '19912340006' } })
})

test('who looked around before the identity check books under an order that is signed after it', async () => {
  const person = await signIn('13811110046')
  const ask = async (path: string, body: object = {}) => (await post(path, body, person)).data
  // The answer isn't needed: this request only has to come before the identity check.
  await ask('order-center/api/summerorder/todo')
  const idCardNum = '230126197203051080'
  const papers = { realName: '王建国', idCardNum, idCardAddress: '巴彦县' }
  const { certifyId } = await ask('user-base/api/customer-personal/getCertifyId', papers)
  await ask('user-base/api/customer-personal/realNameAuthApp', { ...papers, certifyId })

  const { id: ruleId } = orderRulesIn('2301').find(({ orderType, grainCategoryName }) => orderType === '2' && grainCategoryName === '玉米')!
  const orderId = await ask('order-center/api/order/orderSubmit', {
    ruleId,
    salesmanId: '1',
    orderMode: 1,
    dryGrainExpectedDeliveryQty: 60,
  })
  // The order has to be signed and its pending steps run before `initInfo` is asked, as only
  // orders in force are listed there. Nothing is booked yet, so all 60 tonnes are open.
  await signAtAddress(await ask('order-center/api/orderBilling/confirmSign', { ossId: orderId }))
  await runPendingSteps(person.phone)
  const { summerOrders } = await ask(`${control}/initInfo`, { idCard: idCardNum })
  expect(summerOrders).toMatchObject([{ undeliveredQuantity: 60 }])
  const [{ orderNo: contractNo, companyId }] = summerOrders
  const booking = {
    grainSaleBook: { farmerType: 1, grainType: '4', contractNo, mobile: person.phone, idCardNum },
    grainSaleBookDetailList: [{ mobile: person.phone, mount: 30, seasonDeliveryCode: '', companyId, variety: '玉米', status: '1' }],
  }
  // Posted directly because `ask` in this test returns only the data, without the code. The 30
  // tonnes fit into the 60 of the order.
  expect(await post(`${control}/save`, booking, person)).toMatchObject({ code: '10000' })
})
