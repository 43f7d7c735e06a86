/** Nothing for what is no JSON. */
export function readJSON(text = '') {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
