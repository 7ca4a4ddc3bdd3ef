// The code that a driver shows at the gate: at most 26 letters and digits, as a picture.
import { crc32, deflateSync } from 'node:zlib'

const SIZE = 25
const DATA = 28
const CHECKS = 16
/** "Medium correction, first mask", as it stands beside the corners. */
const FORMAT = 0b101010000010010

// ---- the numbers by which a scanner repairs what it can't read ----

const power = [1]
for (let index = 1; index < 255; index++) power.push((power[index - 1] << 1) ^ (power[index - 1] & 128 ? 0x11d : 0))
const times = (one: number, other: number) => (one && other ? power[(power.indexOf(one) + power.indexOf(other)) % 255] : 0)

function checksOf(data: number[]): number[] {
  let divisor = [1]
  for (let degree = 0; degree < CHECKS; degree++) {
    const shifted = [...divisor, 0]
    divisor = shifted.map((value, index) => value ^ times(index ? divisor[index - 1] : 0, power[degree]))
  }
  const rest = [...data, ...Array<number>(CHECKS).fill(0)]
  for (let start = 0; start < data.length; start++) {
    const factor = rest[start]
    divisor.forEach((value, index) => (rest[start + index] ^= times(value, factor)))
  }
  return rest.slice(data.length)
}

function bitsOf(text: string): number[] {
  const bits = (value: number, length: number) => [...value.toString(2).padStart(length, '0')].map(Number)
  const message = [...bits(4, 4), ...bits(text.length, 8), ...[...Buffer.from(text)].flatMap((byte) => bits(byte, 8)), 0, 0, 0, 0]
  const data = Array.from({ length: Math.ceil(message.length / 8) }, (_, index) =>
    parseInt(
      message
        .slice(index * 8, index * 8 + 8)
        .join('')
        .padEnd(8, '0'),
      2,
    ),
  )
  for (let filler = 0xec; data.length < DATA; filler ^= 0xfd) data.push(filler)
  return [...data.slice(0, DATA), ...checksOf(data.slice(0, DATA))].flatMap((byte) => bits(byte, 8))
}

// ---- the picture ----

/** What every such code has in common; the rest is free for the text. */
function frame(): (boolean | undefined)[][] {
  const cells = Array.from({ length: SIZE }, () => Array<boolean | undefined>(SIZE).fill(undefined))
  for (let index = 8; index < SIZE - 8; index++) cells[6][index] = cells[index][6] = index % 2 === 0
  const square = (row: number, column: number, reach: number, light: number[]) => {
    for (let y = Math.max(0, row - reach); y <= Math.min(SIZE - 1, row + reach); y++) {
      for (let x = Math.max(0, column - reach); x <= Math.min(SIZE - 1, column + reach); x++) {
        cells[y][x] = !light.includes(Math.max(Math.abs(y - row), Math.abs(x - column)))
      }
    }
  }
  square(3, 3, 4, [2, 4])
  square(3, SIZE - 4, 4, [2, 4])
  square(SIZE - 4, 3, 4, [2, 4])
  square(18, 18, 2, [1])
  for (let index = 0; index < 15; index++) {
    const dark = !!((FORMAT >> index) & 1)
    if (index < 8) {
      cells[index < 6 ? index : index + 1][8] = dark
      cells[8][SIZE - 1 - index] = dark
    } else {
      cells[8][index === 8 ? 7 : 14 - index] = dark
      cells[SIZE - 15 + index][8] = dark
    }
  }
  cells[SIZE - 8][8] = true
  return cells
}

function qrCells(text: string): boolean[][] {
  const cells = frame()
  const bits = bitsOf(text)
  let upwards = true
  for (let right = SIZE - 1; right > 0; right -= right === 8 ? 3 : 2, upwards = !upwards) {
    for (let step = 0; step < SIZE; step++) {
      const row = upwards ? SIZE - 1 - step : step
      for (const column of [right, right - 1]) {
        cells[row][column] ??= !!(bits.shift() ?? 0) !== ((row + column) % 2 === 0)
      }
    }
  }
  return cells as boolean[][]
}

/** A PNG, large enough for a whole screen. */
export function qrPicture(text: string, scale = 16, margin = 4): Buffer {
  const width = (SIZE + 2 * margin) * scale
  const cells = qrCells(text)
  const rows = Array.from({ length: SIZE + 2 * margin }, (_, y) => {
    const row = Buffer.alloc(1 + width, 255).fill(0, 0, 1)
    cells[y - margin]?.forEach((dark, x) => dark && row.fill(0, 1 + (x + margin) * scale, 1 + (x + margin + 1) * scale))
    return Array<Buffer>(scale).fill(row)
  })
  const chunk = (type: string, data: Buffer) => {
    const body = Buffer.concat([Buffer.from(type), data])
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
    length.writeUInt32BE(data.length)
    sum.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, sum])
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(width, 4)
  header[8] = 8
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.concat(rows.flat()))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}
