// Grain on its way by rail or ship: its contracts can secure a loan until it has arrived.
import type { getEffectiveShippingContractList, ShippingPledge } from '@/api/finance'
import { isExistingCustomer, perIdentity } from '../../account'
import { day, newId } from '../../core'
import { nextNumber } from '../store'
import { financeBook } from '.'
import { securing } from './book'
import type { FinanceCall } from './book'

type Contract = NonNullable<Awaited<ReturnType<typeof getEffectiveShippingContractList>>['data']>[number]

const cargo: [title: string, variety: string, tonnes: number, price: number][][] = [
  [
    ['首批玉米 绥化至锦州港', '玉米', 620, 2310],
    ['第二批玉米 绥化至锦州港', '玉米', 580, 2310],
  ],
  [['黄大豆 讷河至大连港', '黄大豆', 240, 4180]],
]

const seed = (consignorId: string): Contract[] =>
  cargo.map((pledges, index) => {
    const contractNo = nextNumber('YS')
    const contractId = newId()
    return {
      consignorId,
      contractNo,
      finShippingContractPledgeOptionList: pledges.map(([title, varietyName, shipmentQuantity, price]): ShippingPledge => {
        const value = shipmentQuantity * price
        return {
          pledgeId: newId(),
          contractId,
          contractNo,
          consignorId,
          pledgeConfirmNo: nextNumber('ZY'),
          pledgeLevel: 'A',
          title,
          varietyName,
          shipmentQuantity,
          selectedContractValue: value,
          pledgeTotalAmount: value,
          contractSignDate: day(-9 - index * 6),
        }
      }),
    }
  })

const contracts = perIdentity(({ customerId }, world) => (isExistingCustomer(world.phone) ? seed(customerId) : []))

/** What no loan holds yet. */
export function effectiveContracts(call: FinanceCall): Contract[] {
  const held = securing(financeBook(call))
  return contracts(call).flatMap(({ finShippingContractPledgeOptionList: all = [], ...contract }) => {
    const free = all.filter(({ pledgeId }) => !held.includes(pledgeId))
    return free.length ? [{ ...contract, finShippingContractPledgeOptionList: free }] : []
  })
}
