// The mall of farm inputs: its goods, an order, and the way to its payment, which the app opens.
import { htmlPage } from './html'
import { products } from '../mall/mall'

const style = `
  header { position: sticky; top: 0; z-index: 1; padding: 12px 16px; background: #fff; box-shadow: 0 1px 4px rgb(0 0 0 / 8%) }
  header b { font-size: 20px }
  header p { margin: 0; color: #45454b; font-size: 15px }
  main { display: grid; gap: 12px; padding: 12px 14px 24px }
  .item { display: flex; gap: 14px; align-items: center; box-sizing: border-box; width: 100%; padding: 14px; border-radius: 14px; background: #fff; text-align: left }
  .item img, .large { flex: none; width: 72px; height: 72px }
  .item b { display: block; font-size: 18px }
  .item span { min-width: 0; color: #45454b; font-size: 15px; overflow-wrap: anywhere }
  .price { color: #d80c1e; font-weight: 700; font-size: 20px }
  .paper { width: 100%; margin: 0; box-shadow: none; border-radius: 14px }
  .item .pay { flex: none; margin-left: auto; min-height: 44px; padding: 0 18px; border-radius: 22px; background: #d80c1e; color: #fff }
  .large { display: block; width: 150px; height: 150px; margin: 0 auto 12px }
  .row { display: flex; align-items: center; justify-content: space-between; min-height: 52px; border-top: 1px solid #e6e6e9 }
  .bags button { width: 48px; height: 48px; border-radius: 50%; background: #f0f0f2; font-size: 24px }
  .bags b { display: inline-block; min-width: 56px; text-align: center; font-size: 20px }
  .back { width: 100%; height: 50px; margin-top: 10px; border: 1px solid #94949c; border-radius: 12px; background: #fff }`

const script = `
  if (location.hash.startsWith('#/qiYu')) location.replace('service.html' + location.hash)
  const products = ${JSON.stringify(products)}
  const [route, search = ''] = location.hash.split('?')
  const visit = new URLSearchParams(search)
  const token = visit.get('slientToken')
  const page = document.querySelector('main')
  const bar = document.querySelector('.bar')
  const tell = (message) => parent.postMessage([message], '*')
  const open = (route) => tell({ type: 'open', route })

  /** An element with its text and what a tap does. */
  const make = (kind, text = '', more = {}, ...children) => {
    const element = Object.assign(document.createElement(kind), { textContent: text }, more)
    element.append(...children)
    return element
  }
  const show = (main, ...actions) => {
    page.replaceChildren(...main)
    bar.replaceChildren(...actions)
    bar.hidden = !actions.length
    scrollTo(0, 0)
  }

  const place = visit.get('lat') ? '按您的位置展示附近的商品' : '没有位置信息，展示全部商品'
  document.querySelector('header p').textContent = token === '-1' ? '您还没有登录，' + place : place

  async function ask(path, body = {}) {
    const headers = { 'content-type': 'application/json', 'x-access-token': token }
    return (await fetch('../../' + path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
  }

  const paymentOf = (orderNo) => ({ timeStamp: String(Date.now()), nonceStr: orderNo, package: 'prepay_id=' + orderNo, signType: 'RSA', paySign: 'sandbox' })
  const pay = (orderNo) => open('/pages-shop/index?payDataStr=' + encodeURIComponent(encodeURIComponent(JSON.stringify(paymentOf(orderNo)))))

  /** What was ordered and isn't paid: the advance, or after it the rest. */
  async function unpaid() {
    if (token === '-1') return []
    const { data } = await ask('product-center/api/farmerGoods/order/myOrders').catch(() => ({}))
    return (data ?? []).filter(({ status }) => [1, 2, 6].includes(status))
  }

  async function home() {
    tell({ itemId: '' })
    now = home
    const waiting = await unpaid()
    if (now !== home) return
    show([...waiting.map(({ orderNo, status, advanceAmount, finalPayment, paidFinalPayment }) => make('section', '', { className: 'item' },
      make('span', '', {}, make('b', status !== 2 ? '待支付预付款 ￥' + advanceAmount : '待支付尾款 ￥' + (finalPayment - paidFinalPayment)), '订单号 ' + orderNo),
      make('button', '去支付', { className: 'pay', onclick: () => pay(status !== 2 ? orderNo : orderNo + '-rest') }))), ...products.map((item) => make('button', '', { className: 'item', onclick: () => detail(item) },
      make('img', '', { src: '/pictures/static/' + item.picture + '.svg', alt: '' }),
      make('span', '', {}, make('b', item.name), item.note, make('div', '￥' + item.price + '/袋', { className: 'price' }))))])
  }

  /** Vouchers that were earned with grain and aren't spent, the most valuable first. */
  async function askVouchers() {
    if (token === '-1') return []
    const { data } = await ask('order-center/api/mall/promotion-coupon/currentUserList', { enable: 0 }).catch(() => ({}))
    return (data ?? []).sort((one, other) => other.discount - one.discount)
  }
  let vouchers = askVouchers()
  function voucherFor(sum) {
    const line = make('b', '…')
    vouchers.then((own) => {
      const fitting = own.find(({ fullDecrement }) => sum * 100 >= fullDecrement)
      const least = Math.min(...own.map(({ fullDecrement }) => fullDecrement)) / 100
      line.textContent = fitting ? '抵扣尾款 ￥' + fitting.discount / 100 : own.length ? '满￥' + least + '可用' : '没有可用的'
    })
    return line
  }

  function detail(item, bags = 10) {
    tell({ itemId: item.id })
    now = undefined
    const change = (by) => detail(item, bags === 1 && by > 0 ? by : Math.max(1, bags + by))
    show([make('section', '', { className: 'paper' },
      make('img', '', { className: 'large', src: '/pictures/static/' + item.picture + '.svg', alt: '' }),
      make('h1', item.name), make('p', item.note),
      make('div', '', { className: 'row' }, make('span', '单价'), make('b', '￥' + item.price + '/袋', { className: 'price' })),
      make('div', '', { className: 'row' }, make('span', '总金额'), make('b', '￥' + item.price * bags, { className: 'price' })),
      make('div', '', { className: 'row' }, make('span', '其中预付款'), make('b', '￥' + item.advance * bags)),
      make('div', '', { className: 'row bags' }, make('span', '数量（袋）'), make('span', '', {},
        make('button', '−', { ariaLabel: '减少', onclick: () => change(-10) }), make('b', bags),
        make('button', '+', { ariaLabel: '增加', onclick: () => change(10) }))),
      make('div', '', { className: 'row' }, make('span', '回粮优惠券'), voucherFor(item.price * bags)),
      make('button', '返回商品列表', { className: 'back', onclick: home }))],
      make('button', '提交订单', { onclick: ({ target }) => order(item, bags, target) }))
  }

  async function order(item, bags, button) {
    if (token === '-1') return open('/pages-shop/toLogin?isLogin=false')
    button.disabled = true
    const { code, data, message } = await ask('sandbox/mall-order', { productId: item.id, bags }).catch(() => ({ message: '没有收到结果，请先返回商品列表，看看有没有待支付的订单' }))
    if (!data) {
      button.disabled = false
      if (code === '401') return open('/pages-shop/toLogin?isLogin=false')
      return alert(message)
    }
    tell({ itemId: '' })
    const { orderNo, advance, voucher } = data
    vouchers = askVouchers()
    now = async () => {
      const isOpen = (await unpaid()).some((one) => one.orderNo === orderNo && one.status !== 2)
      show([make('section', '', { className: 'paper' }, make('h1', isOpen ? '订单已提交' : '预付款已支付'), make('p', '订单号 ' + orderNo),
        make('p', (isOpen ? '需支付预付款 ￥' : '已支付预付款 ￥') + advance),
        ...(voucher ? [make('p', '回粮优惠券已抵扣尾款 ￥' + voucher)] : []), make('button', '继续逛逛', { className: 'back', onclick: home }))],
        isOpen ? make('button', '去支付', { onclick: () => pay(orderNo) }) : make('button', '查看农资订单', { onclick: () => open('/pages-shop/order/index') }))
    }
    now()
  }

  /** What depends on a payment is asked for again when the customer is back from it. */
  let now
  let away = false
  new IntersectionObserver(([{ isIntersecting }]) => {
    if (isIntersecting && away) now?.()
    away = !isIntersecting
  }).observe(document.querySelector('header'))

  const wanted = products.find(({ id }) => id === visit.get('id'))
  if (route.startsWith('#/detail') && wanted) detail(wanted)
  else home()`

export const mallPage = htmlPage('Selvane', '<header><b>Selvane</b><p></p></header><main></main><div class="bar" hidden></div>', {
  style,
  script,
})

export const mallCouponsPage = htmlPage(
  '优惠券',
  `<main><section class="item"><span><b>回粮优惠券</b>每回粮一吨可得5元，在“回粮优惠券”中领取和查看。在Selvane下单时，自动用最大的一张抵扣尾款。</span></section></main>`,
  { style },
)
