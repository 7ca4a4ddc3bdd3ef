// Simulates the backend's page with the map of a plot. It shows the plot's outline, or lets the user draw it corner by corner.
import { createHtmlPage } from './html'

/**
 * The second height replaces the first in browsers that know dvh, so that the bar stays visible
 * below a browser's toolbar. The bar gets its flex layout just while it is not hidden, because a
 * plain display rule would override the hidden attribute.
 */
const style = `
  body { display: flex; flex-direction: column; height: 100vh; height: 100dvh; background: #dfe8cf }
  header { padding: 12px 16px; background: #fff }
  header b { font-size: 20px }
  header p { margin: 0; color: #45454b }
  svg.map { flex: 1; width: 100%; min-height: 0; touch-action: manipulation }
  .bar:not([hidden]) { display: flex; flex-wrap: wrap; gap: 10px }
  .bar button { flex: 1 1 0; width: auto; min-width: max-content; padding: 0 14px }
  .bar .plain { border: 1px solid #94949c; background: #fff; color: #1d1d1f }`

/**
 * Drawn before the outline and dots, so it lies beneath them. It must not contain a polygon,
 * because the script takes the first one in the map as the plot's shape.
 */
const landscape = `
  <defs><pattern id="rows" width="7" height="7" patternUnits="userSpaceOnUse" patternTransform="rotate(12)">
    <rect width="7" height="7" fill="#c3d69b"/><path d="M0 3.500h7" stroke="#aec583" stroke-width="1.600"/></pattern></defs>
  <rect x="-400" y="-400" width="1200" height="1300" fill="url(#rows)"/>
  <path d="M-400 60 800 -10M-400 420 800 372M20 -400 62 900" fill="none" stroke="#e9dfc4" stroke-width="9"/>
  <path d="M-400 452 C 60 400 240 470 800 410" fill="none" stroke="#8fbfda" stroke-width="13"/>
  <g fill="#6f9a55"><circle cx="78" cy="44" r="6"/><circle cx="94" cy="43" r="7"/><circle cx="111" cy="42" r="6"/>
    <circle cx="268" cy="372" r="7"/><circle cx="286" cy="371" r="6"/></g>`

/**
 * Corners are whole numbers in viewBox units, converted from screen positions, so they don't
 * depend on the screen size. The area formula treats one unit as a metre: a square of 100 by 100
 * gives 10000 square metres, or 15.0 mu. The absolute value makes the drawing direction
 * irrelevant. Taps are ignored until the outline has loaded and allows drawing. The undo button
 * clears all corners, and saving needs at least three. A TypeError is taken as a failed
 * connection, while other errors show their own message; both enable saving again.
 */
const script = `
  const query = new URLSearchParams(location.hash.split('?')[1])
  const token = encodeURIComponent(query.get('token') ?? '')
  const plotId = query.get('plotId')
  const map = document.querySelector('svg.map')
  const shape = map.querySelector('polygon')
  const dots = map.querySelector('.dots')
  const [note, name] = [document.querySelector('header p'), document.querySelector('header b')]
  const [undo, save] = document.querySelectorAll('.bar button')
  let corners = []
  let isSaved = true
  let canDraw = false

  const fetchData = async (path, body) => {
    const options = body && { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }
    const response = await fetch(path + (path.includes('?') ? '&' : '?') + 'token=' + token, options)
    const { code, data, message } = await response.json()
    if (code !== '10000') throw new Error(message)
    return data
  }

  /** The drawn area in mu (666.67 square metres). */
  const calculateArea = () =>
    Math.abs(corners.reduce((sum, [x, y], index) => {
      const [nextX, nextY] = corners[(index + 1) % corners.length]
      return sum + x * nextY - y * nextX
    }, 0)) / 2 / 666.67

  function render() {
    shape.setAttribute('points', corners.join(' '))
    dots.innerHTML = !canDraw ? '' : corners.map(([x, y]) => '<circle cx="' + x + '" cy="' + y + '" r="5"/>').join('')
    note.textContent = corners.length > 2
      ? '图上面积约' + calculateArea().toFixed(1) + '亩' + (isSaved ? '' : '，还没有保存')
      : '沿着地边，依次点出地块的每个角'
    undo.disabled = !corners.length
    save.disabled = isSaved || corners.length < 3
  }

  map.onclick = ({ clientX, clientY }) => {
    if (!canDraw) return
    const point = new DOMPoint(clientX, clientY).matrixTransform(map.getScreenCTM().inverse())
    corners.push([Math.round(point.x), Math.round(point.y)])
    isSaved = false
    render()
  }
  undo.onclick = () => {
    corners = []
    isSaved = false
    render()
  }
  save.onclick = async () => {
    save.disabled = true
    try {
      await fetchData('sandbox/plot-outline', { plotId, corners })
      isSaved = true
      render()
    } catch (error) {
      note.textContent = error instanceof TypeError ? '网络连接不上，请再试一次' : error.message
      save.disabled = false
    }
  }

  async function open() {
    const plots = await fetchData('land-center/api/land/farmerLand/plotInfos?farmerLandId=' + query.get('farmerLandId'))
    const index = plots.findIndex(({ id }) => id === plotId)
    name.textContent = '第' + (index + 1) + '块地' + (plots[index]?.plotArea ? ' · ' + plots[index].plotArea + '亩' : '')
    const outline = await fetchData('sandbox/plot-outline?plotId=' + plotId)
    corners = outline.corners
    canDraw = outline.canDraw
    document.querySelector('.bar').hidden = !canDraw
    render()
  }
  open().catch((error) => (note.textContent = error instanceof TypeError ? '地图没有加载出来，请返回后重试' : error.message))`

/**
 * The script finds the two bar buttons by position, first redraw and then save, so keep their
 * order. The bar starts hidden and appears once the loaded outline permits drawing. The polygon
 * has no points until then, so just the landscape is visible. With slice the map fills its whole
 * area and crops what doesn't fit, without distorting the plot.
 */
export const plotMapPage = createHtmlPage(
  '地块地图',
  `<header><b>地块地图</b><p>正在加载</p></header>
<svg class="map" viewBox="0 0 360 460" preserveAspectRatio="xMidYMid slice">${landscape}
  <polygon fill="#d80c1e44" stroke="#d80c1e" stroke-width="3" stroke-linejoin="round"/><g class="dots" fill="#d80c1e"></g>
</svg>
<div class="bar" hidden><button class="plain" disabled>重画</button><button disabled>保存地块</button></div>`,
  { style, script },
)
