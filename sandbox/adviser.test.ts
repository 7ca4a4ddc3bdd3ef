// @vitest-environment node
import { expect, test } from 'vitest'
import { runPendingSteps, callGateway, post, signIn, useFixedClock } from './testClient'

useFixedClock()

test('a new user is assigned an adviser, unless they chose one before', async () => {
  const fetchAdviser = async ({ token = '' }) =>
    (await (await callGateway('bff-farmer/app/counselor/current', { headers: { 'x-access-token': token } })).json()).data?.username
  const [waiting, binding] = [await signIn('13911110051'), await signIn('13911110052')]
  // Both phone numbers start with 139, so neither user has an adviser yet. These requests are also
  // what schedules the automatic assignment for each of them.
  expect([await fetchAdviser(waiting), await fetchAdviser(binding)]).toEqual([undefined, undefined])
  await post('bff-farmer/app/counselor/bind', { consultantId: '1002' }, binding)
  // Runs both scheduled assignments. The second user's must change nothing, because the bind
  // request has already stored adviser 1002.
  for (const { phone } of [waiting, binding]) await runPendingSteps(phone)
  expect([await fetchAdviser(waiting), await fetchAdviser(binding)]).toEqual(['李建国', '王秀兰'])
})
