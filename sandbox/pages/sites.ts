// Sample pages of other companies' websites, to which articles and menus link.
import { createHtmlPage, createNoticeHtml } from './html'

const white = 'body { background: #fff }'

export const farmingStationPage = createHtmlPage(
  '秋整地，深翻还是深松？',
  `<main class="paper" style="box-shadow:none">
  <h1>秋整地，深翻还是深松？</h1>
  <p class="note">县农业技术推广站</p>
  <p>两种办法都是为了打破犁底层，让根扎得深、雨水存得住，但费用和用处不一样。</p>
  <h2>什么地适合深翻</h2>
  <p>秸秆多、草籽多、连种几年没有动过的地。翻深25到30厘米，把秸秆埋到下层，来年出苗齐。三年翻一次就够。</p>
  <h2>什么地适合深松</h2>
  <p>岗地、沙土地和春天爱旱的地。只松不翻，土不乱层，跑墒少，每亩比深翻省油。</p>
  <h2>什么时候干</h2>
  <p>收完粮到封冻前。抓一把土握成团，落地能散开，正是时候；粘成泥条的，晾两天再下地。</p>
</main>`,
  { style: white },
)

/** An insurer's website. Its button asks the app to open the insurer's mini-program. */
export const insurancePage = createHtmlPage(
  '农业保险',
  `<main class="paper" style="box-shadow:none">
  <h1>种植保险</h1>
  <p>旱、涝、风、雹、早霜造成减产的，按保单赔付。玉米、大豆、水稻都可以投保。</p>
  <h2>投保要准备什么</h2>
  <p>身份证、银行卡，还有土地承包或流转的凭证。一家几块地可以一次办完。</p>
  <h2>出了灾怎么办</h2>
  <p>先拍照，四十八小时内报案。查勘员到地里看过之前，请不要毁种改种。</p>
</main>
<div class="bar"><button>去投保</button></div>`,
  { style: white, script: "document.querySelector('button').onclick = () => parent.postMessage({ isOpenYGBX: 1 }, '*')" },
)

/** The page that a shared article opens for people without the app. */
export const sharedArticlePage = createHtmlPage(
  'Tillmora资讯',
  `<main class="paper" style="box-shadow:none"><h1></h1><div></div></main>
<div class="bar"><button>在Tillmora中打开</button></div>`,
  {
    style: `${white} img { width: 100% }`,
    script: `
  const search = location.hash.split('?')[1]
  document.querySelector('button').onclick = () => location.assign('/#/pages-home/detail?' + search)
  const query = new URLSearchParams(search)
  const body = JSON.stringify({ id: query.get('linkInfoId') || query.get('id'), realId: query.get('detailId'), status: 1 })
  const headers = { 'content-type': 'application/json' }
  const response = await fetch('cms-admin/api/app/info/getInfoById', { method: 'POST', headers, body })
  const { data, message } = await response.json()
  document.querySelector('h1').textContent = data?.conTitle ?? message
  document.querySelector('main div').innerHTML = data?.jumpNewText ?? ''`,
  },
)

/** The gateway's start page. Redirects links to a shared article or to the map of a plot. */
export const gatewayPage = createHtmlPage('Tillmora', createNoticeHtml('Tillmora', '这个网页在试用环境里没有内容，请返回Tillmora。'), {
  script: `
  const pages = { newsDetail: 'article.html', drawBlocks: 'plot-map.html' }
  const page = pages[location.hash.split(/[/?]/)[2]]
  if (page) location.replace(page + location.hash)`,
})
