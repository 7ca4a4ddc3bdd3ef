// Planting loans (种植贷) of the signed-in person. Existing customers have a sample in every state that pages show; companies have none.
import { getBankAccountNumber, isExistingCustomer, createOncePerIdentity } from '../../account'
import { getDateFromToday } from '../../core'
import type { Caller, User } from '../../core'
import { payOut, repay } from '../finance/steps'
import { findOffer, offers } from './products'
import type { PlantingOffer } from './products'
import { addContract, endedStatuses, resumeProgress, createPlantingLoan } from './steps'
import type { PlantingLoan } from './steps'

/** The planting loans of the signed-in person, newest first. */
export const getPlantingLoans = createOncePerIdentity((identity, user): PlantingLoan[] =>
  identity.type === 1 && isExistingCustomer(user) ? createSamples(user, getBankAccountNumber(identity)) : [],
)

/** Finds a planting loan by its own id, or by the id of its application. */
export const findPlantingLoan = (caller: Caller, id: unknown) =>
  getPlantingLoans(caller).find((loan) => [loan.id, loan.creditId].includes(String(id)))

/**
 * Returns the first match, which is the latest loan only while the list is sorted newest first.
 * Products are compared by reference, so both sides must come from the same offers.
 */
const findLatestLoan = (loans: PlantingLoan[], product: PlantingOffer) => loans.find((loan) => loan.product === product)

/** Order of the products: first loans that need an action of the customer, then new offers, then loans in progress. */
const statusOrder = ['OVERDUE', 'SUCCESS', 'LOANSIGN', 'GUARANTEESIGN', 'GUARANTEEPAY', 'offer']
/**
 * A product without a loan, or whose latest loan has ended, ranks as an offer (5). A status
 * missing from the list, such as DISTRIBUTION, gives index -1 and so ranks last (6).
 */
const getRank = (loan?: PlantingLoan) => {
  const index = statusOrder.indexOf(loan && !endedStatuses.includes(loan.status) ? loan.status : 'offer')
  return index < 0 ? statusOrder.length : index
}

/**
 * Sorts the new array made by map, so offers keeps its own order. Within a rank the latest change
 * comes first; products without a loan compare as equal and stay in their given order.
 */
export const listOffers = (loans: PlantingLoan[]) =>
  offers
    .map((product) => ({ product, loan: findLatestLoan(loans, product) }))
    .sort(
      (first, second) =>
        getRank(first.loan) - getRank(second.loan) || (second.loan?.changedAt ?? '').localeCompare(first.loan?.changedAt ?? ''),
    )

const getTimeAgo = (days: number) => `${getDateFromToday(-days)} 09:12:00`

function createSamples(user: User, accountPayee: string): PlantingLoan[] {
  const form = { accountPayee }
  // The change is dated two days after the application but not later than today: 3 days ago gives
  // 1 day ago. The extra fields come last and can override any of these values.
  const createSampleLoan = (productId: string, capital: number, status: string, daysAgo: number, fields: Partial<PlantingLoan> = {}) =>
    createPlantingLoan(findOffer(productId)!, capital, {
      status,
      form,
      appliedAt: getTimeAgo(daysAgo),
      changedAt: getTimeAgo(Math.max(0, daysAgo - 2)),
      ...fields,
    })

  function createGrantedLoan(
    productId: string,
    capital: number,
    status: string,
    daysAgo: number,
    signedContracts: ('借款合同' | '担保合同')[] = [],
  ): PlantingLoan {
    // Grants the full amount applied for, so capital and replyCapital are equal.
    const newLoan = createSampleLoan(productId, capital, status, daysAgo, { isGranted: true, replyCapital: capital })
    for (const kind of signedContracts) addContract(user, newLoan, kind, 'SIGNATURE_COMPLETED')
    return newLoan
  }
  function createPaidLoan(productId: string, capital: number, daysAgo: number, months?: number): PlantingLoan {
    // Applies four days before the payout: 86 days ago for the payout means 90 for the
    // application.
    const newLoan = createGrantedLoan(productId, capital, 'DISTRIBUTION', daysAgo + 4)
    // Set before the contract is added and the money paid out, so that both steps find the final
    // term.
    newLoan.months = months ?? newLoan.months
    addContract(user, newLoan, '借款合同', 'SIGNATURE_COMPLETED')
    payOut(newLoan, getDateFromToday(-daysAgo))
    newLoan.changedAt = getTimeAgo(daysAgo)
    return newLoan
  }

  // Three months have at least 89 days, so this loan is still within its term after 86. Product
  // 8011 below was paid out 97 days ago and is past its three months.
  const loanDueSoon = createPaidLoan('8009', 80_000, 86, 3)
  repay(user, loanDueSoon, 30_000, getTimeAgo(20))
  const repaidLoan = createPaidLoan('8001', 100_000, 400)
  // Far more than the 100,000 borrowed, so the interest need not be worked out here.
  repay(user, repaidLoan, 1_000_000, getTimeAgo(52))
  const loans = [
    createSampleLoan('8003', 120_000, 'SUPPLEMENT', 3, { planArea: 620 }),
    createSampleLoan('8004', 150_000, 'SECONDAUDITING', 4, { planArea: 180 }),
    createGrantedLoan('8005', 60_000, 'LOANSIGN', 6),
    createGrantedLoan('8006', 90_000, 'GUARANTEESIGN', 8, ['借款合同']),
    createGrantedLoan('8007', 200_000, 'GUARANTEEPAY', 9, ['借款合同', '担保合同']),
    createGrantedLoan('8008', 40_000, 'DISTRIBUTION', 5, ['借款合同']),
    loanDueSoon,
    createPaidLoan('8010', 50_000, 40),
    createPaidLoan('8011', 36_000, 97, 3),
    repaidLoan,
    createSampleLoan('8002', 200_000, 'REFUSED', 380, {
      planArea: 45,
      reviewComment: '申请金额超过计划种植面积可以借的金额（每亩3000元）',
    }),
    createGrantedLoan('8005', 50_000, 'GIVEUP', 370),
  ]
  for (const sample of loans) resumeProgress(user, sample)
  // The application days all differ, from 3 to 404 days ago. Product 8005 occurs twice, and this
  // order makes findLatestLoan return the one to be signed, not the one given up.
  return loans.sort((first, second) => (first.appliedAt < second.appliedAt ? 1 : -1))
}
