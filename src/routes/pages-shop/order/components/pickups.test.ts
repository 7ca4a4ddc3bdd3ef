import { expect, it } from 'vitest'
import type { PickupDetail, PickupOrder } from '@/api/farmerGoods'
import { beginPickup, pickupTrouble } from './pickupForm'
import { canOperatePickup, fitsPickupFilter, getOrderStatus, goodsOf, shownState } from './pickups'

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

it('lets pickups be changed only before the notice is signed, though two states read alike', () => {
  const states = [3, 12, 14, 20, 30].map((status) => [getOrderStatus(order(status)).text, canOperatePickup(order(status))])
  expect(states).toEqual([
    ['待提货', true],
    ['待签署', true],
    ['待审批', false],
    ['待签署', false],
    ['已完成', false],
  ])
})

it('asks for one signature once all has been received, and for none when it is done', () => {
  const marks = (own: PickupOrder) => own.orderPickupInfoDTOList.map((_, index) => shownState(own, index)?.text)
  const received = [pickup({ status: 8 }), pickup({ status: '8' })]
  expect(marks(order(20, ...received))).toEqual(['待签署', undefined])
  expect(marks(order(30, ...received))).toEqual([undefined, undefined])
  expect(marks(order(18, received[0], pickup({ status: 6 }), pickup({ status: 5 })))).toEqual(['已收货', '确认收货', '--'])
})

it('finds what is under way by its pickups too', () => {
  const fits = (own: PickupOrder) => ['sign', 'delivery', 'completed'].filter((filter) => fitsPickupFilter(own, filter))
  expect([order(12, pickup()), order(20), order(18), order(30)].map(fits)).toEqual([
    ['sign', 'delivery'],
    ['sign'],
    ['delivery'],
    ['completed'],
  ])
})

it('tells one packaging of a product from the other', () => {
  const packaging = [
    { key: '3', value: '50公斤/袋', remark: '袋' },
    { key: '4', value: '500公斤/吨包', remark: '包' },
  ]
  const sent = [{ actualDeliveryTime: '2026-12-20 08:00', deliveryAddressDesc: '', deliveryQty: 3 }]
  const own = pickup({ farmerGoodsPickupDeliveryItemList: sent })
  expect(goodsOf(order(18, own), own, packaging)).toEqual({ spec: '500公斤/吨包', quantity: '4包', deliveries: ['2026-12-20 发货3包'] })
  expect(goodsOf(order(18), pickup({ farmerGoodsOrderDetailId: '' }), packaging).spec).toBe('50公斤/袋')
})

it('keeps an address that has left the book, and begins a new pickup with the first one', () => {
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
  const begun = beginPickup(order(12), [entry], pickup())
  expect([begun.answers.site, begun.answers.product?.id, begun.sites.length]).toEqual([{ id: '9', label: '村委会' }, '12', 2])
  expect(beginPickup(order(12), [entry]).answers.site).toEqual({ id: '5', label: '黑龙江省绥化市粮库' })
  expect(pickupTrouble({ ...begun.answers, pickupNum: '五' })).toBe('请输入提货数量')
  expect(pickupTrouble({ ...begun.answers, pickupNum: '-2' })).toBe('提货数量必须大于0')
  expect(pickupTrouble(begun.answers)).toBeUndefined()
})
