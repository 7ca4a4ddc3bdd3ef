import { expect, it } from 'vitest'
import { agreementsOf, contractFile, shipmentOf } from './pledges'

const receipt = (id: string, agreementSn: string, amount: number, warehouseReceiptStatus: string) => ({
  id,
  agreementSn,
  amount,
  warehouseReceiptStatus,
  hoardingSpaceName: 'A',
})

it('groups receipts by agreement, numbers first, with exact tonnes', () => {
  const groups = agreementsOf({
    warehouseReceiptList: [receipt('1', 'B-7', 10.1, 'VOIDED'), receipt('2', '12', 5, 'PLEDGE'), receipt('3', 'B-7', 20.2, 'PLEDGE')],
  })
  expect(groups.map(({ agreementSn }) => agreementSn)).toEqual(['12', 'B-7'])
  expect(groups[1]).toMatchObject({ totalAmount: 30.3, pledgeAmount: 10.1, noPledgeAmount: 20.2 })
  expect(groups[1].hoardingSpace[0].warehouseList).toHaveLength(2)
})

it('a shipping contract that was given up has released all of its grain', () => {
  const pledgeList = [{ pledgeTotalMount: 32.5, delFlag: true }]
  expect(shipmentOf({ pledgeList })).toMatchObject({ isVoid: true, total: 32.5, released: 32.5, left: 0, route: '--' })
  expect(shipmentOf({ pledgeList: [{ pledgeTotalMount: 32.5 }], departurePlace: '绥化', shipmentMethods: '铁路' })).toMatchObject({
    isVoid: false,
    released: 0,
    left: 32.5,
    route: '绥化：铁路',
  })
  expect([
    contractFile({ attachmentList: [{}, { ossUrl: '/a' }], ocrUrl: '/b' }),
    contractFile({ ocrUrl: '/b' }),
    contractFile({}),
  ]).toEqual(['/a', '/b', undefined])
})
