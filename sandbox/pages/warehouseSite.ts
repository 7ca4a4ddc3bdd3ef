// The warehouse platform's own site, as far as the app shows it: the papers of whoever's token is in the address.
import type { GrainTransfer } from '@/api/dopra'
import { currentIdentity } from '../account'
import { ok, signInRequired } from '../core'
import type { Call } from '../core'
import { getWarehouse } from '../warehouse'
import { findPlatform } from '../warehouse/sites'
import { listLetters } from '../warehouse/transfers'
import { htmlPage } from './html'

interface Paper {
  title: string
  state: string
  lines: Record<string, string | number | undefined>
}

const letterStates: Record<number, string> = { 5: '待签署', 6: '待用印', 7: '待用印', 8: '转移中', 9: '已完成' }

const letter = ({ transferNo, status, signVariety, quantity, secondPartyName, signDate }: GrainTransfer): Paper => ({
  title: transferNo ?? '',
  state: letterStates[Number(status)],
  lines: { 品种: signVariety, 数量: `${quantity}吨`, 转让方: secondPartyName, 签订日期: signDate },
})

/** By the name that the address has for them. */
export function getWarehouseDocuments(call: Call) {
  if (!call.session) return signInRequired()
  const { idNumber } = currentIdentity(call)
  const contracts = getWarehouse(call.world).protocols.filter(({ owner, status }) => owner === idNumber && status === 10)
  return ok({
    realRightTransfer: listLetters(call.world, idNumber, [5, 6, 7, 8, 9], []).map(letter),
    contractManager: contracts.map(({ code, grain, plannedTonnes, platformId, signedOn }): Paper => ({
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

const script = `
  const [route, search] = location.hash.split('?')
  const kind = route.split('/').at(-1)
  const headers = { 'x-access-token': new URLSearchParams(search).get('token') ?? '' }
  const make = (name, text, ...children) => {
    const element = document.createElement(name)
    element.append(text, ...children)
    return element
  }
  const reply = await fetch('papers', { headers }).then((answer) => answer.json()).catch(() => ({ message: '网络连接不上，请返回后再试' }))
  const papers = reply.data?.[kind] ?? []
  document.querySelector('main').append(
    ...papers.map(({ title, state, lines }) =>
      make('section', make('h2', title, make('span', state)), ...Object.entries(lines).map(([name, value]) => make('p', make('b', name), value ?? '--')))),
    ...(papers.length ? [] : [make('section', reply.data ? '暂时没有单据' : reply.message)]),
  )`

export const warehouseSitePage = htmlPage('仓储平台', '<main><h1>仓储平台</h1></main>', { style, script })
