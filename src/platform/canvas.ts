/** In pixels. Before iOS 18 an iPhone draws nothing larger, and gives an empty picture without an error. */
const largest = 4096 * 4096

/** By how much a drawing of this size has to shrink for every phone to make it: 1 when it may stay. */
export const drawableScale = (width: number, height: number): number =>
  Math.min(1, Math.sqrt(largest / (width * height)))
