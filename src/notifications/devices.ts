import { isEqual } from 'lodash-es'
import { apiPath, globalConfig } from '../core/config/global'
import { getCurrentUser, isDelegatedSession } from '../core/current_user'
import { log, logError } from '../core/logging'
import type { Device } from '../core/records/device'
import type { User } from '../core/records/user'
import { modules } from '../core/registry'
import { dataOf } from '../core/requests/answers'
import { type Answer, apiProvider } from '../core/requests/api_provider'
import { sessionAtWork } from '../core/session_at_work'
import { device } from '../platform/device'
import { getSimInfo } from '../platform/sim'
import { deviceRepository } from './device_repository'
import { getToken } from './push_notifications'

const { NOTIFICATIONS_ALLOWED, NOTIFICATIONS_NOT_ALLOWED } = deviceRepository

export const getUserDeviceUUID = (): string => device.uuid || `${device.model}_${getCurrentUser()?.id}`

const known = (user: User | undefined, uuid: string) => user?.devices?.find((one) => one.uuid === uuid)

/** Tells the service of this phone, when it doesn't know it as it is. Nobody waits for it. */
export async function handleUserDevice(): Promise<void> {
  const user = getCurrentUser()
  if (globalConfig.web || isDelegatedSession() || !user) return
  const session = sessionAtWork()
  try {
    const record = await describePhone(user)
    // Somebody else may have logged in meanwhile.
    if (session.aborted) return
    const { id, ...stored } = known(getCurrentUser(), record.uuid) ?? {}
    if (id !== undefined && isEqual(stored, record)) return
    const [method, path] = id === undefined ? ['POST', apiPath('devices')] : ['PUT', apiPath('devices', id)]
    const entry = dataOf(await apiProvider.sendRequest<Answer<Device>>(method!, path!, {}, record))
    await modules.userRepository.completeUser({ devices: [entry] })
  } catch (error) {
    if (!session.aborted) logError(error, 'HANDLE_USER_DEVICE_ERROR')
  }
}

async function describePhone({ id }: User): Promise<Device> {
  const uuid = getUserDeviceUUID()
  const [notification_service_token, carrier] = await Promise.all([token(), getUserCarrier()])
  return {
    uuid,
    user_id: id,
    notification_service_token,
    app_version: globalConfig.app_version,
    manufacturer: device.manufacturer,
    model: device.model,
    os_version: device.version,
    platform: device.platform,
    carrier,
    device_state: notification_service_token ? NOTIFICATIONS_ALLOWED : NOTIFICATIONS_NOT_ALLOWED,
  }
}

const token = (): Promise<string | null> =>
  getToken().catch((error) => {
    log(error, 'deviceController')
    return null
  })

const getUserCarrier = (): Promise<string | null> =>
  getSimInfo().then(
    ({ carrierName }) => carrierName || null,
    () => null,
  )

/** Resolves also when the service could not be told. */
export async function changeDeviceStatus(device_state: number): Promise<true> {
  const session = sessionAtWork()
  const entry = known(getCurrentUser(), getUserDeviceUUID())
  if (globalConfig.web || entry?.id === undefined) return true
  try {
    await apiProvider.sendRequest('PATCH', apiPath('devices', entry.id), {}, { device_state })
    // The next registration sees what has to change back.
    if (!session.aborted) await modules.userRepository.completeUser({ devices: [{ ...entry, device_state }] })
  } catch (error) {
    // At a logout the answer comes when the session is over.
    if (!session.aborted) logError(error, 'CHANGING_USER_DEVICE_ERROR')
  }
  return true
}
