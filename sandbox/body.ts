/** A picture or document that came with a multipart request. */
export interface Upload {
  name: string
  type: string
  bytes: Buffer
}

export interface Body {
  // biome-ignore lint/suspicious/noExplicitAny: whatever the client sends
  fields: any
  uploads: Record<string, Upload>
}

/** Reads JSON, form-encoded (with brackets) and multipart bodies; anything else is no body. */
export async function readBody(bytes: Buffer, type = ''): Promise<Body> {
  // Comes before the type is looked at, because `JSON.parse` throws on an empty text. A body that
  // isn't empty but malformed still makes the promise reject.
  if (bytes.length === 0) return { fields: {}, uploads: {} }
  if (type.includes('json')) return { fields: JSON.parse(bytes.toString()), uploads: {} }
  if (type.includes('x-www-form-urlencoded')) {
    return { fields: nested(new URLSearchParams(bytes.toString())), uploads: {} }
  }
  if (type.includes('multipart/form-data')) return readMultipart(bytes, type)
  return { fields: {}, uploads: {} }
}

async function readMultipart(bytes: Buffer, type: string): Promise<Body> {
  // `Response` does the parsing; it needs the whole content type, as the boundary between the
  // parts stands there.
  const form = await new Response(new Uint8Array(bytes), { headers: { 'content-type': type } }).formData()
  const texts: [string, string][] = []
  const uploads: Record<string, Upload> = {}
  for (const [key, value] of form) {
    // Texts are collected as pairs so that repeated names such as `c[]` survive until `nested`; of
    // two uploads with one name the last stays.
    if (typeof value === 'string') texts.push([key, value])
    else uploads[key] = { name: value.name, type: value.type, bytes: Buffer.from(await value.arrayBuffer()) }
  }
  return { fields: nested(texts), uploads }
}

/** `a[b]=1&c[]=2&c[]=3` gives {a: {b: "1"}, c: ["2", "3"]}. */
export function nested(pairs: Iterable<[string, string]>): Record<string, unknown> {
  // Without a prototype, a part named `constructor` finds nothing inherited, and `??=` below makes
  // a new record for it.
  const root: Record<string, unknown> = Object.create(null)
  for (const [key, value] of pairs) {
    const path = key.split('[').map((part) => part.replace(/\]$/, ''))
    let place = root
    path.forEach((part, depth) => {
      // An empty part takes the next free number: the first `c[]` becomes "0", the second "1".
      const name = part === '' ? String(Object.keys(place).length) : part
      if (depth === path.length - 1) {
        place[name] = value
      } else {
        place[name] ??= Object.create(null)
        place = place[name] as Record<string, unknown>
      }
    })
  }
  return Object.fromEntries(Object.entries(root).map(([key, value]) => [key, listsFrom(value)]))
}

/** Records whose keys are 0, 1, 2 ... were lists. */
function listsFrom(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  const entries = Object.entries(value).map(([key, inner]) => [key, listsFrom(inner)] as const)
  // Number-like keys come out in ascending order, so `c[1]` sent before `c[0]` still gives a list.
  // Keys 0 and 2 leave a gap and stay a record.
  return entries.every(([key], index) => key === String(index))
    ? entries.map(([, inner]) => inner)
    : Object.fromEntries(entries)
}
