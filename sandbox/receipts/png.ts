import { crc32, deflateSync } from 'node:zlib'

/** A picture in black and white; `dark` tells of each dot whether there is ink. */
export function png(width: number, height: number, dark: (x: number, y: number) => boolean): Buffer {
  const line = Math.ceil(width / 8) + 1
  const dots = Buffer.alloc(line * height, 0xff)
  for (let y = 0; y < height; y += 1) {
    dots[y * line] = 0
    for (let x = 0; x < width; x += 1) if (dark(x, y)) dots[y * line + 1 + (x >> 3)]! &= ~(0x80 >> (x & 7))
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header[8] = 1 // bit for each dot
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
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
