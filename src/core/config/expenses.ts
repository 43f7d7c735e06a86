import type { TextKey } from '../text_keys'

/** What the server's numbers for expenses mean, and how each is shown. */
export const tickets = {
  types: { ticket: 0, factura: 1, km: 2, dieta: 4 },
  type_new_text: { 0: 'lang-new-ticket', 1: 'lang-new-bill', 2: { KM: 'lang-new-km', MI: 'lang-new-mi' } } as const,
  status: {
    pendiente: 0,
    confirmado: 1,
    no_enviado: 2,
    cancelado: 3,
    expense_zel_card_no_photo: 4,
    robot_no_category: 5,
    merged: 6,
    mx_pending_cfdi_request: 7,
    mx_invoice_confirmed: 8,
    mx_invoice_canceled: 9,
    mx_invoice_expired: 10,
  },
  status_color: {
    0: 'color-2',
    1: 'color-1 custom-status-color',
    2: 'color-3',
    3: 'color-3',
    4: 'color-2',
    7: 'color-2',
    8: 'color-1',
    9: 'color-3',
    10: 'color-3',
  } as Record<number, string>,
  status_bg_color: {
    0: 'bg-c-2',
    1: 'bg-c-1 custom-status-bg-c',
    2: 'bg-c-3',
    3: 'bg-c-3',
    7: 'bg-c-2',
    8: 'bg-c-1',
    9: 'bg-c-3',
    10: 'bg-c-3',
  } as Record<number, string>,
  status_text: {
    0: 'lang-pending',
    1: 'lang-confirmed',
    2: 'lang-unsync',
    3: 'lang-cancelled-movement',
    7: 'lang-mx-pending-cfdi-request',
    8: 'lang-mx-invoice-confirmed',
    9: 'lang-mx-invoice-canceled',
    10: 'lang-mx-invoice-expired',
  } as Record<number, TextKey>,
  country_statuses: { mx: [7, 8, 9, 10] } as Record<string, number[]>,
  category_icons: {
    0: 'icon-help',
    1: 'icon-catering',
    2: 'icon-parking',
    3: 'icon-toll',
    4: 'icon-transport',
    5: 'icon-accommodation',
    6: 'icon-gas',
  } as Record<number, string>,
  payment_method_ids: { efectivo: 1, tarjeta: 2, tarjeta_gas: 3, cheque: 4, transferencia: 5, paypal: 6 },
  payment_method_names: {
    efectivo: 'efectivo',
    tarjeta: 'tarjeta',
    tarjeta_gas: 'tarjeta-gas',
    cheque: 'cheque',
    transferencia: 'transferencia',
    paypal: 'paypal',
  },
  attachments: { limit: 5 },
}

/** The `conciliation_status` of an expense that is reconciled with the company card that made it. */
export const RECONCILED_BY_CARD = 4

const businessKinds = [
  'businesses',
  'restaurants',
  'parkings',
  'tolls',
  'transports',
  'accommodations',
  'gas-stations',
] as const
const byCategory = <Prefix extends string>(prefix: Prefix) => businessKinds.map((kind) => `${prefix}${kind}` as const)

export const businesses = {
  close_businesses_lang_keys: byCategory('lang-close-'),
  no_close_businesses_lang_keys: byCategory('lang-no-close-'),
  search_for_close_businesses_lang_keys: byCategory('lang-search-for-close-'),
}

export const reports = {
  type: 3,
  status_bg_color: {
    0: 'bg-c-status-open',
    1: 'bg-c-status-review',
    2: 'bg-c-status-rejected',
    3: 'bg-c-status-approved',
  } as Record<number, string>,
}

export const advance_payments = {
  status_bg_color: { 0: 'bg-c-1', 1: 'bg-c-2', 2: 'bg-c-3', 3: 'bg-c-4' } as Record<number, string>,
}

/** Kinds of records: custom-field configurations, preferences and alerts are keyed by them. */
export const entities = {
  TICKET_ID: 0,
  INVOICE_ID: 1,
  KM_ID: 2,
  REPORT_ID: 3,
  ALLOWANCE_ID: 4,
  ADVANCE_PAYMENT: 5,
  ADVANCE_PAYMENT_LINE: 6,
  USER: 7,
  TRAVEL: 8,
  TRAVEL_LINE_FUNDS_PROVISION: 9,
  TRAVEL_LINE_TRAVELER_DATA: 10,
  TRAVEL_LINE_TICKET_REQUEST: 11,
  TRAVEL_LINE_ACCOMMODATION_REQUEST: 12,
  TRAVEL_LINE_VEHICLE_RENTAL: 13,
  TRAVELER: 14,
  TRAVEL_LINE_OWN_VEHICLE: 15,
} as const
