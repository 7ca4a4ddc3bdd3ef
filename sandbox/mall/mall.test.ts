// @vitest-environment node
import { expect, test } from 'vitest'
import { signDocument } from '../esign'
import { findStoredDocument } from '../pages/documents'
import { runPendingSteps, post, signIn, useFixedClock } from '../testClient'

useFixedClock()

test('a voucher that was earned with grain pays once, and only where the order is large enough', async () => {
  const person = await signIn('19933000001')
  const vouchers = async (enable: number) =>
    (await post('order-center/api/mall/promotion-coupon/currentUserList', { enable }, person)).data.length
  const order = async (bags: number) => (await post('sandbox/mall-order', { productId: '1004', bags }, person)).data
  const [open, used] = [await vouchers(0), await vouchers(1)]
  expect((await order(1)).voucher).toBe(0)
  const { orderNo, voucher } = await order(10)
  expect(voucher).toBe(160)
  expect([await vouchers(0), await vouchers(1)]).toEqual([open - 1, used + 1])
  const { orders } = (await post('product-center/api/farmerGoods/order/myGoods', {}, person)).data
  expect(orders.find((one: { orderNo: string }) => one.orderNo === orderNo)).toMatchObject({ finalPayment: 1180, paidFinalPayment: 160 })
  expect((await order(10)).voucher).toBe(0)
  await post('sandbox/mall-paid', { package: `prepay_id=${orderNo}` }, person)
  const paid = (await post('product-center/api/farmerGoods/order/myOrders', {}, person)).data.find(
    (one: { orderNo: string }) => one.orderNo === orderNo,
  )
  expect(findStoredDocument(paid.fileOssId)!.paragraphs.join()).toContain('抵扣160元，乙方还需支付1020元')

  // A payment that is reported twice isn't that of the rest.
  const status = async () => {
    const { records } = (await post('product-center/api/farmerGoods/farmergoodspickupinfo/getOrderAndPickupInfo', {}, person)).data
    return records.find((one: { orderNo: string }) => one.orderNo === orderNo).status
  }
  await post('sandbox/mall-paid', { package: `prepay_id=${orderNo}` }, person)
  expect(await status()).toBe(2)
  await post('sandbox/mall-paid', { package: `prepay_id=${orderNo}-rest` }, person)
  expect(await status()).toBe(3)
})

test('the notice is signed once all that was paid for has a place, and tells the packagings apart', async () => {
  const person = await signIn('19933000002')
  const goods = 'product-center/api/farmerGoods'
  const ask = (path: string, body: object = {}) => post(`${goods}/${path}`, body, person)
  const [{ id: userAddressBookId }] = (await ask('userAddressBook/queryAddressBook')).data
  const { id, productInfoDTOList: lines } = (await ask('farmergoodspickupinfo/getOrderAndPickupInfo')).data.records.find(
    (one: { productInfoDTOList: object[] }) => one.productInfoDTOList.length === 3,
  )
  const plan = ({ farmerGoodsOrderDetailId, reserveNum }: { farmerGoodsOrderDetailId: string; reserveNum: number }) =>
    ask('farmergoodspickupinfo/saveOrUpdate', {
      id: null,
      userAddressBookId,
      farmerGoodsOrderDetailId,
      pickupNum: reserveNum,
      latestPickupDate: '2099-01-01',
    })
  const write = () => ask('order/signPickupConfirmationLetter', { id, flag: 1 })
  await plan(lines[0])
  await plan(lines[1])
  expect((await write()).message).toContain('先玉335玉米种')
  await plan(lines[2])
  const text = findStoredDocument((await write()).data.ossId)!.paragraphs.join()
  for (const part of ['50公斤/袋） 60袋', '500公斤/吨包） 4包']) expect(text).toContain(part)
})

test('two phones sign one notice, and only for the pickups that it names', async () => {
  const person = await signIn('19933000003')
  const goods = 'product-center/api/farmerGoods'
  const ask = (path: string, body: object = {}) => post(`${goods}/${path}`, body, person)
  const order = async () =>
    (await ask('farmergoodspickupinfo/getOrderAndPickupInfo')).data.records.find((one: { id: string }) => one.id === id)
  const { id } = (await ask('farmergoodspickupinfo/getOrderAndPickupInfo')).data.records.find(
    (one: { status: number }) => one.status === 12,
  )
  const [{ id: userAddressBookId }] = (await ask('userAddressBook/queryAddressBook')).data
  const [first] = (await order()).orderPickupInfoDTOList
  const plan = (pickupNum: number, own: string | null = null) =>
    ask('farmergoodspickupinfo/saveOrUpdate', {
      id: own,
      userAddressBookId,
      farmerGoodsOrderDetailId: first.farmerGoodsOrderDetailId,
      pickupNum,
      latestPickupDate: '2099-01-01',
    })
  const address = async () => {
    await ask('order/signPickupConfirmationLetter', { id, flag: 1 })
    return new URLSearchParams((await ask('order/sendPickupConfirmationLetter', { id, flag: 1 })).data.signUrl.split('?')[1]).get('flow')!
  }
  await plan(8)
  const old = await address()
  await plan(11, first.id)
  expect(signDocument(old)).toContain('提货明细已变化')
  await plan(1)
  const [one, other] = [await address(), await address()]
  expect([signDocument(one), signDocument(other)]).toEqual([undefined, expect.stringContaining('已签署')])
  for (let step = 0; step < 4; step += 1) await runPendingSteps(person.phone)
  const sent = (await order()).orderPickupInfoDTOList.map((pickup: { farmerGoodsPickupDeliveryItemList: { deliveryQty: number }[] }) =>
    pickup.farmerGoodsPickupDeliveryItemList.reduce((sum, { deliveryQty }) => sum + deliveryQty, 0),
  )
  expect(sent).toEqual([11, 8, 1])
})
