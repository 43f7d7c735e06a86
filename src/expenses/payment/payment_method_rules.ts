import { intersectionBy } from 'lodash-es'
import { globalConfig } from '../../core/config/global'
import type { Category } from '../../core/records/category'
import type { Entity } from '../../core/records/entity'
import type { PaymentMethod } from '../../core/records/payment_method'
import { settingsRepository } from '../../core/settings'
import { getAllPaymentMethods, getPaymentMethodById } from './payment_methods'

const { efectivo } = globalConfig.tickets.payment_method_ids

/** Older expenses and settings name a method instead of its id. */
export const getPaymentMethodByName = (name: unknown): PaymentMethod | undefined =>
  getAllPaymentMethods().find((method) => method.name === name)

const getPaymentMethodByIdOrName = (value: unknown): PaymentMethod | undefined =>
  getAllPaymentMethods().find(({ id, name }) => String(id) === String(value) || name === value)

/** In the company's order, whatever the order of the ids. */
export function getPaymentMethodByIds(ids: unknown[]): PaymentMethod[] {
  const wanted = new Set(ids.map(String))
  return getAllPaymentMethods().filter(({ id }) => wanted.has(String(id)))
}

/** Those that the company's setting allows, by name or id; all without one. Inactive ones are not left out. */
export function getAvailablePaymentMethodsBySetting(): PaymentMethod[] {
  const allowed = settingsRepository.getSettings<unknown>('available_payment_methods', [])
  if (!Array.isArray(allowed) || allowed.length === 0) return getAllPaymentMethods()
  return getAllPaymentMethods().filter(({ id, name }) => allowed.includes(name) || allowed.includes(id))
}

/** Those that may be used on a kind of record. */
export const getPaymentMethodsByEntity = (entityId: number, onlyActive = false): PaymentMethod[] =>
  getAllPaymentMethods(onlyActive).filter(({ entities }) => entities?.some(({ id }) => id === entityId))

/** Those that the setting and the category allow; a category with an empty list allows none. */
export function getAvailablePaymentMethodsBySettingAndCategory(category?: Category | null): PaymentMethod[] {
  const allowed = getAvailablePaymentMethodsBySetting()
  const ids = category?.paymentmethods_ids
  return ids ? intersectionBy(allowed, getPaymentMethodByIds(ids), 'id') : allowed
}

export const isPaymentMethodAvailableById = (id: unknown): boolean =>
  getAvailablePaymentMethodsBySetting().some((method) => method.id === Number.parseInt(String(id), 10))

const usableOn = (entityId: number) =>
  intersectionBy(getAvailablePaymentMethodsBySetting(), getPaymentMethodsByEntity(entityId, true), 'id')

/** What the settings of the form name; a method's name counts only where there is no field for its id. */
function getDefaultPaymentMethodByEntityOrCategory({ fields }: Entity): PaymentMethod | undefined {
  const id = fields.payment_method_id?.value
  return getPaymentMethodByIdOrName(id === undefined ? fields.payment_method?.value : id)
}

/**
 * What a new record starts with: the company's choice, else that of its form, else what was read from the receipt. One
 * that may not be used there gives way to the first that may.
 */
export function getDefaultPaymentMethod(entity: Entity, read: unknown = null): PaymentMethod | undefined {
  const chosen =
    getPaymentMethodByIdOrName(settingsRepository.getSettings('default_payment_method', null)) ??
    getDefaultPaymentMethodByEntityOrCategory(entity) ??
    getPaymentMethodByIdOrName(read)
  const usable = usableOn(entity.id)
  return usable.find(({ id }) => id === chosen?.id) ?? usable[0] ?? getPaymentMethodById(efectivo)
}
