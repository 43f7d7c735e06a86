import { globalConfig } from '../core/config/global'
import { getCurrentHost, isDelegatedSession } from '../core/current_user'
import { accountFolder, sessionFolder, useAccount } from '../core/files/account'
import { security_manager } from '../core/files/security_manager'
import { logError } from '../core/logging'
import type { Company } from '../core/records/company'
import { modules } from '../core/registry'
import { erased, getJSONFromLocalStorage, keyValues, saved, saveJSONInLocalStorage } from '../core/storage'
import { Store } from '../core/store'
import { app_history } from '../navigation/history'
import { saveSessionInfoFromToken } from './session_info'
import type { Profile } from './user/profile'
import { customizeStyles } from './user/theme'

export interface Tokens {
  access_token: string
  refresh_token?: string
}

/** Entries of the phone, whoever uses it; those that begin with "ocr_dictionaries" stay too. */
const keysToKeep = [
  'account',
  'accounts',
  'currency-list',
  'current_lang',
  'dictionary',
  'downloaded',
  'host.json',
  'show_camera_modal',
  'show_welcome_message',
  'show_update_msg',
  'login_info',
]

/** Begins the name of the entry that keeps what the phone remembers for somebody who isn't at work. */
const parkedFor = 'parked '

/** Removes what belongs to the user at work, before somebody else takes over, and gives it to the caller. */
function clearLocalStorage(...alsoKeep: string[]): Record<string, string> {
  // It holds lists of people too, and an answer may have come in after the logout of whoever was here before.
  Store.clear()
  const kept = [...keysToKeep, ...alsoKeep]
  const removed: Record<string, string> = {}
  for (const key of keyValues.keys()) {
    if (kept.includes(key) || key.startsWith('ocr_dictionaries') || key.startsWith(parkedFor)) continue
    removed[key] = keyValues.getItem(key)!
    keyValues.removeItem(key)
  }
  return removed
}

function restore(entries: Record<string, string> | null): void {
  for (const [key, value] of Object.entries(entries ?? {})) keyValues.setItem(key, value)
}

/** Links and push messages that still wait for the home screen of whom they were meant for. */
const waiting = new Map<string, Pick<typeof app_history, 'pending_notification_action'> & { url: string }>()

/** Puts aside what the person before has tapped, and brings back what waits for the home screen of the one who comes. */
function exchangeWaiting(from: string): void {
  globalConfig.is_ondeviceready_executing = true
  const { pending_notification_action } = app_history
  waiting.set(from, { pending_notification_action, url: globalConfig.url_to_handle })
  const own = waiting.get(sessionFolder())
  app_history.pending_notification_action = own?.pending_notification_action ?? null
  globalConfig.url_to_handle = own?.url ?? ''
}

/** Each account finds again what it left: a synchronization that fails must not cost it its lists and choices. */
function exchangeEntries(from: string, to: string): void {
  // The list of languages stays: the app still has to change to the one of whoever comes.
  saveJSONInLocalStorage(clearLocalStorage('av_langs'), parkedFor + from)
  restore(getJSONFromLocalStorage(parkedFor + to, null))
  keyValues.removeItem(parkedFor + to)
}

function storeTokens({ access_token, refresh_token }: Tokens): void {
  keyValues.setItem('token', access_token)
  if (refresh_token) keyValues.setItem('refresh_token', refresh_token)
}

/** What opens the service, and the one that reads documents, in the name of whoever is at work. */
const authorizations = ['token', 'refresh_token', 'dextano_token', 'dextano_attachment_token']

function removeTokens(): void {
  for (const entry of authorizations) keyValues.removeItem(entry)
}

/** With these two entries a start leads to the screen that asks for the code of a login. */
const pendingLogin = ['auth2fa_temporary_token', 'auth2fa_username']

export function forgetPendingLogin(): void {
  for (const entry of pendingLogin) keyValues.removeItem(entry)
}

/**
 * Ends the session on the phone: nothing stays that would act for whoever was at work. Their lists stay, in a folder
 * of their own.
 */
export async function closeSession(): Promise<void> {
  if (isDelegatedSession()) endDelegation()
  removeTokens()
  forgetPendingLogin()
  Store.clear()
  try {
    await saved()
  } catch (error) {
    logError(error, 'LOGOUT_ERROR')
    // On a phone that is full, the next start would open the session again, or the own one behind a colleague's.
    await erased([...authorizations, ...pendingLogin, 'delegatee_data', 'backup_token']).catch(() => undefined)
  }
}

/**
 * Starts the session of whoever has logged in. User and tokens are stored at one go: an app that is closed at any
 * moment never opens one person's data with the tokens of another.
 */
export async function openSession(profile: Profile, tokens: Tokens): Promise<void> {
  // Another page of the app may still act for a colleague.
  if (isDelegatedSession()) endDelegation()
  removeTokens()
  const before = accountFolder()
  useAccount(getCurrentHost(), profile.user.id, profile.user.email)
  if (accountFolder() !== before) exchangeEntries(before, accountFolder())
  exchangeWaiting(before)
  storeTokens(tokens)
  saveSessionInfoFromToken(tokens.access_token)
  storeProfile(profile)
  await saved()
}

/** What the server has granted in a company stays until it is asked again. */
function withKnownPermissions(companies: Company[]): Company[] {
  const known = getJSONFromLocalStorage<Company[]>('allCompanies', [])
  return companies.map((company) => {
    const action_permissions = known.find(({ id }) => id === company.id)?.action_permissions
    return action_permissions ? { ...company, action_permissions } : company
  })
}

export function storeProfile({ user, allCompanies, allDepartments }: Profile): void {
  saveJSONInLocalStorage(user, 'current_user')
  saveJSONInLocalStorage(withKnownPermissions(allCompanies), 'allCompanies')
  saveJSONInLocalStorage(allDepartments, 'allDepartments')
  // They can have changed to another company.
  customizeStyles()
  security_manager.configureActivationFromSettings()
  // So that alerts have their colours before the next synchronization.
  modules.alertTypesCompanyController.downloadAlertTypesCompany()
}

/** Who acts for whom in a delegated session; the ids as the tapped row holds them. */
export interface DelegateeData {
  id: string
  email?: string
  name?: string
  delegator_id: string
  delegation_company: string
}

/**
 * Parks the user's own session, lists and settings included, and lets the delegator's take its place: the way back
 * needs no network. User and tokens are stored at one go, as at a login.
 */
export function beginDelegation(data: DelegateeData, profile: Profile, tokens: Tokens): void {
  const own = sessionFolder()
  saveJSONInLocalStorage(clearLocalStorage('local_preferences'), 'backup_token')
  saveJSONInLocalStorage(data, 'delegatee_data')
  storeTokens(tokens)
  storeProfile(profile)
  exchangeWaiting(own)
}

/** Brings back what was parked; false when there is nothing. */
export function endDelegation(): boolean {
  const colleagues = sessionFolder()
  const parked = getJSONFromLocalStorage<Record<string, string> | null>('backup_token', null)
  clearLocalStorage('local_preferences')
  restore(parked)
  exchangeWaiting(colleagues)
  return parked !== null
}
