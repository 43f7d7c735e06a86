import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../core/storage'

/** What the identity provider's logout asks for. */
interface SessionInfo {
  session?: string
  uid?: string
}

export const getSessionInfo = (): SessionInfo | null => getJSONFromLocalStorage('session_info', null)

/** A token without either claim leaves what an earlier one has told. */
export function saveSessionInfoFromToken(token: string): void {
  const { session, uid } = claimsOf(token)
  if (session || uid) saveJSONInLocalStorage({ session, uid }, 'session_info')
}

/** Of a JSON web token; none when it is no such token. */
function claimsOf(token: string): SessionInfo {
  try {
    const payload = token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/')
    const bytes = Uint8Array.from(atob(payload), (character) => character.charCodeAt(0))
    return JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    return {}
  }
}
