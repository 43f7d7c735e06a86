/** A record as the fields of a form: "a[b]=", "a[]=" for the values of a list, "a[0][b]=" for its records. */
export function formFields(record: object): URLSearchParams {
  const fields = new URLSearchParams()
  const add = (name: string, value: unknown): void => {
    if (typeof value !== 'object' || value === null) {
      fields.append(name, String(value ?? ''))
      return
    }
    for (const [key, inner] of Object.entries(value)) {
      const isPlainItem = Array.isArray(value) && (typeof inner !== 'object' || inner === null)
      add(`${name}[${isPlainItem ? '' : key}]`, inner)
    }
  }
  for (const [name, value] of Object.entries(record)) add(name, value)
  return fields
}
