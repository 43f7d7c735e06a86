import { crc32, deflateSync } from 'node:zlib'

/** A picture in a few colours; `colourAt` gives the place of each dot's colour in their list. */
export function png(
  width: number,
  height: number,
  colours: string[],
  colourAt: (x: number, y: number) => number,
): Buffer {
  const line = width + 1
  const dots = Buffer.alloc(line * height)
  for (let y = 0; y < height; y += 1) for (let x = 0; x < width; x += 1) dots[y * line + 1 + x] = colourAt(x, y)
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header[8] = 8 // bits for each dot
  header[9] = 3 // which name a colour of the list
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(colours.map((colour) => colour.slice(1)).join(''), 'hex')),
    chunk('IDAT', deflateSync(dots)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}
