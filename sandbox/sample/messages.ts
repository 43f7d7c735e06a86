import type { Expense } from '../../src/core/records/expense.ts'
import type { Notification } from '../../src/core/records/notification.ts'
import type { Banner } from '../state.ts'

const hoursAgo = (hours: number) =>
  new Date(Date.now() - hours * 3_600_000).toISOString().slice(0, 19).replace('T', ' ')

/** The first employee's notification centre; `waiting` are card expenses without a picture. */
export function notifications(user_id: number, waiting: Expense[]): Notification[] {
  const plain = { user_id, notification_level: 0, notification_icon: '', read: false }
  const aboutCards = waiting.map((expense, index) => ({
    ...plain,
    id: 951 + index,
    notification_type: 1,
    notification_level: 1,
    notification_icon: 'icon-card',
    title: 'Falta la foto del tique',
    body: `Pago de ${expense.amount} € con la tarjeta de empresa: ${expense.description}.`,
    created_at: hoursAgo(3 + index * 20),
    data: { expense_id: expense._id, expense, expense_picture_assigned: false },
  }))
  return [
    ...aboutCards,
    {
      ...plain,
      id: 961,
      notification_type: 0,
      notification_level: 2,
      notification_icon: 'icon-warning',
      title: 'Informe rechazado',
      body: 'Marcos Vidal ha rechazado un informe: dos comidas no tienen tique.',
      created_at: hoursAgo(30),
    },
    {
      ...plain,
      id: 962,
      notification_type: 2,
      notification_icon: 'icon-doc',
      read: true,
      title: 'Nueva política de gastos',
      body: 'Desde este mes, las cenas se pagan hasta 30 €.',
      created_at: hoursAgo(240),
      data: { external_url: '/sandbox/pages/policy' },
    },
  ]
}

export const banners = (): Banner[] => [
  {
    uuid: 'b-cierre',
    type: 1,
    blocking: false,
    title: 'Cierre del trimestre',
    read_mark_allowed: true,
    message: 'Envíe sus informes antes del día 5\npara cobrarlos este mes.',
    image: 'icon-bell',
    link: '/sandbox/pages/policy',
  },
]
