// Creates the QR code that a driver shows at the depot's gate. The text can have up to 26 letters and digits.
import { crc32, deflateSync } from 'node:zlib'

/**
 * A code with 25 cells per side is version 2. It has room for 44 bytes: 28 for data and 16 for
 * correction.
 */
const SIZE = 25
const DATA_BYTES = 28
const CORRECTION_BYTES = 16
/** The format field of a QR code with medium error correction and mask 0. */
const FORMAT_BITS = 0b101010000010010

// ---- error correction ----

const powers = [1]
// Powers of 2 in the field of 256 elements that QR codes calculate with. A value above 255 is
// reduced with 0x11d: after 128 comes 256 ^ 0x11d = 29. The 255 entries are all different, so
// `indexOf` works as a logarithm.
for (let index = 1; index < 255; index++) powers.push((powers[index - 1] << 1) ^ (powers[index - 1] & 128 ? 0x11d : 0))
/**
 * Adds logarithms: 2 × 128 gives index 1 + 7 = 8, which is 29. Zero has no logarithm and is
 * handled first.
 */
const multiply = (first: number, second: number) => (first && second ? powers[(powers.indexOf(first) + powers.indexOf(second)) % 255] : 0)

function calculateCorrectionBytes(data: number[]): number[] {
  let divisor = [1]
  // Multiplies the divisor by one more factor in each round: [1], [1, 1], [1, 3, 2] and so on, up
  // to 17 coefficients.
  for (let degree = 0; degree < CORRECTION_BYTES; degree++) {
    const shifted = [...divisor, 0]
    divisor = shifted.map((value, index) => value ^ multiply(index ? divisor[index - 1] : 0, powers[degree]))
  }
  const remainder = [...data, ...Array<number>(CORRECTION_BYTES).fill(0)]
  for (let start = 0; start < data.length; start++) {
    // The divisor starts with 1, so this step turns `remainder[start]` into 0. The factor must be
    // read before the loop overwrites it.
    const factor = remainder[start]
    divisor.forEach((value, index) => (remainder[start + index] ^= multiply(value, factor)))
  }
  return remainder.slice(data.length)
}

function encodeBits(text: string): number[] {
  const toBits = (value: number, length: number) => [...value.toString(2).padStart(length, '0')].map(Number)
  // Mode 4 means bytes, then come the length, the text and four closing zeros. The length counts
  // characters, so each must be a single byte. With 26 characters this makes 4 + 8 + 208 + 4 = 224
  // bits, exactly 28 bytes.
  const message = [...toBits(4, 4), ...toBits(text.length, 8), ...[...Buffer.from(text)].flatMap((byte) => toBits(byte, 8)), 0, 0, 0, 0]
  const data = Array.from({ length: Math.ceil(message.length / 8) }, (_, index) =>
    parseInt(
      message
        .slice(index * 8, index * 8 + 8)
        .join('')
        .padEnd(8, '0'),
      2,
    ),
  )
  // Fills the free bytes with 0xec and 0x11 in turn, since 0xec ^ 0xfd = 0x11.
  for (let filler = 0xec; data.length < DATA_BYTES; filler ^= 0xfd) data.push(filler)
  return [...data.slice(0, DATA_BYTES), ...calculateCorrectionBytes(data.slice(0, DATA_BYTES))].flatMap((byte) => toBits(byte, 8))
}

// ---- the picture ----

/** Creates the cells that are the same in all QR codes of this size. Cells for the data stay undefined. */
function createFixedPatterns(): (boolean | undefined)[][] {
  const cells = Array.from({ length: SIZE }, () => Array<boolean | undefined>(SIZE).fill(undefined))
  // The dotted lines between the corner squares, by which a scanner counts the cells.
  for (let index = 8; index < SIZE - 8; index++) cells[6][index] = cells[index][6] = index % 2 === 0
  // Colours each cell by its ring around the centre, and cuts off what lies outside the picture.
  // With light rings 2 and 4, a corner square has a dark core, a light ring, a dark ring and a
  // light border.
  const drawSquare = (row: number, column: number, radius: number, lightRings: number[]) => {
    for (let y = Math.max(0, row - radius); y <= Math.min(SIZE - 1, row + radius); y++) {
      for (let x = Math.max(0, column - radius); x <= Math.min(SIZE - 1, column + radius); x++) {
        cells[y][x] = !lightRings.includes(Math.max(Math.abs(y - row), Math.abs(x - column)))
      }
    }
  }
  drawSquare(3, 3, 4, [2, 4])
  drawSquare(3, SIZE - 4, 4, [2, 4])
  drawSquare(SIZE - 4, 3, 4, [2, 4])
  drawSquare(18, 18, 2, [1])
  // Writes the 15 format bits twice, so that one copy can be damaged. The first copy jumps over
  // row 6 and column 6, which hold the dotted lines.
  for (let index = 0; index < 15; index++) {
    const dark = !!((FORMAT_BITS >> index) & 1)
    if (index < 8) {
      cells[index < 6 ? index : index + 1][8] = dark
      cells[8][SIZE - 1 - index] = dark
    } else {
      cells[8][index === 8 ? 7 : 14 - index] = dark
      cells[SIZE - 15 + index][8] = dark
    }
  }
  // This cell is dark in every QR code. It must be set here, or it would take a data bit.
  cells[SIZE - 8][8] = true
  return cells
}

function createQrCells(text: string): boolean[][] {
  const cells = createFixedPatterns()
  const bits = encodeBits(text)
  let upwards = true
  // Fills pairs of columns from the right, alternately upwards and downwards. After columns 8 and
  // 7 it continues at 5, because column 6 holds a dotted line.
  for (let right = SIZE - 1; right > 0; right -= right === 8 ? 3 : 2, upwards = !upwards) {
    for (let step = 0; step < SIZE; step++) {
      const row = upwards ? SIZE - 1 - step : step
      for (const column of [right, right - 1]) {
        // `??=` takes a bit only for a cell that is still undefined, so the fixed patterns must be
        // complete before. Mask 0 inverts the cells whose row plus column is even. The 352 bits
        // leave 7 of the 359 free cells, which count as 0.
        cells[row][column] ??= !!(bits.shift() ?? 0) !== ((row + column) % 2 === 0)
      }
    }
  }
  return cells as boolean[][]
}

/** Creates a PNG picture. `scale` is the width of a cell in pixels, `margin` the width of the white border in cells. */
export function createQrPicture(text: string, scale = 16, margin = 4): Buffer {
  const width = (SIZE + 2 * margin) * scale
  const cells = createQrCells(text)
  const rows = Array.from({ length: SIZE + 2 * margin }, (_, y) => {
    // A PNG row starts with its filter type, here 0 for none. The pixels start white.
    const row = Buffer.alloc(1 + width, 255).fill(0, 0, 1)
    // In the margin `cells[y - margin]` is undefined, so the row stays white. By default, the
    // first cell of a row covers bytes 65 to 80.
    cells[y - margin]?.forEach((dark, x) => dark && row.fill(0, 1 + (x + margin) * scale, 1 + (x + margin + 1) * scale))
    return Array<Buffer>(scale).fill(row)
  })
  const createChunk = (type: string, data: Buffer) => {
    const body = Buffer.concat([Buffer.from(type), data])
    const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
    // The length counts only the data, while the checksum also covers the type.
    length.writeUInt32BE(data.length)
    sum.writeUInt32BE(crc32(body))
    return Buffer.concat([length, body, sum])
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(width, 4)
  // Eight bits per pixel. The zeros that follow mean greyscale, so one byte is one pixel.
  header[8] = 8
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    createChunk('IHDR', header),
    createChunk('IDAT', deflateSync(Buffer.concat(rows.flat()))),
    createChunk('IEND', Buffer.alloc(0)),
  ])
}
