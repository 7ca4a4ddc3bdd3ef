// @vitest-environment node
import { expect, test } from 'vitest'
import { add } from '@/utils/decimal'
import { runPendingSteps, callGateway, post, signIn, signAtAddress, useFixedClock } from '../../testClient'
import type { ApiResponse, TestUser } from '../../testClient'

// Takes planting loans through their life over the lender's requests and compares the status and
// amounts in the responses. Tests apply with borrow, move the simulated lender on with
// runPendingSteps, and read the result back from the application history. Contracts are signed
// with sign, which needs a loan that is waiting for a signature. Each test signs in with its own
// phone number, so their loans do not mix.
useFixedClock()

const get = async (path: string, { token = '' }: TestUser): Promise<ApiResponse> =>
  (await callGateway(`finance-platform/api/plantLoan/${path}`, { headers: { 'x-access-token': token } })).json()

/**
 * Asks for 60,000 on an area of 40, which is 1,500 per unit of area. Tests override single fields
 * to reach other results.
 */
const form = { customerId: '1', productId: '8002', creditLimit: '60000.00', planArea: '40.00', loanPurpose: '2', accountPayee: '6228' }
const borrow = (person: TestUser, more: object = {}) => post('finance-platform/api/plantLoan/creditApply/1', { ...form, ...more }, person)
/**
 * Relies on the history being sorted newest first.
 */
const fetchNewestLoan = async (person: TestUser) => (await get('applyHistory/1', person)).data[0]

/**
 * Signs one contract. The count must go from 0 to 1, so the contract appears only once signing is
 * started. As the same loan is signed twice below, a signed contract must also leave this list.
 */
async function sign(id: string, person: TestUser): Promise<void> {
  const countContracts = async () => (await post('finance-platform/finance/finLoan/getContractByStatus', { id }, person)).data.length
  expect(await countContracts()).toBe(0)
  await post('finance-platform/finance/finLoan/plantContractSign', { id }, person)
  expect(await countContracts()).toBe(1)
  await signAtAddress((await post('finance-platform/finance/finLoan/getContractSignUrl', { id }, person)).data)
}

test('a loan with guarantee passes all steps, and every response shows the same amounts', async () => {
  const person = await signIn('19932000001')
  // Taken before applying, so that the later total can be checked as this figure plus the new
  // debt.
  const debtBefore = (await get('getTotalRemainAmount/1', person)).data
  expect(await borrow(person, { productId: '8001', creditLimit: '90000.00' })).toMatchObject({
    code: 200,
    data: { dataStatus: 'FIRSTAUDITING' },
  })
  // A second application for the same product must be refused while the first is in progress.
  expect(await borrow(person, { productId: '8001' })).toMatchObject({ code: 500 })
  await runPendingSteps(person.phone)
  await runPendingSteps(person.phone)
  const { loanId } = await fetchNewestLoan(person)
  const statuses = [(await fetchNewestLoan(person)).auditStatus]
  // Two signatures by the customer, then two steps by the lender. The status is read after each,
  // so a skipped or repeated status shows up.
  for (const step of [
    () => sign(loanId, person),
    () => sign(loanId, person),
    () => runPendingSteps(person.phone),
    () => runPendingSteps(person.phone),
  ]) {
    await step()
    statuses.push((await fetchNewestLoan(person)).auditStatus)
  }
  expect(statuses).toEqual(['LOANSIGN', 'GUARANTEESIGN', 'GUARANTEEPAY', 'DISTRIBUTION', 'SUCCESS'])

  // Capital plus interest is 93,465; the interest is 3.85 percent of 90,000.
  const owed = 90_000 + 3465
  expect(await fetchNewestLoan(person)).toMatchObject({ remainTotal: owed, remainInterest: 3465, applyAmount: 90_000 })
  expect((await get('getTotalRemainAmount/1', person)).data).toBe(add(debtBefore, owed))
  expect((await get(`replyCalculate/${loanId}`, person)).data).toMatchObject({ planRepayTotal: owed, planRepayInterest: 3465 })
  // One repayment request takes two runs to finish: the first leaves 93,465 - 45,000 = 48,465 with
  // the status unchanged, the second leaves 0 and closes the loan.
  await get(`repay/${loanId}`, person)
  await runPendingSteps(person.phone)
  expect(await fetchNewestLoan(person)).toMatchObject({ auditStatus: 'SUCCESS', remainTotal: owed - 45_000 })
  await runPendingSteps(person.phone)
  expect(await fetchNewestLoan(person)).toMatchObject({ auditStatus: 'CLOSEOFF', remainTotal: 0, repayTotal: owed })
})

test('a lender with its own signing process needs no signature in the app', async () => {
  const person = await signIn('13932000003')
  expect(await borrow(person, { productId: '8010' })).toMatchObject({ code: 200 })
  const statuses = []
  // The loan gets past LOANSIGN without a call to sign. The fifth run checks that nothing more
  // happens after the payout.
  for (let step = 0; step < 5; step += 1) {
    await runPendingSteps(person.phone)
    statuses.push((await fetchNewestLoan(person)).auditStatus)
  }
  expect(statuses).toEqual(['SECONDAUDITING', 'LOANSIGN', 'DISTRIBUTION', 'SUCCESS', 'SUCCESS'])
})

// With the default area of 40, an amount of 200,000 comes to 5,000 per unit of area, above the
// 3,000 named in the sample of a refused loan.
test.each([
  ['too large an amount for the area', '13932000001', { creditLimit: '200000.00' }, 'REFUSED'],
  ['a large area', '13932000002', { planArea: '600.00' }, 'SUPPLEMENT'],
])('%s changes the first status of an application', async (_, phone, more, dataStatus) => {
  const person = await signIn(phone)
  expect((await borrow(person, more)).data.dataStatus).toBe(dataStatus)
})

test('an application can be cancelled only at its current step, and samples exist in every state', async () => {
  const person = await signIn('19932000003')
  const applications: { auditStatus: string; loanId: string }[] = (await get('applyHistory/1', person)).data
  // The samples must cover 11 different statuses, so removing one from createSamples can fail
  // here.
  expect(new Set(applications.map(({ auditStatus }) => auditStatus)).size).toBe(11)
  const { loanId } = applications.find(({ auditStatus }) => auditStatus === 'GUARANTEESIGN')!
  // The last part of the path must fit the loan's current step. The wrong value is tried first,
  // because the loan is given up after the right one.
  expect(await get(`giveUp/${loanId}/1`, person)).toMatchObject({ code: 500 })
  expect(await get(`giveUp/${loanId}/2`, person)).toMatchObject({ code: 200 })
  expect((await get('applyHistory/1', person)).data.find((loan: { loanId: string }) => loan.loanId === loanId).auditStatus).toBe('GIVEUP')
})
