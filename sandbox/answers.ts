/** The usual answer of the API. */
export const ok = <T>(data?: T) => ({ status: 'ok', data })

/** Thrown by whoever refuses a request. */
export class Refusal extends Error {
  readonly status: number
  readonly body: object
  constructor(status: number, body: object) {
    super(`${status} ${JSON.stringify(body)}`)
    this.status = status
    this.body = body
  }
}

export const unauthenticated = () => new Refusal(401, { message: 'Unauthenticated.' })
export const unauthorized = () => new Refusal(403, { message: 'This action is unauthorized.' })
export const inactive = () => new Refusal(403, { errors: { error: 'INACTIVE_USER_LOGIN' } })
export const notFound = () => new Refusal(404, { status: 'error', message: 'Not found.' })
/** What is wrong, by field. */
export const invalid = (errors: Record<string, string[]>) => new Refusal(422, { status: 'error', errors })

/** Refuses fields that are missing or empty. */
export function need(fields: Record<string, unknown>, keys: string[]): void {
  const missing = keys.filter((key) => fields[key] == null || fields[key] === '')
  if (missing.length > 0) throw invalid(Object.fromEntries(missing.map((key) => [key, [message.required]])))
}

/** What people read at a field. */
export const message = {
  required: 'Campo obligatorio.',
  wrong: 'El valor no es válido.',
  taken: 'El valor ya está en uso.',
}
