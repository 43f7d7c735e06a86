/*
 * Makes the notifications and banners of one user from texts written here. The notifications start
 * as drafts that carry their age in hours, some of them filled from the given expenses and twins;
 * they are then sorted by that age and completed into full records. Ids and times therefore follow
 * from order and age, and nothing is kept between calls. The banners are fixed records in which
 * only the user changes.
 */
import type { Expense } from '../../src/core/records/expense.ts'
import type { Notification } from '../../src/core/records/notification.ts'
import type { SentBanner } from '../state.ts'

/**
 * The result is in UTC, with the zone and the milliseconds cut off: a time ending in
 * T10:00:00.000Z becomes one ending in 10:00:00 after a space.
 */
const hoursAgo = (hours: number) =>
  new Date(Date.now() - hours * 3_600_000).toISOString().slice(0, 19).replace('T', ' ')

/**
 * Title, body and type have to be written out; the other fields may be left to the defaults of the
 * last step. The hours are taken out there and don't reach the record.
 */
type Message = Pick<Notification, 'title' | 'body' | 'notification_type'> & Partial<Notification> & { hours: number }

/** An invoice that came by itself, and the receipt that is the same purchase. */
export interface Twins {
  invoice: Expense
  receipt: Expense
}

/** A notification of each kind for the first employee, newest first; card payments without their picture lead. */
export function notifications(user_id: number, mine: Expense[], twins: Twins | undefined): Notification[] {
  // Undefined when no expense has status 5. The invoice message is still made then, with both
  // values in its data undefined.
  const fromRobot = mine.find((one) => one.status_id === 5)
  // Card messages are 20 hours apart: the first three get 3, 23 and 43, so the third ends up
  // between the messages of 30 and 50 hours.
  const messages: Message[] = [
    ...mine
      .filter((one) => one.status_id === 4)
      .map((expense, index) => ({
        hours: 3 + index * 20,
        notification_type: 1,
        notification_level: 1,
        notification_icon: 'icon-card',
        title: 'Falta la foto del tique',
        body: `Pago de ${expense.amount.toFixed(2).replace('.', ',')} € con la tarjeta de empresa: ${expense.description}.`,
        data: { expense_id: expense._id, expense, expense_picture_assigned: false },
      })),
    {
      hours: 26,
      notification_type: 6,
      notification_level: 1,
      notification_icon: 'icon-doc',
      title: 'Ha llegado una factura por correo',
      body: 'Dígale a qué categoría pertenece.',
      data: { expense_id: fromRobot?._id, expense: fromRobot },
    },
    {
      hours: 30,
      notification_type: 0,
      notification_level: 2,
      notification_icon: 'icon-warning',
      title: 'Informe rechazado',
      body: 'Marcos Vidal ha rechazado un informe: dos comidas no tienen tique.',
    },
    {
      hours: 50,
      notification_type: 8,
      notification_icon: 'icon-sync',
      title: 'Una factura y un tique se parecen',
      body: 'Parecen la misma compra. Compruébelo y júntelos.',
      data: { cfdi_expense_id: twins?.invoice._id, expense_to_merge_id: twins?.receipt._id },
    },
    {
      hours: 74,
      notification_type: 7,
      notification_icon: 'icon-card',
      title: 'Su tarjeta nueva está lista',
      body: 'Actívela cuando la tenga en la mano.',
      data: { zel_card_id: 502 },
    },
    {
      hours: 120,
      notification_type: 5,
      title: 'Semana de la movilidad',
      body: 'Venga en bici y cuéntenos cómo le ha ido.',
      data: { external_img: '/assets/no-mileage.svg', external_img_height: 160, opened_by_default: true },
    },
    {
      hours: 170,
      notification_type: 4,
      notification_icon: 'icon-sync',
      title: 'Hay categorías nuevas',
      body: 'Sincronice la aplicación para verlas.',
    },
    {
      hours: 240,
      notification_type: 2,
      notification_icon: 'icon-doc',
      read: true,
      title: 'Nueva política de gastos',
      body: 'Desde este mes, las cenas se pagan hasta 30 €.',
      data: { external_url: '/sandbox/pages/policy', custom_i18n_action_button_text: 'Leerla' },
    },
    {
      hours: 400,
      notification_type: 3,
      notification_icon: 'icon-help',
      read: true,
      title: 'Cómo fotografiar un tique',
      body: 'Tres consejos para que se lea a la primera.',
      data: { internal_url: '/sandbox/pages/consejos' },
    },
  ]
  // The smallest age comes first and gets id 970, the next 969, so one more card payment shifts
  // the ids of all older messages. The defaults stand before the spread, so that a message's own
  // level, icon or read mark wins.
  return messages
    .sort((a, b) => a.hours - b.hours)
    .map(({ hours, ...message }, index) => ({
      id: 970 - index,
      user_id,
      notification_level: 0,
      notification_icon: '',
      read: false,
      created_at: hoursAgo(hours),
      ...message,
    }))
}

/**
 * The uuids are constant, so a repeated call gives the same banners again, not new ones.
 */
export const banners = (user_id: number): SentBanner[] => [
  {
    user_id,
    uuid: 'b-cierre',
    type: 1,
    blocking: false,
    title: 'Cierre del trimestre',
    read_mark_allowed: true,
    message: 'Envíe sus informes antes del día 5\npara cobrarlos este mes.',
    image: 'icon-bell',
    link: '/sandbox/pages/policy',
  },
  {
    user_id,
    uuid: 'b-version',
    type: 2,
    blocking: false,
    title: 'Hay una versión nueva',
    read_mark_allowed: false,
    message: 'Lee los tiques más deprisa.',
    image: 'icon-sync',
    link: '/sandbox/pages/version',
  },
]
