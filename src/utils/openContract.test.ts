import { beforeEach, expect, it } from 'vitest'
import { navigateTo, openRoute, reLaunch, topPage } from '@/navigation'
import { openContract } from './openContract'

const signView = '/pages-bank/esign/esign-view'
const opened = () => ({ route: topPage()!.route, query: topPage()!.query })

beforeEach(() => reLaunch('/pages-bank/protocol-list/index'))

it('leads from the file to its signature, with every value as it was, and no other way does', () => {
  const values = { id: '1700000000000000007', protocolCode: 'XY-1&type=0 +中' }
  const contract = { fileId: 'F1', signingAddress: 'https://sign.example' }
  openContract(contract, { signAt: ['/pages-bank/esign/sign-result', values], signView })
  const { route, query } = opened()
  expect([route, query.id, query.showAssignBtn]).toEqual(['/pages-contract/index', 'F1', '1'])

  openRoute(query.redirect, {}, navigateTo, 'app')
  expect(opened()).toEqual({ route: '/pages-bank/esign/sign-result', query: values })
  openRoute('/pages-bank/esign/sign-result?id=1')
  expect(opened()).toEqual({ route: '/pages-bank/serviceContract/index', query: {} })
})

it('only shows a file that is not to be signed', () => {
  openContract({ fileId: 'F1' }, { title: '协议' })
  expect(opened().query).toEqual({ id: 'F1', barTitle: '协议' })
})

it('takes the signing address where there is no file, and stays where there is neither', () => {
  const signingAddress = 'https://sign.example/?a=1&b=%2F'
  expect(openContract({ fileId: null, signingAddress }, { signView, addressKey: 'esignUrl' })).toBe(true)
  expect(opened()).toEqual({ route: signView, query: { esignUrl: signingAddress } })

  expect(openContract({ fileId: '', signingAddress: null }, { signView })).toBe(false)
  expect(opened().route).toBe(signView)
})
