/*
 * Serves the caller's notifications, devices and banners. Rows are looked up by the caller's user
 * id, through `mine` for notifications and `ownDevice` for devices. Syncing changes the
 * notifications in the state and then answers with those that are left.
 */
import type { Device } from '../../src/core/records/device.ts'
import { caller, companyId } from '../access.ts'
import { need, notFound, ok } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { listed } from '../lists.ts'

/** The notification centre, the phones that it reaches, and banners. */
export const notifications: Requests = {
  'GET /api/push-notifications': (call) => listed(call, mine(call)),

  'GET /api/push-notifications/actions/push-notifications-since-date': (call) => {
    // The dates are compared as text, where `T` sorts after a space: left in, it would put the
    // sent time behind every time of that day written with a space. A notification of exactly that
    // time is included.
    const since = String(call.query.last_notification_sync).replace('T', ' ')
    return ok(mine(call).filter((one) => one.created_at >= since))
  },

  'PUT /api/push-notifications/actions/sync-notifications': (call) => {
    const { notifications_to_delete, notifications_to_set_as_read, notifications_zel_card_to_set_as_assigned } =
      call.fields
    // `mine` filters without copying, so these marks land in the state.
    for (const one of mine(call)) {
      if (notifications_to_set_as_read.includes(one.id)) one.read = true
      if (notifications_zel_card_to_set_as_assigned.includes(one.id)) {
        one.data = { ...one.data, expense_picture_assigned: true }
      }
    }
    // Picked from the caller's own rows, so another person's id in the request deletes nothing.
    const deleted = mine(call).filter((one) => notifications_to_delete.includes(one.id))
    call.state.notifications = call.state.notifications.filter((one) => !deleted.includes(one))
    return listed(call, mine(call))
  },

  // The phone compares what it gets with what it has sent: no field may be added but the id.
  'POST /api/devices': (call) => {
    need(call.fields, ['uuid', 'platform', 'device_state'])
    // Stays unique only as long as no device is ever removed from the list.
    const id = call.state.devices.length + 1
    // The caller's id and the new id stand last, so sent values can't replace them.
    const device: Device = { ...call.fields, user_id: caller(call).id, id }
    call.state.devices.push(device)
    return ok(device)
  },
  'PUT /api/devices/:id': (call) => ok(Object.assign(ownDevice(call), call.fields)),
  'PATCH /api/devices/:id': (call) => ok(Object.assign(ownDevice(call), { device_state: call.fields.device_state })),

  'POST /api/banners/sync': (call) => {
    companyId(call)
    const { id } = caller(call)
    const mine = call.state.banners.filter(({ user_id }) => user_id === id)
    return ok(mine.filter(({ uuid }) => !call.fields.seenBanners.includes(uuid)))
  },
}

function mine(call: Call) {
  const { id } = caller(call)
  return call.state.notifications.filter((one) => one.user_id === id)
}

function ownDevice(call: Call): Device {
  const { id } = caller(call)
  // Another user's device gets the same answer as one that doesn't exist.
  const device = call.state.devices.find((one) => one.id === Number(call.params.id) && one.user_id === id)
  if (!device) throw notFound()
  return device
}
