// The mall for farm inputs: product list, product details and orders. The app handles the payment.
import { createHtmlPage } from './html'
import { products } from '../mall/mall'

/**
 * The item class serves both sections and buttons, so it sets the full width and left alignment
 * that a button lacks by default. The zero minimum width lets the text column shrink beside the
 * picture or the pay button, and a long order number then breaks instead of pushing the button
 * out. The paper rule removes the margin and shadow of the base style, since the grid already
 * provides the gaps. Don't give the bar a display value here: it would override the hidden
 * attribute with which the script hides the bar when a view has no actions.
 */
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

/**
 * The product list is embedded as JSON when the module loads. The script joins strings with plus
 * signs, because a backtick would end this template. The token '-1' means not logged in: orders
 * and vouchers then stay empty without a request, and ordering opens the login. Bags change by ten
 * with a minimum of one: 10 minus 10 gives 1, and plus from there gives 10, not 11. Statuses 1 and
 * 6 ask for the advance, status 2 for the rest, with '-rest' added to the order number. The first
 * view must start after refreshView is declared, as both views assign it.
 */
const script = `
  if (location.hash.startsWith('#/qiYu')) location.replace('service.html' + location.hash)
  const products = ${JSON.stringify(products)}
  const [route, search = ''] = location.hash.split('?')
  const query = new URLSearchParams(search)
  const token = query.get('slientToken')
  const page = document.querySelector('main')
  const bar = document.querySelector('.bar')
  const postToApp = (message) => parent.postMessage([message], '*')
  const openInApp = (route) => postToApp({ type: 'open', route })

  const createElement = (tag, text = '', properties = {}, ...children) => {
    const element = Object.assign(document.createElement(tag), { textContent: text }, properties)
    element.append(...children)
    return element
  }
  const render = (main, ...actions) => {
    page.replaceChildren(...main)
    bar.replaceChildren(...actions)
    bar.hidden = !actions.length
    scrollTo(0, 0)
  }

  const locationNote = query.get('lat') ? '按您的位置展示附近的商品' : '没有位置信息，展示全部商品'
  document.querySelector('header p').textContent = token === '-1' ? '您还没有登录，' + locationNote : locationNote

  async function post(path, body = {}) {
    const headers = { 'content-type': 'application/json', 'x-access-token': token }
    return (await fetch('../../' + path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
  }

  const createPayment = (orderNo) => ({ timeStamp: String(Date.now()), nonceStr: orderNo, package: 'prepay_id=' + orderNo, signType: 'RSA', paySign: 'sandbox' })
  const pay = (orderNo) => openInApp('/pages-shop/index?payDataStr=' + encodeURIComponent(encodeURIComponent(JSON.stringify(createPayment(orderNo)))))

  /** Orders whose advance payment or final payment is still open. */
  async function fetchUnpaidOrders() {
    if (token === '-1') return []
    const { data } = await post('product-center/api/farmerGoods/order/myOrders').catch(() => ({}))
    return (data ?? []).filter(({ status }) => [1, 2, 6].includes(status))
  }

  async function showProducts() {
    postToApp({ itemId: '' })
    refreshView = showProducts
    const unpaidOrders = await fetchUnpaidOrders()
    if (refreshView !== showProducts) return
    render([...unpaidOrders.map(({ orderNo, status, advanceAmount, finalPayment, paidFinalPayment }) => createElement('section', '', { className: 'item' },
      createElement('span', '', {}, createElement('b', status !== 2 ? '待支付预付款 ￥' + advanceAmount : '待支付尾款 ￥' + (finalPayment - paidFinalPayment)), '订单号 ' + orderNo),
      createElement('button', '去支付', { className: 'pay', onclick: () => pay(status !== 2 ? orderNo : orderNo + '-rest') }))), ...products.map((item) => createElement('button', '', { className: 'item', onclick: () => showProduct(item) },
      createElement('img', '', { src: '/pictures/static/' + item.picture + '.svg', alt: '' }),
      createElement('span', '', {}, createElement('b', item.name), item.note, createElement('div', '￥' + item.price + '/袋', { className: 'price' }))))])
  }

  /** The user's unused vouchers, the most valuable first. */
  async function fetchVouchers() {
    if (token === '-1') return []
    const { data } = await post('order-center/api/mall/promotion-coupon/currentUserList', { enable: 0 }).catch(() => ({}))
    return (data ?? []).sort((first, second) => second.discount - first.discount)
  }
  let vouchers = fetchVouchers()
  function createVoucherLine(sum) {
    const line = createElement('b', '…')
    vouchers.then((unused) => {
      const voucher = unused.find(({ fullDecrement }) => sum * 100 >= fullDecrement)
      const minimum = Math.min(...unused.map(({ fullDecrement }) => fullDecrement)) / 100
      line.textContent = voucher ? '抵扣尾款 ￥' + voucher.discount / 100 : unused.length ? '满￥' + minimum + '可用' : '没有可用的'
    })
    return line
  }

  function showProduct(item, bags = 10) {
    postToApp({ itemId: item.id })
    refreshView = undefined
    const changeBags = (difference) => showProduct(item, bags === 1 && difference > 0 ? difference : Math.max(1, bags + difference))
    render([createElement('section', '', { className: 'paper' },
      createElement('img', '', { className: 'large', src: '/pictures/static/' + item.picture + '.svg', alt: '' }),
      createElement('h1', item.name), createElement('p', item.note),
      createElement('div', '', { className: 'row' }, createElement('span', '单价'), createElement('b', '￥' + item.price + '/袋', { className: 'price' })),
      createElement('div', '', { className: 'row' }, createElement('span', '总金额'), createElement('b', '￥' + item.price * bags, { className: 'price' })),
      createElement('div', '', { className: 'row' }, createElement('span', '其中预付款'), createElement('b', '￥' + item.advance * bags)),
      createElement('div', '', { className: 'row bags' }, createElement('span', '数量（袋）'), createElement('span', '', {},
        createElement('button', '−', { ariaLabel: '减少', onclick: () => changeBags(-10) }), createElement('b', bags),
        createElement('button', '+', { ariaLabel: '增加', onclick: () => changeBags(10) }))),
      createElement('div', '', { className: 'row' }, createElement('span', '回粮优惠券'), createVoucherLine(item.price * bags)),
      createElement('button', '返回商品列表', { className: 'back', onclick: showProducts }))],
      createElement('button', '提交订单', { onclick: ({ target }) => submitOrder(item, bags, target) }))
  }

  async function submitOrder(item, bags, button) {
    if (token === '-1') return openInApp('/pages-shop/toLogin?isLogin=false')
    button.disabled = true
    const { code, data, message } = await post('sandbox/mall-order', { productId: item.id, bags }).catch(() => ({ message: '没有收到结果，请先返回商品列表，看看有没有待支付的订单' }))
    if (!data) {
      button.disabled = false
      if (code === '401') return openInApp('/pages-shop/toLogin?isLogin=false')
      return alert(message)
    }
    postToApp({ itemId: '' })
    const { orderNo, advance, voucher } = data
    vouchers = fetchVouchers()
    refreshView = async () => {
      const isOpen = (await fetchUnpaidOrders()).some((order) => order.orderNo === orderNo && order.status !== 2)
      render([createElement('section', '', { className: 'paper' }, createElement('h1', isOpen ? '订单已提交' : '预付款已支付'), createElement('p', '订单号 ' + orderNo),
        createElement('p', (isOpen ? '需支付预付款 ￥' : '已支付预付款 ￥') + advance),
        ...(voucher ? [createElement('p', '回粮优惠券已抵扣尾款 ￥' + voucher)] : []), createElement('button', '继续逛逛', { className: 'back', onclick: showProducts }))],
        isOpen ? createElement('button', '去支付', { onclick: () => pay(orderNo) }) : createElement('button', '查看农资订单', { onclick: () => openInApp('/pages-shop/order/index') }))
    }
    refreshView()
  }

  /** Renders the current view again. Called when the user returns from the payment. */
  let refreshView
  let isAway = false
  new IntersectionObserver(([{ isIntersecting }]) => {
    if (isIntersecting && isAway) refreshView?.()
    isAway = !isIntersecting
  }).observe(document.querySelector('header'))

  const linkedProduct = products.find(({ id }) => id === query.get('id'))
  if (route.startsWith('#/detail') && linkedProduct) showProduct(linkedProduct)
  else showProducts()`

/**
 * The script fills the empty header paragraph, main and bar, so these elements must exist. The
 * function in refreshView marks the current view. The product list sets it before waiting for the
 * orders and compares it afterwards, so a late answer can't replace a product opened meanwhile. A
 * product view clears it, which keeps the chosen bags when the user comes back. After an order it
 * fetches the unpaid orders again and switches from paying to the order list once the advance is
 * no longer open. The sticky header stays in view while scrolling, so its disappearance tells the
 * observer that the page itself was hidden.
 */
export const mallPage = createHtmlPage('Selvane', '<header><b>Selvane</b><p></p></header><main></main><div class="bar" hidden></div>', {
  style,
  script,
})

/**
 * Static text without a script. What it says about the largest voucher matches the preview on the
 * product view: vouchers are sorted by falling discount, and the first whose minimum is reached is
 * taken. Voucher amounts are in hundredths of a yuan, the order sum in yuan. With a sum of 300,
 * compared as 30000, a voucher with minimum 20000 and discount 1000 applies and shows ￥10. With a
 * sum of 150 it doesn't, and the line names the lowest minimum, ￥200. Change this text together
 * with that selection.
 */
export const mallCouponsPage = createHtmlPage(
  '优惠券',
  `<main><section class="item"><span><b>回粮优惠券</b>每回粮一吨玉米可得5元，在“回粮优惠券”中领取和查看。在Selvane下单时，自动用最大的一张抵扣尾款。</span></section></main>`,
  { style },
)
