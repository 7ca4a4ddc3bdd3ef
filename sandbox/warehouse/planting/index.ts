// The planting loans of whoever is signed in. Old customers begin with one in every state that pages show; enterprises have none.
import { bankAccountNumber, isExistingCustomer, perIdentity } from '../../account'
import { day } from '../../core'
import type { World } from '../../core'
import type { FinanceCall } from '../finance/book'
import { payOut, repay } from '../finance/steps'
import { offerOf, offers } from './products'
import type { PlantingOffer } from './products'
import { addContract, ended, goOn, newPlantingLoan } from './steps'
import type { PlantingLoan } from './steps'

/** The newest first. */
export const plantingLoans = perIdentity((identity, world): PlantingLoan[] =>
  identity.type === 1 && isExistingCustomer(world.phone) ? seed(world, bankAccountNumber(identity)) : [],
)

/** By the loan's id or the application's. */
export const plantingLoanOf = (call: FinanceCall, id: unknown) =>
  plantingLoans(call).find((loan) => [loan.id, loan.creditId].includes(String(id)))

const lastOn = (loans: PlantingLoan[], product: PlantingOffer) => loans.find((loan) => loan.product === product)

/** What the customer has to do comes first, then what is on offer, then what is under way. */
const urgency = ['OVERDUE', 'SUCCESS', 'LOANSIGN', 'GUARANTEESIGN', 'GUARANTEEPAY', 'offer']
const rank = (loan?: PlantingLoan) => {
  const place = urgency.indexOf(loan && !ended.includes(loan.status) ? loan.status : 'offer')
  return place < 0 ? urgency.length : place
}

export const offersFor = (loans: PlantingLoan[]) =>
  offers
    .map((product) => ({ product, loan: lastOn(loans, product) }))
    .sort((one, other) => rank(one.loan) - rank(other.loan) || (other.loan?.changedAt ?? '').localeCompare(one.loan?.changedAt ?? ''))

const ago = (days: number) => `${day(-days)} 09:12:00`

function seed(world: World, accountPayee: string): PlantingLoan[] {
  const form = { accountPayee }
  const loan = (productId: string, capital: number, status: string, daysAgo: number, fields: Partial<PlantingLoan> = {}) =>
    newPlantingLoan(offerOf(productId)!, capital, {
      status,
      form,
      appliedAt: ago(daysAgo),
      changedAt: ago(Math.max(0, daysAgo - 2)),
      ...fields,
    })

  function granted(
    productId: string,
    capital: number,
    status: string,
    daysAgo: number,
    signed: ('借款合同' | '担保合同')[] = [],
  ): PlantingLoan {
    const one = loan(productId, capital, status, daysAgo, { granted: true, replyCapital: capital })
    for (const kind of signed) addContract(world, one, kind, 'SIGNATURE_COMPLETED')
    return one
  }
  function paid(productId: string, capital: number, daysAgo: number, months?: number): PlantingLoan {
    const one = granted(productId, capital, 'DISTRIBUTION', daysAgo + 4)
    one.months = months ?? one.months
    addContract(world, one, '借款合同', 'SIGNATURE_COMPLETED')
    payOut(one, day(-daysAgo))
    one.changedAt = ago(daysAgo)
    return one
  }

  const dueSoon = paid('8009', 80_000, 86, 3)
  repay(world, dueSoon, 30_000, ago(20))
  const closed = paid('8001', 100_000, 400)
  repay(world, closed, 1_000_000, ago(52))
  const loans = [
    loan('8003', 120_000, 'SUPPLEMENT', 3, { planArea: 620 }),
    loan('8004', 150_000, 'SECONDAUDITING', 4, { planArea: 180 }),
    granted('8005', 60_000, 'LOANSIGN', 6),
    granted('8006', 90_000, 'GUARANTEESIGN', 8, ['借款合同']),
    granted('8007', 200_000, 'GUARANTEEPAY', 9, ['借款合同', '担保合同']),
    granted('8008', 40_000, 'DISTRIBUTION', 5, ['借款合同']),
    dueSoon,
    paid('8010', 50_000, 40),
    paid('8011', 36_000, 97, 3),
    closed,
    loan('8002', 200_000, 'REFUSED', 380, { planArea: 45, opinion: '申请金额超过计划种植面积可以借的金额（每亩3000元）' }),
    granted('8005', 50_000, 'GIVEUP', 370),
  ]
  for (const one of loans) goOn(world, one)
  return loans.sort((one, other) => (one.appliedAt < other.appliedAt ? 1 : -1))
}
