/*
 * Checks the rules for pickups and the values of the pickup form on small orders built in memory,
 * without a backend or a mounted page. Two builders supply a default pickup and an order around
 * it, and the tests override just what they are about. Expected texts are compared literally, so
 * rewording a status or an error message breaks these tests.
 */
import { expect, it } from 'vitest'
import type { PickupDetail, PickupOrder } from '@/api/farmerGoods'
import { createPickupForm, getPickupError } from './pickupForm'
import { canOperatePickup, matchesPickupFilter, getOrderStatus, getGoods, getStatusBadge } from './pickups'

const pickup = (fields: Partial<PickupDetail> = {}): PickupDetail => ({
  id: '1',
  userAddressBookId: '9',
  userAddressBook: '村委会',
  farmerGoodsOrderDetailId: '12',
  productName: '复合肥',
  pickupNum: 4,
  latestPickupDate: '2026-12-24 00:00:00',
  status: 2,
  farmerGoodsPickupDeliveryItemList: [],
  ...fields,
})
const order = (status: number, ...pickups: PickupDetail[]): PickupOrder => ({
  id: '7',
  orderNo: 'NZ7',
  status,
  contractFileName: '',
  contractFileId: '',
  orderPickupInfoDTOList: pickups,
  productInfoDTOList: [
    { farmerGoodsOrderDetailId: '11', productName: '复合肥', packagingSpec: '3' },
    { farmerGoodsOrderDetailId: '12', productName: '复合肥', packagingSpec: '4' },
  ],
})

it('allows changes only before the pickup notice is signed, though two statuses have the same text', () => {
  const states = [3, 12, 14, 20, 30].map((status) => [getOrderStatus(order(status)).text, canOperatePickup(order(status))])
  expect(states).toEqual([
    ['待提货', true],
    ['待签署', true],
    ['待审批', false],
    ['待签署', false],
    ['已完成', false],
  ])
})

it('shows one sign button when all pickups are received, and none when the order is completed', () => {
  const getBadges = (order: PickupOrder) => order.orderPickupInfoDTOList.map((_, index) => getStatusBadge(order, index)?.text)
  const received = [pickup({ status: 8 }), pickup({ status: '8' })]
  // A status of 8 counts as received both as a number and as text. In a completed order even the
  // first pickup loses its badge.
  expect(getBadges(order(20, ...received))).toEqual(['待签署', undefined])
  expect(getBadges(order(30, ...received))).toEqual([undefined, undefined])
  // One pickup that isn't received is enough for each to keep its own badge. Code 5 has no entry
  // in the table and becomes "--".
  expect(getBadges(order(18, received[0], pickup({ status: 6 }), pickup({ status: 5 })))).toEqual(['已收货', '确认收货', '--'])
})

it('filters orders by their own status and that of their pickups', () => {
  const getMatchingFilters = (order: PickupOrder) =>
    ['sign', 'delivery', 'completed'].filter((filter) => matchesPickupFilter(order, filter))
  // Order 12 is in delivery only through its pickup, which has status 2; order 18 has no pickups
  // and matches by its own text.
  expect([order(12, pickup()), order(20), order(18), order(30)].map(getMatchingFilters)).toEqual([
    ['sign', 'delivery'],
    ['sign'],
    ['delivery'],
    ['completed'],
  ])
})

it('shows the unit of the packaging in which the product was ordered', () => {
  const packaging = [
    { key: '3', value: '50公斤/袋', remark: '袋' },
    { key: '4', value: '500公斤/吨包', remark: '包' },
  ]
  const deliveries = [{ actualDeliveryTime: '2026-12-20 08:00', deliveryAddressDesc: '', deliveryQty: 3 }]
  const delivered = pickup({ farmerGoodsPickupDeliveryItemList: deliveries })
  // The empty delivery address is dropped before joining, so just one space separates day and
  // quantity.
  expect(getGoods(order(18, delivered), delivered, packaging)).toEqual({
    spec: '500公斤/吨包',
    quantity: '4包',
    deliveries: ['2026-12-20 发货3包'],
  })
  expect(getGoods(order(18), pickup({ farmerGoodsOrderDetailId: '' }), packaging).spec).toBe('50公斤/袋')
})

it('keeps an address that was deleted from the address book, and selects the first one for a new pickup', () => {
  const entry = {
    id: '',
    userAddressBookId: '5',
    contactName: '',
    phone: '',
    provinceCode: '',
    provinceName: '黑龙江省',
    cityCode: '',
    cityName: '绥化市',
    districtCode: '',
    districtName: '',
    detailAddress: '粮库',
  }
  const form = createPickupForm(order(12), [entry], pickup())
  // Address 9 isn't in the book, so it is put before address 5, which makes two choices.
  expect([form.fields.site, form.fields.product?.id, form.sites.length]).toEqual([{ id: '9', label: '村委会' }, '12', 2])
  expect(createPickupForm(order(12), [entry]).fields.site).toEqual({ id: '5', label: '黑龙江省绥化市粮库' })
  expect(getPickupError({ ...form.fields, pickupNum: '五' })).toBe('请输入提货数量')
  expect(getPickupError({ ...form.fields, pickupNum: '-2' })).toBe('提货数量必须大于0')
  expect(getPickupError(form.fields)).toBeUndefined()
})
