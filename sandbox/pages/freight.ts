// The freight site. The user finds a truck for a booked sale, and follows it to the depot.
import type { BookedSale, Truck } from '../trade/records'
import { escapeHtml, createHtmlPage, createPlaceholderPage } from './html'

/**
 * Added after the base style, so these rules win where the specificity is equal. The line right
 * after a section's heading is large and bold, which fits the number plate; the :not(.note) part
 * keeps the date and depot line of the booking small.
 */
const style = `
  main { padding: 12px 14px 24px }
  section { margin-bottom: 12px; padding: 16px; border-radius: 14px; background: #fff }
  section > p:last-child { margin: 0 }
  h2 { margin: 0 0 10px }
  h2 + p:not(.note) { font-size: 20px; font-weight: 700 }
  section button { display: block; width: 100%; margin-top: 10px; padding: 12px 14px; border: 1px solid #94949c; border-radius: 12px; background: #fff; text-align: left }
  section button b { font-size: 19px }
  label { display: block; margin-top: 12px }
  input { display: block; width: 100%; height: 48px; padding: 0 14px; border: 1px solid #94949c; border-radius: 12px; font: inherit }
  li { padding: 4px 0; color: #6d6d73 }
  li.done { color: #1d1d1f; font-weight: 600 }
  ol { margin: 0; padding-left: 1.4em }
  .error { margin: 0; color: #c10a1a; text-align: center }`

/**
 * Runs on each variant of the page. Without the search form there are no truck buttons either, and
 * the optional call skips the submit handler. A click on a truck copies each key of its JSON into
 * the input of the same name, so the keys and the input names must match. After code 10000 the
 * page reloads and the server renders it anew; a failed request leaves result undefined and shows
 * the network message.
 */
const script = `
  const form = document.querySelector('form')
  for (const truck of document.querySelectorAll('[data-truck]')) {
    truck.onclick = () => {
      for (const [name, value] of Object.entries(JSON.parse(truck.dataset.truck))) form[name].value = value
      form.scrollIntoView({ block: 'end' })
    }
  }
  form?.addEventListener('submit', async (event) => {
    event.preventDefault()
    const body = JSON.stringify(Object.fromEntries(new FormData(form)))
    const response = await fetch(location.href, { method: 'POST', headers: { 'content-type': 'application/json' }, body }).catch(() => undefined)
    const result = await response?.json()
    if (result?.code === '10000') return location.reload()
    document.querySelector('.error').textContent = result?.message ?? '网络连接不上，请再试一次'
  })`

const nearbyTrucks: (Truck & { distance: number; price: number })[] = [
  { plate: '黑M2G518', driver: '刘树林', phone: '13904550118', distance: 6, price: 38 },
  { plate: '黑A8R164', driver: '赵永贵', phone: '13904550264', distance: 11, price: 36 },
  { plate: '黑L7K306', driver: '孙立军', phone: '13904550306', distance: 19, price: 35 },
]

/**
 * Distance and price are split off because the form has no inputs for them, and the click handler
 * would fail on such a key. The JSON is escaped to fit in a quoted attribute; the browser decodes
 * it before the script parses it.
 */
const createTruckOffer = ({
  distance,
  price,
  ...truck
}: (typeof nearbyTrucks)[number]) => `<button data-truck="${escapeHtml(JSON.stringify(truck))}">
    <b>${truck.plate}</b>　${truck.driver}<br><span class="note">离您${distance}公里，运费每吨${price}元</span>
  </button>`

/**
 * Typing the name as a key of Truck keeps the inputs in step with the offers' JSON and the posted
 * body. The attributes go in as raw HTML, so pass constants.
 */
const createInputField = (name: keyof Truck, label: string, attributes = '') =>
  `<label>${label}<input name="${name}" required ${attributes}></label>`

/**
 * Built once when the module loads and shared by all bookings. The offers stand outside the form,
 * so choosing one fills the inputs without submitting.
 */
const truckSearch = `<section><h2>附近的车</h2>${nearbyTrucks.map(createTruckOffer).join('')}</section>
  <form>
    <section>
      <h2>车辆信息</h2>
      ${createInputField('plate', '车牌号', 'maxlength="8"')}${createInputField('driver', '司机姓名', 'maxlength="20"')}${createInputField('phone', '司机电话', 'inputmode="tel" maxlength="11"')}
    </section>
    <div class="bar"><button>确定用车</button><p class="error"></p></div>
  </form>`

function createProgressSteps({ bookStatus, completeFlag }: BookedSale): string {
  const hasArrived = completeFlag === 2
  // The first step is done by definition, as this list is rendered for a booking with a truck.
  // With bookStatus 6 and completeFlag 1 the second step is done too, but not the third.
  const steps = { 已指派车辆: true, 到达库点: hasArrived || bookStatus === 6, 卸粮完成: hasArrived }
  return `<ol>${Object.entries(steps)
    .map(([step, done]) => `<li${done ? ' class="done"' : ''}>${step}</li>`)
    .join('')}</ol>`
}

const createTruckSection = (booking: BookedSale, { plate, driver, phone }: Truck) =>
  `<section><h2>送粮车辆</h2><p>${escapeHtml(plate)}</p><p>${escapeHtml(driver)}　${escapeHtml(phone)}</p>${createProgressSteps(booking)}</section>`

const noTruckSection = '<section><p>这次送粮没有通过平台用车。</p></section>'

export function createFreightPage(booking?: BookedSale) {
  if (!booking)
    return createPlaceholderPage(
      '运力撮合平台',
      '找车、看运输进度，请返回首页，点“送粮预约单”，再点“运输详情”。送粮的司机，行程在首页的“我的预约”里。',
    )
  const { grainCategoryDesc = '', grainWeight, warehouseName, pickupStartDate, truck, completeFlag } = booking
  // The first ten characters hold the date, so '2030-05-01 08:00:00' becomes '2030-05-01'.
  const bookingSection = `<section><h2>${escapeHtml(grainCategoryDesc)} ${grainWeight}吨</h2><p class="note">${escapeHtml(pickupStartDate.slice(0, 10))}送到${escapeHtml(warehouseName)}</p></section>`
  // The order matters: an assigned truck is shown whatever the flag says, and the search appears
  // just for a booking without a truck whose completeFlag is 1.
  const truckContent = truck ? createTruckSection(booking, truck) : completeFlag === 1 ? truckSearch : noTruckSection
  return createHtmlPage('运力撮合平台', `<main>${bookingSection}${truckContent}</main>`, { style, script })
}
