// Measures the app as on an ordinary phone: with a slow network (1.6 Mbit/s, 150 ms) and the CPU slowed down four times.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { cacheFolder, findBrowser, installPackages, root } from './prepare.mjs'

installPackages()
const { chromium } = await import('playwright-core')
const { build, preview } = await import('vite')

const outDir = cacheFolder('bench')
await build({ root, logLevel: 'error', build: { outDir, emptyOutDir: true } })

/** Compresses scripts and styles like a production server. Vite's preview server doesn't. */
const compressionPlugin = {
  name: 'compression',
  configurePreviewServer(server) {
    server.middlewares.use((request, response, next) => {
      const type = { js: 'text/javascript', css: 'text/css' }[request.url.split('.').pop()]
      if (!request.url.startsWith('/assets/') || !type) return next()
      const body = gzipSync(readFileSync(join(outDir, request.url)), { level: 9 })
      response.writeHead(200, { 'content-type': type, 'content-encoding': 'gzip', 'cache-control': 'max-age=600' }).end(body)
    })
  },
}
const server = await preview({ root, logLevel: 'error', build: { outDir }, preview: { port: 0 }, plugins: [compressionPlugin] })
const address = `http://localhost:${server.httpServer.address().port}/`

const browser = await chromium.launch({ executablePath: findBrowser() || undefined })

async function openPhone({ slowNetwork }) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    reducedMotion: 'reduce',
  })
  const page = await context.newPage()
  const devTools = await context.newCDPSession(page)
  if (slowNetwork) {
    await devTools.send('Network.enable')
    await devTools.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 150,
      downloadThroughput: 200_000,
      uploadThroughput: 93_750,
    })
  }
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  return { context, page, devTools }
}

const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]
const results = []
/** `isAdvisory`: the value depends on the machine, so exceeding the limit isn't a failure. */
const addResult = (label, value, unit, limit, isAdvisory = false) => results.push({ label, value, unit, limit, isAdvisory })

/** Opens the app. Returns after how many milliseconds the first screen can be used. */
async function startApp(page) {
  await page.goto(address, { waitUntil: 'commit' })
  // `data-usable` is set when the menus react to taps. waitForFunction checks in every frame, waitForSelector only twice a second.
  await page.waitForFunction(() => document.querySelector('[data-usable]'))
  return page.evaluate(() => new Promise((resolve) => setTimeout(() => resolve(performance.now()))))
}

/** Runs a fixed task that doesn't use the app. Returns how many milliseconds it takes. */
function layOutParagraphs() {
  const begin = performance.now()
  for (let round = 0; round < 10; round++) {
    document.body.innerHTML = '<p><b>1</b> text</p>'.repeat(1000)
    document.body.getBoundingClientRect()
  }
  return performance.now() - begin
}

// Measures how long it takes until the first screen can be used, and how much the phone downloads for it.
const startTimes = []
const startsPerTask = []
let downloadedBytes = 0
for (let round = 0; round < 5; round++) {
  const { context, page } = await openPhone({ slowNetwork: true })
  const files = new Set()
  page.on('request', (request) => {
    const { pathname } = new URL(request.url())
    if (/^\/assets\/.*\.(js|css)$/.test(pathname)) files.add(pathname)
  })
  startTimes.push(await startApp(page))
  downloadedBytes = [...files].reduce((sum, file) => sum + gzipSync(readFileSync(join(outDir, file)), { level: 9 }).length, 0)
  await context.close()

  // Compares the start without the slow network with a fixed task, because a slow machine slows down both.
  const phone = await openPhone({ slowNetwork: false })
  const taskTime = await phone.page.evaluate(layOutParagraphs)
  startsPerTask.push((await startApp(phone.page)) / taskTime)
  await phone.context.close()
}
addResult('script and style of the home tab', downloadedBytes / 1000, 'kB', 105)
addResult('home tab usable after', median(startTimes) / 1000, 's', 2, true)
addResult('start without network ÷ fixed task', median(startsPerTask), '', 1.6)

// Opens and closes pages whose files are already loaded.
const { page, devTools } = await openPhone({ slowNetwork: false })
await page.goto(address)
await page.waitForSelector('[data-usable]')

const ROUTES = [
  '/platforms/app-plus/login',
  '/pages-agreement/qualify-info',
  '/platforms/app-plus/editPwd',
  '/pages-home/moreFun',
  '/pages-adviser/index',
]
const openAndLeave = (route) =>
  page.evaluate(async (route) => {
    const getTopPage = () => document.querySelector('.page--top')
    const waitUntil = async (isDrawn) => {
      while (!isDrawn()) await new Promise(requestAnimationFrame)
    }
    // Like a user, wait before opening the next page. The requests of the current page finish in this time.
    await new Promise((resolve) => setTimeout(resolve, 400))
    const begin = performance.now()
    location.hash = route
    const hasContent = () => getTopPage().querySelector('.van-pull-refresh__track > :not(.van-pull-refresh__head)')
    await waitUntil(() => getTopPage()?.dataset.route === route && hasContent())
    const time = performance.now() - begin
    history.back()
    await waitUntil(() => getTopPage()?.dataset.route === '/pages/home/index')
    return time
  }, route)

async function memory() {
  await devTools.send('HeapProfiler.collectGarbage')
  await devTools.send('Performance.enable')
  const { metrics } = await devTools.send('Performance.getMetrics')
  const value = (name) => metrics.find((metric) => metric.name === name).value
  return { heap: value('JSHeapUsedSize') / 1e6, nodes: value('Nodes') }
}

// Opens all pages several times first, so that compiled code and caches don't count as growth.
for (let round = 0; round < 8; round++) for (const route of ROUTES) await openAndLeave(route)
const before = await memory()
// Compares with an empty page, because a busy machine slows down both.
const pageTimes = []
const emptyPageTimes = []
for (let round = 0; round < 10; round++) {
  for (const route of ROUTES) {
    pageTimes.push(await openAndLeave(route))
    emptyPageTimes.push(await openAndLeave('/nothing'))
  }
}
const after = await memory()
addResult('a page opens in', median(pageTimes), 'ms', 100, true)
addResult('which is so many times an empty page', median(pageTimes) / median(emptyPageTimes), '', 2)
addResult('memory more after 100 pages', after.heap - before.heap, 'MB', 0.5)
addResult('elements more after 100 pages', after.nodes - before.nodes, '', 200)

// Opens the page with the autumn orders of a seller who has sixty contracts, and scrolls down.
const AUTUMN_ORDERS_ROUTE = '/pages-autumn-order/autumn-order/index'
const seller = await openPhone({ slowNetwork: false })
const postUserApi = async (path, data) =>
  (await (await seller.page.request.post(`${address}gw/user-base/api/external-user/${path}`, { data })).json()).data
const login = await postUserApi('login/pwd', { mobile: '19960000000', password: 'Tillmora1' })
const session = {
  authorizedInfo: { ...login, token: '' },
  externalUserTypeCode: 1,
  ...(await postUserApi('login/customerPersonal', login)),
}
await seller.page.addInitScript((storedValues) => {
  for (const [key, value] of Object.entries(storedValues)) localStorage.setItem(key, JSON.stringify(value))
}, session)
await seller.page.goto(address)
await seller.page.waitForSelector('[data-usable]')
const openingTimes = []
const frameTimes = []
for (let round = 0; round < 6; round++) {
  const measured = await seller.page.evaluate(async (route) => {
    const frame = () => new Promise(requestAnimationFrame)
    const cards = () => document.querySelectorAll('.page--top .contract-card').length
    await new Promise((resolve) => setTimeout(resolve, 400))
    const begin = performance.now()
    location.hash = route
    while (!cards()) await frame()
    const openingTime = performance.now() - begin
    while (cards() < 60) await frame()
    const scroller = document.querySelector('.page--top .page__scroll')
    const frameTimes = []
    for (let last = await frame(); frameTimes.length < 200;) {
      scroller.scrollTop += 100
      const now = await frame()
      frameTimes.push(now - last)
      last = now
    }
    history.back()
    while (cards()) await frame()
    return { openingTime, frameTimes }
  }, AUTUMN_ORDERS_ROUTE)
  // The first round includes loading the page's files.
  if (round) openingTimes.push(measured.openingTime)
  if (round) frameTimes.push(...measured.frameTimes)
}
addResult('sixty contracts open in', median(openingTimes), 'ms', 400)
addResult('of the frames scrolling them are late', (frameTimes.filter((time) => time > 34).length / frameTimes.length) * 100, '%', 5)

const getSymbol = ({ value, limit, isAdvisory }) => (value <= limit ? '✓' : isAdvisory ? '–' : '✗')
for (const result of results) {
  const { label, value, unit, limit, isAdvisory } = result
  const figure = value.toFixed(unit === 'ms' || value > 100 ? 0 : 2).padStart(8)
  console.log(
    `${getSymbol(result)} ${label.padEnd(38)} ${figure} ${unit.padEnd(3)} at most ${limit}${isAdvisory ? ' on a fast, idle machine' : ''}`,
  )
}
process.exitCode = results.some((result) => getSymbol(result) === '✗') ? 1 : 0
await browser.close()
await server.close()
process.exit()
