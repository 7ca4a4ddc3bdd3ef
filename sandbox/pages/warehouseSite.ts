// The warehouse platform's site. It shows the documents of the user whose token is in the address.
import type { GrainTransfer } from '@/api/dopra'
import { getCurrentIdentity } from '../account'
import { ok, refuseWithoutSignIn } from '../core'
import type { ApiRequest } from '../core'
import { getWarehouse } from '../warehouse'
import { findPlatform } from '../warehouse/sites'
import { listLetters } from '../warehouse/transfers'
import { createHtmlPage } from './html'

/**
 * Letters and contracts both take this form, so the page's script can draw them with the same
 * code. The keys of `lines` are the labels on the page, in the order in which they are written.
 */
interface WarehouseDocument {
  title: string
  state: string
  lines: Record<string, string | number | undefined>
}

/**
 * The keys are the same numbers that `getWarehouseDocuments` passes to `listLetters`. A number
 * added there needs a text here, or the document has no state.
 */
const letterStates: Record<number, string> = { 5: '待签署', 6: '待用印', 7: '待用印', 8: '转移中', 9: '已完成' }

const toLetterDocument = ({ transferNo, status, signVariety, quantity, secondPartyName, signDate }: GrainTransfer): WarehouseDocument => ({
  title: transferNo ?? '',
  state: letterStates[Number(status)],
  lines: { 品种: signVariety, 数量: `${quantity}吨`, 转让方: secondPartyName, 签订日期: signDate },
})

/** The user's documents, grouped by the page name in the site's address. */
export function getWarehouseDocuments(request: ApiRequest) {
  if (!request.session) return refuseWithoutSignIn()
  const { idNumber } = getCurrentIdentity(request)
  // Compares the owner too, because the user's warehouse can hold agreements under another
  // identity number. Status 10 is the one shown as 生效中.
  const contracts = getWarehouse(request.user).agreements.filter(({ ownerId, status }) => ownerId === idNumber && status === 10)
  // The page's script looks up these keys by the last part of the route, so a renamed key would
  // leave that page without documents.
  return ok({
    realRightTransfer: listLetters(request.user, idNumber, [5, 6, 7, 8, 9], []).map(toLetterDocument),
    contractManager: contracts.map(({ code, grain, plannedTonnes, platformId, signedOn }): WarehouseDocument => ({
      title: code,
      state: '生效中',
      lines: { 品种: grain, 计划数量: `${plannedTonnes}吨`, 仓储方: findPlatform(platformId)?.name, 签订日期: signedOn },
    })),
  })
}

const style = `
  main { padding: 14px }
  section { margin-bottom: 12px; padding: 14px 16px; border-radius: 14px; background: #fff }
  h2 { display: flex; flex-wrap: wrap; justify-content: space-between; gap: 0 10px; margin: 0 0 6px }
  h2 span { color: #8a5a00; font-weight: 400; font-size: 16px }
  section p { display: flex; flex-wrap: wrap; justify-content: space-between; gap: 0 12px; margin: 0 }
  p b { font-weight: 400; color: #45454b }`

/**
 * For `#/x/contractManager?token=abc`, `kind` is `contractManager` and the token is `abc`.
 * Browsers don't send the part after `#`, so the token travels in a header. The `await` outside a
 * function needs a module script. An empty list shows 暂时没有单据 if the request succeeded, and
 * otherwise the error's message.
 */
const script = `
  const [route, search] = location.hash.split('?')
  const kind = route.split('/').at(-1)
  const headers = { 'x-access-token': new URLSearchParams(search).get('token') ?? '' }
  const createElement = (tag, text, ...children) => {
    const element = document.createElement(tag)
    element.append(text, ...children)
    return element
  }
  const result = await fetch('papers', { headers }).then((response) => response.json()).catch(() => ({ message: '网络连接不上，请返回后再试' }))
  const documents = result.data?.[kind] ?? []
  document.querySelector('main').append(
    ...documents.map(({ title, state, lines }) =>
      createElement('section', createElement('h2', title, createElement('span', state)), ...Object.entries(lines).map(([name, value]) => createElement('p', createElement('b', name), value ?? '--')))),
    ...(documents.length ? [] : [createElement('section', result.data ? '暂时没有单据' : result.message)]),
  )`

/**
 * The heading is visible during loading, and the script appends the sections below it.
 */
export const warehouseSitePage = createHtmlPage('仓储平台', '<main><h1>仓储平台</h1></main>', { style, script })
