// Draws the app icons and the launch screen for Android and iOS from icon.svg.
import { readFileSync } from 'node:fs'
import { crc32, deflateSync } from 'node:zlib'
import { initWasm, Resvg } from '@resvg/resvg-wasm'
import { brand, ground } from './settings.mjs'

const icon = readFileSync(new URL('icon.svg', import.meta.url), 'utf8')
const [mark] = icon.match(/<g id="mark">.*<\/g>/s)

await initWasm(readFileSync(new URL(import.meta.resolve('@resvg/resvg-wasm/index_bg.wasm'))))

const draw = (svg, width) => new Resvg(svg, { fitTo: { mode: 'width', value: width } }).render()

/** Returns a square SVG with `content` in its centre. `content` is 512 wide, and takes `share` of the width. */
function inTheMiddle(content, share, background = 'none') {
  const side = 512 / share
  const edge = (side - 512) / 2
  return `
    <svg xmlns="http://www.w3.org/2000/svg" viewBox="${-edge} ${-edge} ${side} ${side}">
      <rect x="${-edge}" y="${-edge}" width="${side}" height="${side}" fill="${background}"/>${content}
    </svg>`
}

/** Android crops icons to a shape that depends on the phone's vendor. Only the centre is always visible. */
export const foreground = () => draw(inTheMiddle(mark, 0.56), 432).asPng()
/** Has square corners, because iOS rounds them. */
export const iosIcon = () => opaquePng(draw(icon, 1024))

export const launchScreen = () => {
  const rounded = `<rect width="512" height="512" rx="112" fill="${brand}"/>${mark}`
  return opaquePng(draw(inTheMiddle(rounded, 0.12, ground), 2732))
}

/** The App Store rejects icons with an alpha channel, even if every pixel is opaque. */
function opaquePng({ width, height, pixels }) {
  const rows = Buffer.alloc(height * (1 + width * 3))
  for (let y = 0, to = 0; y < height; y++) {
    to++
    for (let x = 0; x < width; x++, to += 3) rows.set(pixels.subarray((y * width + x) * 4, (y * width + x) * 4 + 3), to)
  }
  const head = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0])
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const length = Buffer.alloc(4)
  const sum = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  sum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, sum])
}
