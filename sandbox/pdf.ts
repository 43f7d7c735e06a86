/** A one-page document with lines of text. */
export function pdf(lines: string[]): Uint8Array<ArrayBuffer> {
  // Parentheses delimit a PDF string, so `a(b)` has to become `a\(b\)`. `T*` then moves down by
  // the 15 units that `TL` sets.
  const text = lines.map((line) => `(${line.replace(/[\\()]/g, '\\$&')}) Tj T*`).join('\n')
  const content = `BT /F1 11 Tf 15 TL 50 790 Td\n${text}\nET`
  // The order is binding: the object at index 0 gets number 1, and references such as `5 0 R`
  // count on it.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ]
  let file = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    // Latin-1 writes one byte for each character, so the text's length is also the byte offset
    // that the xref table needs; the first object stands at 9, right after the header.
    const place = file.length
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const end = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  const trailer = `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF`
  return new Uint8Array(Buffer.from(file + end + trailer, 'latin1'))
}
