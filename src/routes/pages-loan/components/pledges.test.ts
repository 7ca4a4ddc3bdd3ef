/*
 * Checks the grouping of stored grain and the summary of shipping contracts on small hand-made
 * records. The receipts go through one call, whose groups are then tested for order, exact sums
 * and shared storage places. The contracts are nearly empty, which also exercises the fallbacks.
 */
import { expect, it } from 'vitest'
import { groupByAgreement, getContractUrl, toShipment } from './pledges'

const receipt = (id: string, agreementSn: string, amount: number, warehouseReceiptStatus: string) => ({
  id,
  agreementSn,
  amount,
  warehouseReceiptStatus,
  hoardingSpaceName: 'A',
})

it('groups receipts by agreement, numeric agreements first, with exact tonnes', () => {
  const groups = groupByAgreement({
    warehouseReceiptList: [receipt('1', 'B-7', 10.1, 'VOIDED'), receipt('2', '12', 5, 'PLEDGE'), receipt('3', 'B-7', 20.2, 'PLEDGE')],
  })
  expect(groups.map(({ agreementSn }) => agreementSn)).toEqual(['12', 'B-7'])
  // Plain floating-point addition of 10.1 and 20.2 gives 30.299999999999997, so this fails without
  // decimal arithmetic.
  expect(groups[1]).toMatchObject({ totalAmount: 30.3, pledgeAmount: 10.1, noPledgeAmount: 20.2 })
  expect(groups[1].hoardingSpace[0].warehouseList).toHaveLength(2)
})

it('counts all grain of a cancelled shipping contract as released', () => {
  // The flag alone has to cancel the contract, as no status is given.
  const pledgeList = [{ pledgeTotalMount: 32.5, delFlag: true }]
  expect(toShipment({ pledgeList })).toMatchObject({
    isCancelled: true,
    pledgedTonnes: 32.5,
    releasedTonnes: 32.5,
    remainingTonnes: 0,
    route: '--',
  })
  expect(toShipment({ pledgeList: [{ pledgeTotalMount: 32.5 }], departurePlace: '绥化', shipmentMethods: '铁路' })).toMatchObject({
    isCancelled: false,
    releasedTonnes: 0,
    remainingTonnes: 32.5,
    route: '绥化：铁路',
  })
  // An attachment without a URL is skipped, and attachments win over `ocrUrl`.
  expect([
    getContractUrl({ attachmentList: [{}, { ossUrl: '/a' }], ocrUrl: '/b' }),
    getContractUrl({ ocrUrl: '/b' }),
    getContractUrl({}),
  ]).toEqual(['/a', '/b', undefined])
})
