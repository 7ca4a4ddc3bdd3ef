// Contracts for grain in transit by rail or ship. They can secure a loan until the grain arrives.
import type { getEffectiveShippingContractList, ShippingPledge } from '@/api/finance'
import { isExistingCustomer, createOncePerIdentity } from '../../account'
import { getDateFromToday, createId } from '../../core'
import type { Caller } from '../../core'
import { createDocumentNumber } from '../store'
import { getFinanceRecords } from '.'
import { listUsedCollateralIds } from './records'

type Contract = NonNullable<Awaited<ReturnType<typeof getEffectiveShippingContractList>>['data']>[number]

/**
 * Each inner array becomes one contract, and each tuple in it one separately pledgeable part of
 * that contract.
 */
const sampleContracts: [title: string, variety: string, tonnes: number, price: number][][] = [
  [
    ['首批玉米 绥化至锦州港', '玉米', 620, 2310],
    ['第二批玉米 绥化至锦州港', '玉米', 580, 2310],
  ],
  [['黄大豆 讷河至大连港', '黄大豆', 240, 4180]],
]

const createSamples = (consignorId: string): Contract[] =>
  sampleContracts.map((pledges, index) => {
    // Created once per contract, outside the inner map, so that all its pledges carry the same
    // contract number and id.
    const contractNo = createDocumentNumber('YS')
    const contractId = createId()
    return {
      consignorId,
      contractNo,
      finShippingContractPledgeOptionList: pledges.map(([title, varietyName, shipmentQuantity, price]): ShippingPledge => {
        // 620 tonnes at 2310 give 1,432,200, which also becomes the selected value that
        // calculateCargoValue adds up from a loan's form.
        const value = shipmentQuantity * price
        return {
          pledgeId: createId(),
          contractId,
          contractNo,
          consignorId,
          pledgeConfirmNo: createDocumentNumber('ZY'),
          pledgeLevel: 'A',
          title,
          varietyName,
          shipmentQuantity,
          selectedContractValue: value,
          pledgeTotalAmount: value,
          contractSignDate: getDateFromToday(-9 - index * 6),
        }
      }),
    }
  })

/**
 * Pledge ids are generated, so a used pledge is recognised later only if the customer gets the
 * same contracts again.
 */
const getContracts = createOncePerIdentity(({ customerId }, user) => (isExistingCustomer(user) ? createSamples(customerId) : []))

/** The contracts that don't secure a loan yet. */
export function listAvailableShippingContracts(caller: Caller): Contract[] {
  // Counts loans in progress or paid out, so a pledge becomes available again once its loan is
  // refused, given up or closed.
  const usedIds = listUsedCollateralIds(getFinanceRecords(caller))
  return getContracts(caller).flatMap(({ finShippingContractPledgeOptionList: contractPledges = [], ...contract }) => {
    const unusedPledges = contractPledges.filter(({ pledgeId }) => !usedIds.includes(pledgeId))
    // Returns a copy with the remaining pledges, which leaves the full list intact for later
    // calls. A contract without unused pledges is dropped.
    return unusedPledges.length ? [{ ...contract, finShippingContractPledgeOptionList: unusedPledges }] : []
  })
}
