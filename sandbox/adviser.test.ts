// @vitest-environment node
import { expect, test } from 'vitest'
import { advance, call, post, signIn, useSandbox } from './testClient'

useSandbox()

test('whoever waits for an adviser gets one, and keeps the one whom they bind before', async () => {
  const adviserOf = async ({ token = '' }) =>
    (await (await call('bff-farmer/app/counselor/current', { headers: { 'x-access-token': token } })).json()).data?.username
  const [waiting, binding] = [await signIn('13911110051'), await signIn('13911110052')]
  expect([await adviserOf(waiting), await adviserOf(binding)]).toEqual([undefined, undefined])
  await post('bff-farmer/app/counselor/bind', { consultantId: '1002' }, binding)
  for (const { phone } of [waiting, binding]) await advance(phone)
  expect([await adviserOf(waiting), await adviserOf(binding)]).toEqual(['李建国', '王秀兰'])
})
