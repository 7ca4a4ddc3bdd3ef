// The price line itself, with the parts of the chart library that it needs. Loaded when a chart is shown.
import { LineChart } from 'echarts/charts'
import { GridComponent, TooltipComponent } from 'echarts/components'
import { graphic, init, use } from 'echarts/core'
import { SVGRenderer } from 'echarts/renderers'
import { date } from '@/utils/format'
import { priceRange } from './daySeries'
import type { DayPrice } from './daySeries'

// The core of ECharts draws nothing by itself: a chart type, component or renderer has to be
// registered here before an option can use it.
use([LineChart, GridComponent, TooltipComponent, SVGRenderer])

const BRAND = '#d80c1e'
const INK = '#3a3a3e'

const priceText = (price: number) => price.toFixed(4)

/**
 * Binds a chart to `element`, which should be in the document by now, because its font is read
 * here. Nothing is drawn until `draw` is called, and `draw` can be repeated with new prices. The
 * caller has to call `dispose` before dropping the element, or ECharts keeps the instance.
 */
export function createChart(element: HTMLElement, isHome: boolean) {
  const chart = init(element)
  // ECharts doesn't inherit the font of the page. Options are merged, so this one survives the
  // later calls in `draw`.
  chart.setOption({ textStyle: { fontFamily: getComputedStyle(element).fontFamily } })
  return {
    draw(series: DayPrice[]) {
      // ECharts doesn't notice by itself that the element has a new size.
      chart.resize()
      chart.setOption(optionsFor(series, isHome))
    },
    dispose: () => chart.dispose(),
  }
}

function optionsFor(series: DayPrice[], isHome: boolean) {
  // Prices from 1.21 to 1.2456 give an axis from 1.14 to 1.3, so there is a line every 0.04 and a
  // label at 1.14, 1.22 and 1.30. An empty series gives 0 to 1.
  const [min, max] = priceRange(series)
  const last = series.length - 1
  // Up to four prices get no label in the middle, as 0 only repeats the first index. Five prices
  // give last = 4 and middle = 2.
  const middle = last > 3 ? Math.floor(last / 2) : 0
  return {
    grid: { left: 0, right: 12, top: 44, bottom: 0 },
    tooltip: {
      trigger: 'axis',
      // Above the line, where the finger doesn't cover it.
      position: ([x]: number[], _: unknown, __: unknown, ___: unknown, { contentSize, viewSize }: TooltipSizes) => [
        Math.min(Math.max(0, x - contentSize[0] / 2), viewSize[0] - contentSize[0]),
        0,
      ],
      // With the trigger 'axis', ECharts passes an array with an entry per line, and there is one
      // line here. The index leads back to the full time of the price.
      formatter: ([{ dataIndex }]: { dataIndex: number }[]) => tooltipFor(series[dataIndex]),
      axisPointer: { lineStyle: { color: INK, width: 2, type: 'solid' } },
      backgroundColor: 'rgba(0, 0, 0, 0.8)',
      borderWidth: 0,
      borderRadius: 8,
      padding: [6, 12],
      transitionDuration: 0,
    },
    xAxis: {
      type: 'category',
      data: series.map(({ time }) => date(time, 'MM-DD HH:mm')),
      axisTick: { show: false },
      axisLine: { lineStyle: { color: '#b9b9bf', width: 2 } },
      axisLabel: {
        color: INK,
        fontSize: 16,
        interval: (index: number) => index === 0 || index === middle || index === last,
        hideOverlap: true,
        textMargin: [0, 4],
        // Uses the index because the category text is already formatted and has no year.
        formatter: (_: string, index: number) => date(series[index].time, 'M月D日'),
      },
    },
    yAxis: {
      type: 'value',
      min,
      max,
      interval: (max - min) / 4,
      axisLabel: { color: INK, fontSize: 16, formatter: (value: number, index: number) => (index % 2 ? '' : priceText(value)) },
      splitLine: { lineStyle: { color: '#dededf', type: isHome ? 'solid' : [4, 4] } },
    },
    series: [
      {
        name: '挂牌价',
        type: 'line',
        data: series.map(({ price }, index) => (index === last ? { value: price, ...lastPoint(price, last) } : price)),
        symbol: isHome ? 'triangle' : 'emptyTriangle',
        symbolSize: 9,
        showAllSymbol: true,
        itemStyle: { color: BRAND },
        lineStyle: { width: 4 },
        areaStyle: {
          opacity: isHome ? 1 : 0.5,
          color: new graphic.LinearGradient(0, 0, 0, 1, [
            { offset: 0, color: 'rgba(216, 12, 30, 0.3)' },
            { offset: 1, color: 'rgba(216, 12, 30, 0.02)' },
          ]),
        },
      },
    ],
  }
}

/**
 * Width and height in pixels, as ECharts passes them to `position`. A tooltip 100 wide in a chart
 * 300 wide, touched at x = 280, would start at 230 and is held at 200, so that it doesn't stick
 * out.
 */
interface TooltipSizes {
  contentSize: [number, number]
  viewSize: [number, number]
}

/** The newest price is the one that counts. */
const lastPoint = (price: number, index: number) => ({
  symbol: 'circle',
  symbolSize: 14,
  label: {
    show: true,
    formatter: priceText(price),
    position: 'top',
    distance: 8,
    align: index ? 'right' : 'center',
    offset: index ? [12, 0] : [0, 0],
    color: BRAND,
    fontSize: 24,
    fontWeight: 'bold',
    // A falling line would run through it.
    textBorderColor: '#fff',
    textBorderWidth: 4,
  },
})

/**
 * Returns an element instead of an HTML string, so the values are inserted as plain text and the
 * look comes from the class.
 */
function tooltipFor({ time, price }: DayPrice): HTMLElement {
  const box = document.createElement('div')
  box.className = 'price-chart__tip'
  const figure = document.createElement('strong')
  figure.textContent = priceText(price)
  box.append(date(time, 'M月D日 HH:mm'), figure)
  return box
}
