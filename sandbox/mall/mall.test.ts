// @vitest-environment node
import { expect, test } from 'vitest'
import { signDocument } from '../esign'
import { findStoredDocument } from '../pages/documents'
import { runPendingSteps, post, signIn, useFixedClock } from '../testClient'

useFixedClock()

test('a voucher can be used once, and only for an order that is large enough', async () => {
  const person = await signIn('19933000001')
  // The value of enable selects the list: 0 for open vouchers, 1 for used ones.
  const countVouchers = async (enable: number) =>
    (await post('order-center/api/mall/promotion-coupon/currentUserList', { enable }, person)).data.length
  const orderBags = async (bags: number) => (await post('sandbox/mall-order', { productId: '1004', bags }, person)).data
  // Both counts are compared with these starting values, so the test doesn't depend on how many
  // vouchers the person has.
  const [openBefore, usedBefore] = [await countVouchers(0), await countVouchers(1)]
  expect((await orderBags(1)).voucher).toBe(0)
  // Ten bags cost 1680 yuan, of which 500 are paid in advance. That leaves a final payment of
  // 1180, against only 118 for the single bag above.
  const { orderNo, voucher } = await orderBags(10)
  expect(voucher).toBe(160)
  expect([await countVouchers(0), await countVouchers(1)]).toEqual([openBefore - 1, usedBefore + 1])
  const { orders } = (await post('product-center/api/farmerGoods/order/myGoods', {}, person)).data
  // The final payment keeps its full amount. The voucher is entered as an amount already paid
  // towards it, even before the advance is paid.
  expect(orders.find((order: { orderNo: string }) => order.orderNo === orderNo)).toMatchObject({
    finalPayment: 1180,
    paidFinalPayment: 160,
  })
  // This order is as large as the one that got 160 yuan, so its size can't be the reason for the
  // missing voucher.
  expect((await orderBags(10)).voucher).toBe(0)
  // Paying the advance also creates the sales contract, so this report must come before the
  // contract is looked up.
  await post('sandbox/mall-paid', { package: `prepay_id=${orderNo}` }, person)
  const paidOrder = (await post('product-center/api/farmerGoods/order/myOrders', {}, person)).data.find(
    (order: { orderNo: string }) => order.orderNo === orderNo,
  )
  // The contract has this sentence only if a voucher was applied: 1180 - 160 = 1020.
  expect(findStoredDocument(paidOrder.fileOssId)!.paragraphs.join()).toContain('抵扣160元，乙方还需支付1020元')

  // A second report of the advance payment doesn't count as the final payment.
  const fetchStatus = async () => {
    const { records } = (await post('product-center/api/farmerGoods/farmergoodspickupinfo/getOrderAndPickupInfo', {}, person)).data
    return records.find((order: { orderNo: string }) => order.orderNo === orderNo).status
  }
  // payAdvance ignores an order that is neither unpaid nor failed, so the status stays at 2.
  await post('sandbox/mall-paid', { package: `prepay_id=${orderNo}` }, person)
  expect(await fetchStatus()).toBe(2)
  // The suffix "-rest" marks the final payment, which is accepted only in status 2 and leads to
  // status 3.
  await post('sandbox/mall-paid', { package: `prepay_id=${orderNo}-rest` }, person)
  expect(await fetchStatus()).toBe(3)
})

test('the pickup notice needs a pickup for all goods, and shows their packagings', async () => {
  const person = await signIn('19933000002')
  const goods = 'product-center/api/farmerGoods'
  const fetchData = (path: string, body: object = {}) => post(`${goods}/${path}`, body, person)
  const [{ id: userAddressBookId }] = (await fetchData('userAddressBook/queryAddressBook')).data
  // Among the sample orders only one has three lines. It is paid and has no pickups yet.
  const { id, productInfoDTOList: lines } = (await fetchData('farmergoodspickupinfo/getOrderAndPickupInfo')).data.records.find(
    (order: { productInfoDTOList: object[] }) => order.productInfoDTOList.length === 3,
  )
  // Each pickup takes the whole reserved quantity, so one call leaves no bags of that line open.
  const savePickup = ({ farmerGoodsOrderDetailId, reserveNum }: { farmerGoodsOrderDetailId: string; reserveNum: number }) =>
    fetchData('farmergoodspickupinfo/saveOrUpdate', {
      id: null,
      userAddressBookId,
      farmerGoodsOrderDetailId,
      pickupNum: reserveNum,
      latestPickupDate: '2099-01-01',
    })
  const writeLetter = () => fetchData('order/signPickupConfirmationLetter', { id, flag: 1 })
  await savePickup(lines[0])
  await savePickup(lines[1])
  // The maize seed is the last line and still has no pickup, so the refusal names it.
  expect((await writeLetter()).message).toContain('先玉335玉米种')
  await savePickup(lines[2])
  const text = findStoredDocument((await writeLetter()).data.ossId)!.paragraphs.join()
  // Both lines are the same fertiliser, so only the packaging and its unit tell them apart.
  for (const part of ['50公斤/袋） 60袋', '500公斤/吨包） 4包']) expect(text).toContain(part)
})

test('only one of two phones can sign a pickup notice, and only if the pickups are unchanged', async () => {
  const person = await signIn('19933000003')
  const goods = 'product-center/api/farmerGoods'
  const fetchData = (path: string, body: object = {}) => post(`${goods}/${path}`, body, person)
  // This reads the id declared below, so it can't be called before that declaration has run.
  const fetchOrder = async () =>
    (await fetchData('farmergoodspickupinfo/getOrderAndPickupInfo')).data.records.find((order: { id: string }) => order.id === id)
  const { id } = (await fetchData('farmergoodspickupinfo/getOrderAndPickupInfo')).data.records.find(
    (order: { status: number }) => order.status === 12,
  )
  const [{ id: userAddressBookId }] = (await fetchData('userAddressBook/queryAddressBook')).data
  const [firstPickup] = (await fetchOrder()).orderPickupInfoDTOList
  // Without a pickup id a new pickup is added; with one, the existing pickup is changed.
  const savePickup = (pickupNum: number, pickupId: string | null = null) =>
    fetchData('farmergoodspickupinfo/saveOrUpdate', {
      id: pickupId,
      userAddressBookId,
      farmerGoodsOrderDetailId: firstPickup.farmerGoodsOrderDetailId,
      pickupNum,
      latestPickupDate: '2099-01-01',
    })
  // The letter has to be written first, because the signing address is made for the stored letter.
  // The flow id in that address is what signDocument takes.
  const startSigning = async () => {
    await fetchData('order/signPickupConfirmationLetter', { id, flag: 1 })
    return new URLSearchParams((await fetchData('order/sendPickupConfirmationLetter', { id, flag: 1 })).data.signUrl.split('?')[1]).get(
      'flow',
    )!
  }
  // The sample order has 20 bags and one pickup of 12. These 8 complete it, as a notice needs a
  // pickup for all goods.
  await savePickup(8)
  const oldFlow = await startSigning()
  // Any change of a pickup deletes the stored notice, so the flow started before it no longer
  // matches. One bag is now without a pickup.
  await savePickup(11, firstPickup.id)
  expect(signDocument(oldFlow)).toContain('提货明细已变化')
  // The pickups are complete again: 11 + 8 + 1 = 20.
  await savePickup(1)
  // Both flows start while the notice is unsigned and share the same stored letter, as two phones
  // would.
  const [firstFlow, second] = [await startSigning(), await startSigning()]
  // The first signature moves the order from status 12 to 14, so the second one is refused. An
  // undefined result means that the signature was accepted.
  expect([signDocument(firstFlow), signDocument(second)]).toEqual([undefined, expect.stringContaining('已签署')])
  // Review, first half and rest are each scheduled by the step before, so the pending steps have
  // to be run in several rounds.
  for (let step = 0; step < 4; step += 1) await runPendingSteps(person.phone)
  const deliveredBags = (await fetchOrder()).orderPickupInfoDTOList.map(
    (pickup: { farmerGoodsPickupDeliveryItemList: { deliveryQty: number }[] }) =>
      pickup.farmerGoodsPickupDeliveryItemList.reduce((sum, { deliveryQty }) => sum + deliveryQty, 0),
  )
  // The first delivery is half of a pickup, rounded up: 6 + 5, then 4 + 4. The single bag comes at
  // once, and no empty second delivery follows.
  expect(deliveredBags).toEqual([11, 8, 1])
})
