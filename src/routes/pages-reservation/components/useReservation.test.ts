/*
 * Runs the state of the reservation form against mocked requests and checks which values end up in
 * the form. Each test starts with a fresh store and default replies, then overrides single replies
 * to delay, lose or change them. The form is created in an effect scope and loaded before the test
 * makes its choices. Since choosing a depot or grain starts requests without returning a promise,
 * the tests wait for a timer, or for Vue's next tick, before they look at the outcome.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import * as common from '@/api/basics'
import * as api from '@/api/reservation'
import { useUserStore } from '@/store/user.store'
import { NoResponse } from '@/utils/noResponse'
import { useReservation } from './useReservation'

// Replaces the functions of this module with mocks, which return undefined until `beforeEach`
// gives them replies.
vi.mock('@/api/reservation')
vi.mock('@/api/basics', async (load) => ({ ...(await load<object>()), getTips: vi.fn() }))

const ok = <Data>(data: Data) => ({ code: '10000', message: '', data })
const createDepot = (id: number, name: string, status = '1') => ({ id, name, status, detailAddress: '' })
const createOrder = (orderNo: string) => ({ orderNo, settlementMethodCode: 1, warehouseId: '1', companyId: '11' })
/**
 * The empty `warehouseName` makes `chooseAgreement` offer just the listed open depots. A test of
 * an unlisted depot has to set a name.
 */
const createDelivery = (warehouseId: string, grainCategoryName: string) => ({
  warehouseId,
  warehouseName: '',
  companyId: '11',
  grainReturn: 1,
  performanceYield: 1,
  grainCategoryId: '5',
  grainCategoryName,
  orderPlantingList: [],
})
/**
 * A timer fires after the pending promise callbacks have run, so replies that are already resolved
 * have reached the form by then.
 */
const waitForResponses = () => new Promise((done) => setTimeout(done))

const mockedApi = vi.mocked(api)

/** Creates the reservation form of a seller who has these orders. */
async function createForm(orders: string[]) {
  mockedApi.queryOrderInfo.mockResolvedValue(ok(orders.map(createOrder)))
  // The composable creates a watcher and computed values outside a component, so a scope has to
  // own them. `run` can return undefined by its type, hence the assertion.
  const reservation = effectScope().run(useReservation)!
  await reservation.load()
  return reservation
}

// A late response is rejected with `Cancelled`. The app's error handler ignores that, so the test must ignore it too.
const rejectionListeners = process.listeners('unhandledRejection')
// Vitest's own listeners would report these rejections as errors, so they are taken off until the
// tests are done.
process.removeAllListeners('unhandledRejection').on('unhandledRejection', () => {})
afterAll(async () => {
  // Rejections still under way must reach the empty listener before the original ones return.
  await waitForResponses()
  process.removeAllListeners('unhandledRejection')
  for (const listener of rejectionListeners) process.on('unhandledRejection', listener)
})

beforeEach(() => {
  // Must come before `useUserStore()`, which takes its store from the active Pinia.
  setActivePinia(createPinia())
  Object.assign(useUserStore(), { token: '1', userInfo: { userId: '7', mobile: '19900000001' } })
  // Must come before the default replies below, because it would wipe them. It also drops one-time
  // replies that an earlier test left unused.
  vi.resetAllMocks()
  mockedApi.queryCooperationProtocol.mockResolvedValue(ok([]))
  mockedApi.libraryPoint.mockResolvedValue(ok([createDepot(1, '双城库'), createDepot(2, '巴彦库'), createDepot(3, '旧库', '0')]))
  mockedApi.libraryPointPing.mockResolvedValue(ok({ list: [createDepot(1, '双城库'), createDepot(2, '巴彦库')] }))
  mockedApi.foodTypes.mockResolvedValue(ok([{ id: 5, name: '玉米' }]))
  for (const request of [mockedApi.getPassed, mockedApi.getPassedGrain]) request.mockResolvedValue(ok('true'))
  mockedApi.getReturnedLimit.mockResolvedValue(ok({ grainReturnedLimit: 9, grainReturnedCompleted: 4, grainRemaining: 5 }))
  // The quota of 3000 jin equals 1.5 tonnes.
  vi.mocked(common.getTips).mockResolvedValue(ok({ greenQuotaRatio: true, greenInCompleted: 3000 }))
})

// The first request for order data stays open until the second order is complete. Its reply names
// depot 1 and maize, so any trace of them in the form would show that the late data got through.
test('grain and depot come from the order that was selected last, even if an earlier response arrives later', async () => {
  const { form, modes, chooseAgreement } = await createForm(['QD1', 'QD2'])
  expect([form.graintype, modes.value]).toEqual([2, [1, 2]])
  let sendLateResponse!: () => void
  mockedApi.getPassData.mockReturnValueOnce(new Promise((resolve) => (sendLateResponse = () => resolve(ok(createDelivery('1', '玉米'))))))
  mockedApi.getPassData.mockResolvedValueOnce(ok(createDelivery('2', '黄大豆')))
  // Not awaited, because its reply is held back until `sendLateResponse` is called.
  chooseAgreement('QD1').catch(() => {})
  await chooseAgreement('QD2')
  sendLateResponse()
  await waitForResponses()
  // The depot name comes from the depot list, matched by id 2. The green channel is 'true' because
  // the permission was granted and an order asks for no quota.
  expect(form).toMatchObject({ booknum: 'QD2', grainCategoryDesc: '黄大豆', name: '巴彦库', warehouseName: '巴彦库', greenChannel: 'true' })
})

test.each(['getPassData', 'libraryPointPing'] as const)('an order can be chosen again after %s got no response', async (request) => {
  const { form, chooseAgreement } = await createForm(['QD1'])
  mockedApi.getPassData.mockResolvedValue(ok(createDelivery('1', '玉米')))
  mockedApi[request].mockRejectedValueOnce(new Error('lost'))
  await expect(chooseAgreement('QD1')).rejects.toThrow('lost')
  // `booknum` and `companyId` are filled in before the requests start, so empty values prove that
  // the failure cleared them again.
  expect(form).toMatchObject({ booknum: '', companyId: '', grainCategoryDesc: '' })
})

// In the first row, depot 1 is missing from the list, so it is put in front and chosen. In the
// second it is listed with status '0', so it is filtered out and no depot is chosen.
test.each([
  ['isn’t listed', [createDepot(2, '巴彦库')], '双城库', ['双城库', '巴彦库']],
  ['is closed', [createDepot(1, '双城库', '0'), createDepot(2, '巴彦库')], '', ['巴彦库']],
])('an order whose own depot %s', async (_, list, chosen, offered) => {
  const { form, depots, chooseAgreement } = await createForm(['QD1'])
  mockedApi.getPassData.mockResolvedValue(ok({ ...createDelivery('1', '玉米'), warehouseName: '双城库' }))
  mockedApi.libraryPointPing.mockResolvedValue(ok({ list }))
  await chooseAgreement('QD1')
  expect([form.name, depots.value?.map(({ name }) => name)]).toEqual([chosen, offered])
})

test('the green channel follows the depot, its quota and the weight', async () => {
  const { form, depots, chooseDepot, chooseCategory, setWeightInJin, setWeightInTonnes, weightInJin, canChooseGreen } = await createForm([])
  expect(depots.value?.map(({ name }) => name)).toEqual(['双城库', '巴彦库'])
  // The backend may send the text "false" instead of a boolean.
  mockedApi.getPassed.mockResolvedValueOnce(ok('false'))
  chooseDepot(1)
  await waitForResponses()
  expect(form.greenChannel).toBe('false')
  // Choosing the grain straight away replaces the check that the depot has just started. The
  // weight is still empty and counts as 0 jin, which is within the quota.
  chooseDepot(2)
  chooseCategory({ id: 5, name: '玉米' })
  await waitForResponses()
  expect(form.greenChannel).toBe('true')

  setWeightInTonnes('1.')
  expect([form.grainWeight, weightInJin.value]).toEqual(['1.', '2000'])
  // 3001 jin is 1.5005 tonnes and one jin over the quota, so the choice switches to "no" without a
  // new request.
  setWeightInJin('3001')
  expect([form.grainWeight, form.greenChannel, canChooseGreen.value]).toEqual(['1.5005', 'false', false])
  setWeightInJin('')
  expect([form.grainWeight, form.greenChannel, canChooseGreen.value]).toEqual(['', 'true', true])

  // This grain has no green channel, whatever the quantity.
  vi.mocked(common.getTips).mockResolvedValueOnce(ok({ code: '0003' }))
  chooseCategory({ id: 9, name: '黄大豆' })
  await waitForResponses()
  // With code 0003 no quota is stored, so a new weight leaves the refusal as it is. One tonne
  // would have fitted the usual 3000 jin.
  setWeightInTonnes('1')
  expect(form.greenChannel).toBe('false')
})

test('a farmer who declined the green channel keeps that choice after later responses', async () => {
  const { form, canChooseGreen, chooseDepot, chooseCategory } = await createForm([])
  chooseDepot(1)
  // Set while the permission is still pending. `canChooseGreen` is true at this moment, which is
  // how the check tells the seller's "no" from a refusal by the backend.
  form.greenChannel = 'false'
  await waitForResponses()
  chooseCategory({ id: 5, name: '玉米' })
  await waitForResponses()
  expect([form.greenChannel, canChooseGreen.value]).toEqual(['false', true])
})

test('if the delivery limit can’t be loaded, only the first attempt to submit a depot and grain fails', async () => {
  const { chooseDepot, chooseCategory, limit, awaitQuotaChecks } = await createForm([])
  mockedApi.getReturnedLimit.mockRejectedValue(new NoResponse('backendFailed'))
  chooseDepot(1)
  chooseCategory({ id: 5, name: '玉米' })
  // The watcher that requests the limit runs before the next tick. Without this wait,
  // `awaitQuotaChecks` would still see the earlier request.
  await nextTick()
  await expect(awaitQuotaChecks()).rejects.toThrow('查不到')
  await awaitQuotaChecks()
  // A different grain triggers the watcher, which withdraws the permission to skip the limit, so
  // the next attempt fails again.
  chooseCategory({ id: 9, name: '黄大豆' })
  await nextTick()
  await expect(awaitQuotaChecks()).rejects.toThrow('查不到')
  // Each call of `awaitQuotaChecks` requests the limit again until the backend has sent it.
  mockedApi.getReturnedLimit.mockResolvedValue(ok({ grainReturnedLimit: 9, grainReturnedCompleted: 4, grainRemaining: 5 }))
  await awaitQuotaChecks()
  expect(limit.value?.grainRemaining).toBe(5)
})

test('the green channel is checked again before sending if the first check got no response', async () => {
  const { form, canChooseGreen, chooseDepot, chooseCategory, awaitQuotaChecks } = await createForm([])
  const lostResponse = new Error('lost')
  mockedApi.getPassed.mockRejectedValue(lostResponse)
  chooseDepot(1)
  chooseCategory({ id: 5, name: '玉米' })
  // Read before any reply arrives: nothing is preselected, but the seller can already choose.
  expect([form.greenChannel, canChooseGreen.value]).toEqual(['', true])
  form.greenChannel = 'true'
  // The retry fails too. The error isn't a `NoResponse`, so it is passed on unchanged instead of
  // as a `UserError`.
  await expect(awaitQuotaChecks()).rejects.toBe(lostResponse)
  // Without the green channel, there is nothing to check.
  form.greenChannel = 'false'
  await awaitQuotaChecks()

  form.greenChannel = 'true'
  mockedApi.getPassed.mockResolvedValue(ok('false'))
  // The stored check is still the failed one, so this call asks again. The refusal switches the
  // form to "no" and stops the submission once, so that the seller notices the change.
  await expect(awaitQuotaChecks()).rejects.toThrow('不能走绿色通道')
  expect([form.greenChannel, canChooseGreen.value]).toEqual(['false', false])
  // Passes now, because the form says "no" and the green channel is no longer checked.
  await awaitQuotaChecks()
})
