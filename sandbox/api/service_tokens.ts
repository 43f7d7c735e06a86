import { caller, companyId } from '../access.ts'
import { ok, unauthenticated } from '../answers.ts'
import type { Call, Requests } from '../call.ts'

type Service = 'reading' | 'attachments'

/** The extraction service isn't the API's: the API hands out what opens it, and says which region serves the user. */
export const serviceTokens: Requests = {
  'POST /api/dextano/auth': (call) => issued(call, 'reading'),
  'POST /api/dextano/auth-attachments': (call) => issued(call, 'attachments'),
}

function issued(call: Call, service: Service) {
  const user = caller(call)
  companyId(call, user)
  return ok({ access_token: `${service}-${user.id}`, provider: 'EU' })
}

export function checkServiceToken({ headers, params }: Call, service: Service): void {
  if (!headers.authorization?.startsWith(`Bearer ${service}-`) || params.region !== 'EU') throw unauthenticated()
}
