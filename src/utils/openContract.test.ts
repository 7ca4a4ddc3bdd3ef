/*
 * Opens contracts through the navigation module and then reads the route and query of the top
 * page. Each test begins with a relaunch on the protocol list, and later steps of a test build on
 * the page that the earlier ones opened.
 */
import { beforeEach, expect, it } from 'vitest'
import { navigateTo, openRoute, reLaunch, topPage } from '@/navigation'
import { openContract } from './openContract'

const urlSigningPage = '/pages-bank/esign/esign-view'
const openedPage = () => ({ route: topPage()!.route, query: topPage()!.query })

beforeEach(() => reLaunch('/pages-bank/protocol-list/index'))

it('opens the signing page from the contract file with unchanged query values, and only from there', () => {
  // The id has more digits than a number can hold exactly, and `&`, `=`, the space and `+` would
  // split or change the query if `redirect` were nested without encoding.
  const signingQuery = { id: '1700000000000000007', protocolCode: 'XY-1&type=0 +中' }
  const contract = { fileId: 'F1', signingUrl: 'https://sign.example' }
  openContract(contract, { fileSigningPage: ['/pages-bank/esign/sign-result', signingQuery], urlSigningPage })
  const { route, query } = openedPage()
  expect([route, query.id, query.showAssignBtn]).toEqual(['/pages-contract/index', 'F1', '1'])

  openRoute(query.redirect, {}, navigateTo, 'app')
  expect(openedPage()).toEqual({ route: '/pages-bank/esign/sign-result', query: signingQuery })
  // Without the 'app' argument, the same signing route ends on the service contract page, and its
  // query is dropped.
  openRoute('/pages-bank/esign/sign-result?id=1')
  expect(openedPage()).toEqual({ route: '/pages-bank/serviceContract/index', query: {} })
})

it('opens a file without a sign button if there is nothing to sign', () => {
  openContract({ fileId: 'F1' }, { title: '协议' })
  expect(openedPage().query).toEqual({ id: 'F1', barTitle: '协议' })
})

it('opens the signing address if there is no file, and returns false if there is neither', () => {
  // `%2F` has to arrive as it is: decoding once too often would turn it into a slash.
  const signingUrl = 'https://sign.example/?a=1&b=%2F'
  expect(openContract({ fileId: null, signingUrl }, { urlSigningPage, signingUrlField: 'esignUrl' })).toBe(true)
  expect(openedPage()).toEqual({ route: urlSigningPage, query: { esignUrl: signingUrl } })

  expect(openContract({ fileId: '', signingUrl: null }, { urlSigningPage })).toBe(false)
  // The call that returned false opened nothing, so the page from the first call is still on top.
  expect(openedPage().route).toBe(urlSigningPage)
})
