// @vitest-environment node
import { expect, test } from 'vitest'
import { runPendingSteps, callGateway, post, signIn, signAtAddress, useFixedClock } from '../../testClient'
import type { ApiResponse, TestUser } from '../../testClient'

useFixedClock()

const get = async (path: string, { token = '' }: TestUser): Promise<ApiResponse> =>
  (await callGateway(`finance-platform/api/plantLoan/${path}`, { headers: { 'x-access-token': token } })).json()

const form = { customerId: '1', productId: '8002', creditLimit: '60000.00', planArea: '40.00', loanPurpose: '2', accountPayee: '6228' }
const borrow = (person: TestUser, more: object = {}) => post('finance-platform/api/plantLoan/creditApply/1', { ...form, ...more }, person)
const newest = async (person: TestUser) => (await get('applyHistory/1', person)).data[0]

async function sign(id: string, person: TestUser): Promise<void> {
  const contracts = async () => (await post('finance-platform/finance/finLoan/getContractByStatus', { id }, person)).data.length
  expect(await contracts()).toBe(0)
  await post('finance-platform/finance/finLoan/plantContractSign', { id }, person)
  expect(await contracts()).toBe(1)
  await signAtAddress((await post('finance-platform/finance/finLoan/getContractSignUrl', { id }, person)).data)
}

test('a guaranteed loan is examined, signed twice, paid for, paid out and repaid, and its sums are the same everywhere', async () => {
  const person = await signIn('19932000001')
  const before = (await get('getTotalRemainAmount/1', person)).data
  expect(await borrow(person, { productId: '8001', creditLimit: '90000.00' })).toMatchObject({
    code: 200,
    data: { dataStatus: 'FIRSTAUDITING' },
  })
  expect(await borrow(person, { productId: '8001' })).toMatchObject({ code: 500 })
  await runPendingSteps(person.phone)
  await runPendingSteps(person.phone)
  const { loanId } = await newest(person)
  const seen = [(await newest(person)).auditStatus]
  for (const step of [
    () => sign(loanId, person),
    () => sign(loanId, person),
    () => runPendingSteps(person.phone),
    () => runPendingSteps(person.phone),
  ]) {
    await step()
    seen.push((await newest(person)).auditStatus)
  }
  expect(seen).toEqual(['LOANSIGN', 'GUARANTEESIGN', 'GUARANTEEPAY', 'DISTRIBUTION', 'SUCCESS'])

  const owed = 90_000 + 3465
  expect(await newest(person)).toMatchObject({ remainTotal: owed, remainInterest: 3465, applyAmount: 90_000 })
  expect((await get('getTotalRemainAmount/1', person)).data).toBe(before + owed)
  expect((await get(`replyCalculate/${loanId}`, person)).data).toMatchObject({ planRepayTotal: owed, planRepayInterest: 3465 })
  await get(`repay/${loanId}`, person)
  await runPendingSteps(person.phone)
  expect(await newest(person)).toMatchObject({ auditStatus: 'SUCCESS', remainTotal: owed - 45_000 })
  await runPendingSteps(person.phone)
  expect(await newest(person)).toMatchObject({ auditStatus: 'CLOSEOFF', remainTotal: 0, repayTotal: owed })
})

test('a lender with its own channels has the loan signed there', async () => {
  const person = await signIn('13932000003')
  expect(await borrow(person, { productId: '8010' })).toMatchObject({ code: 200 })
  const seen = []
  for (let step = 0; step < 5; step += 1) {
    await runPendingSteps(person.phone)
    seen.push((await newest(person)).auditStatus)
  }
  expect(seen).toEqual(['SECONDAUDITING', 'LOANSIGN', 'DISTRIBUTION', 'SUCCESS', 'SUCCESS'])
})

test.each([
  ['more than the land carries', '13932000001', { creditLimit: '200000.00' }, 'REFUSED'],
  ['a large area', '13932000002', { planArea: '600.00' }, 'SUPPLEMENT'],
])('%s isn’t simply reviewed', async (_, phone, more, dataStatus) => {
  const person = await signIn(phone)
  expect((await borrow(person, more)).data.dataStatus).toBe(dataStatus)
})

test('an application is given up only at the step where it stands, and old customers have one in every state', async () => {
  const person = await signIn('19932000003')
  const all: { auditStatus: string; loanId: string }[] = (await get('applyHistory/1', person)).data
  expect(new Set(all.map(({ auditStatus }) => auditStatus)).size).toBe(11)
  const { loanId } = all.find(({ auditStatus }) => auditStatus === 'GUARANTEESIGN')!
  expect(await get(`giveUp/${loanId}/1`, person)).toMatchObject({ code: 500 })
  expect(await get(`giveUp/${loanId}/2`, person)).toMatchObject({ code: 200 })
  expect((await get('applyHistory/1', person)).data.find((one: { loanId: string }) => one.loanId === loanId).auditStatus).toBe('GIVEUP')
})
