/** A Portuguese receipt's code, line by line. */
const lines =
  'rv3ju6bj eb8ld64h keixpcgt khkvad0d ke61rbz1 eb4v4rpd rwyepa4f 9afh1c rlrhr4q2 8hfm2ezd msaynpbu b63kqd34 6i406be6 4u9jrbip owbvyzoy 7jdcyhf a1noy7qn dmu3h5u9 mc6fqweq 3lito52o s0v28sa5 4uocm42h 2w0wl3oy 9bojjb28 ry7lf60e ijyfvr8b ec7by6n2 gorgtp4x 6fn71ndq ej2hhrlm g5nk7ekg kb60x22q hbnw3pj2 2hnssnl rxx2ojmm e9f2z8r6 kgu8zke7 khk0itgh kgttw5lg eb88gxci rxllv0tw'.split(
    ' ',
  )

/** Each of its squares is `size` pixels wide. */
export function drawFiscalCode(drawing: CanvasRenderingContext2D, left: number, top: number, size: number): void {
  for (const [y, line] of lines.entries()) {
    const bits = Array.from(line, (digit) => Number.parseInt(digit, 36)).reduce(
      (sum, digit) => sum * 36n + BigInt(digit),
      0n,
    )
    for (let x = 0; x < lines.length; x += 1)
      if ((bits >> BigInt(lines.length - 1 - x)) & 1n) drawing.fillRect(left + x * size, top + y * size, size, size)
  }
}
