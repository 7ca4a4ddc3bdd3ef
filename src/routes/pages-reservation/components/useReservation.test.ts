import { createPinia, setActivePinia } from 'pinia'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import * as common from '@/api/basics'
import * as api from '@/api/reservation'
import { useUserStore } from '@/store/user.store'
import { NoAnswer } from '@/utils/noAnswer'
import { useReservation } from './useReservation'

vi.mock('@/api/reservation')
vi.mock('@/api/basics', async (load) => ({ ...(await load<object>()), getTips: vi.fn() }))

const ok = <Data>(data: Data) => ({ code: '10000', message: '', data })
const depot = (id: number, name: string, status = '1') => ({ id, name, status, detailAddress: '' })
const orderOf = (orderNo: string) => ({ orderNo, settlementMethodCode: 1, warehouseId: '1', companyId: '11' })
const delivery = (warehouseId: string, grainCategoryName: string) => ({
  warehouseId,
  warehouseName: '',
  companyId: '11',
  grainReturn: 1,
  performanceYield: 1,
  grainCategoryId: '5',
  grainCategoryName,
  orderPlantingList: [],
})
const settle = () => new Promise((done) => setTimeout(done))

const mocked = vi.mocked(api)

/** The form of a seller with these orders. */
async function formWith(orders: string[]) {
  mocked.queryOrderInfo.mockResolvedValue(ok(orders.map(orderOf)))
  const reservation = effectScope().run(useReservation)!
  await reservation.load()
  return reservation
}

// An answer that comes too late ends with `Cancelled`, which the app's error net drops.
const reporters = process.listeners('unhandledRejection')
process.removeAllListeners('unhandledRejection').on('unhandledRejection', () => {})
afterAll(() => {
  process.removeAllListeners('unhandledRejection')
  for (const report of reporters) process.on('unhandledRejection', report)
})

beforeEach(() => {
  setActivePinia(createPinia())
  Object.assign(useUserStore(), { token: '1', userInfo: { userId: '7', mobile: '19900000001' } })
  vi.resetAllMocks()
  mocked.queryCooperationProtocol.mockResolvedValue(ok([]))
  mocked.libraryPoint.mockResolvedValue(ok([depot(1, '双城库'), depot(2, '巴彦库'), depot(3, '旧库', '0')]))
  mocked.libraryPointPing.mockResolvedValue(ok({ list: [depot(1, '双城库'), depot(2, '巴彦库')] }))
  mocked.foodTypes.mockResolvedValue(ok([{ id: 5, name: '玉米' }]))
  for (const ask of [mocked.getPassed, mocked.getPassedGrain]) ask.mockResolvedValue(ok('true'))
  mocked.getReturnedLimit.mockResolvedValue(ok({ grainReturnedLimit: 9, grainReturnedCompleted: 4, grainRemaining: 5 }))
  vi.mocked(common.getTips).mockResolvedValue(ok({ greenQuotaRatio: true, greenInCompleted: 3000 }))
})

test('the order that was chosen last says what is brought where, whichever answer comes last', async () => {
  const { form, modes, chooseBusiness } = await formWith(['QD1', 'QD2'])
  expect([form.graintype, modes.value]).toEqual([2, [1, 2]])
  let answerLate!: () => void
  mocked.getPassData.mockReturnValueOnce(new Promise((resolve) => (answerLate = () => resolve(ok(delivery('1', '玉米'))))))
  mocked.getPassData.mockResolvedValueOnce(ok(delivery('2', '黄大豆')))
  chooseBusiness('QD1').catch(() => {})
  await chooseBusiness('QD2')
  answerLate()
  await settle()
  expect(form).toMatchObject({ booknum: 'QD2', grainCategoryDesc: '黄大豆', name: '巴彦库', warehouseName: '巴彦库', greenChannel: 'true' })
})

test.each(['getPassData', 'libraryPointPing'] as const)('an order can be chosen again where %s got no answer', async (question) => {
  const { form, chooseBusiness } = await formWith(['QD1'])
  mocked.getPassData.mockResolvedValue(ok(delivery('1', '玉米')))
  mocked[question].mockRejectedValueOnce(new Error('lost'))
  await expect(chooseBusiness('QD1')).rejects.toThrow('lost')
  expect(form).toMatchObject({ booknum: '', companyId: '', grainCategoryDesc: '' })
})

test.each([
  ['isn’t listed', [depot(2, '巴彦库')], '双城库', ['双城库', '巴彦库']],
  ['is closed', [depot(1, '双城库', '0'), depot(2, '巴彦库')], '', ['巴彦库']],
])('an order whose own depot %s', async (_, list, chosen, offered) => {
  const { form, depots, chooseBusiness } = await formWith(['QD1'])
  mocked.getPassData.mockResolvedValue(ok({ ...delivery('1', '玉米'), warehouseName: '双城库' }))
  mocked.libraryPointPing.mockResolvedValue(ok({ list }))
  await chooseBusiness('QD1')
  expect([form.name, depots.value?.map(({ name }) => name)]).toEqual([chosen, offered])
})

test('the green channel follows the depot, its quota and the weight', async () => {
  const { form, depots, chooseDepot, chooseCategory, setJin, setTonnes, jin, isGreenAllowed } = await formWith([])
  expect(depots.value?.map(({ name }) => name)).toEqual(['双城库', '巴彦库'])
  // A text says no as well.
  mocked.getPassed.mockResolvedValueOnce(ok('false'))
  chooseDepot(1)
  await settle()
  expect(form.greenChannel).toBe('false')
  chooseDepot(2)
  chooseCategory({ id: 5, name: '玉米' })
  await settle()
  expect(form.greenChannel).toBe('true')

  setTonnes('1.')
  expect([form.grainWeight, jin.value]).toEqual(['1.', '2000'])
  setJin('3001')
  expect([form.grainWeight, form.greenChannel, isGreenAllowed.value]).toEqual(['1.5005', 'false', false])
  setJin('')
  expect([form.grainWeight, form.greenChannel, isGreenAllowed.value]).toEqual(['', 'true', true])

  // Other grain has no green channel, however little of it comes.
  vi.mocked(common.getTips).mockResolvedValueOnce(ok({ code: '0003' }))
  chooseCategory({ id: 9, name: '黄大豆' })
  await settle()
  setTonnes('1')
  expect(form.greenChannel).toBe('false')
})

test('the farmer’s own no stays, whatever is found out after it', async () => {
  const { form, isGreenAllowed, chooseDepot, chooseCategory } = await formWith([])
  chooseDepot(1)
  form.greenChannel = 'false'
  await settle()
  chooseCategory({ id: 5, name: '玉米' })
  await settle()
  expect([form.greenChannel, isGreenAllowed.value]).toEqual(['false', true])
})

test('a limit that nobody tells stops the first tap only, for each choice', async () => {
  const { chooseDepot, chooseCategory, limit, settled } = await formWith([])
  mocked.getReturnedLimit.mockRejectedValue(new NoAnswer('broken'))
  chooseDepot(1)
  chooseCategory({ id: 5, name: '玉米' })
  await settle()
  await expect(settled()).rejects.toThrow('查不到')
  await settled()
  chooseCategory({ id: 9, name: '黄大豆' })
  await settle()
  await expect(settled()).rejects.toThrow('查不到')
  // It is asked for each time, and counts once it is there.
  mocked.getReturnedLimit.mockResolvedValue(ok({ grainReturnedLimit: 9, grainReturnedCompleted: 4, grainRemaining: 5 }))
  await settled()
  expect(limit.value?.grainRemaining).toBe(5)
})

test('whoever says yes to the green channel while nobody answers is told before it is sent', async () => {
  const { form, isGreenAllowed, chooseDepot, chooseCategory, settled } = await formWith([])
  const lost = new Error('lost')
  mocked.getPassed.mockRejectedValue(lost)
  chooseDepot(1)
  chooseCategory({ id: 5, name: '玉米' })
  await settle()
  expect([form.greenChannel, isGreenAllowed.value]).toEqual(['', true])
  form.greenChannel = 'true'
  await expect(settled()).rejects.toBe(lost)
  // Whoever says no needs no answer.
  form.greenChannel = 'false'
  await settled()

  form.greenChannel = 'true'
  mocked.getPassed.mockResolvedValue(ok('false'))
  await expect(settled()).rejects.toThrow('不能走绿色通道')
  expect([form.greenChannel, isGreenAllowed.value]).toEqual(['false', false])
  await settled()
})
