import type { TaxModel } from '../../src/core/records/tax_model.ts'

const made = { created_at: '2021-01-22 17:36:32', updated_at: '2021-01-22 17:36:32' }

type Rate = [name: string, rate: number, valid_from?: string, valid_to?: string]

function taxModel(id: number, name: string, description: string, country: string, rates: Rate[]): TaxModel {
  return {
    id,
    name,
    description,
    tax_country_id: country,
    ...made,
    taxes: rates.map(([rateName, rate, valid_from = null, valid_to = null], index) => ({
      id: id * 10 + index,
      name: rateName,
      rate,
      valid_from,
      valid_to,
      tax_model_id: id,
      ...made,
    })),
    pivot: { active: true },
    deleted_at: null,
  }
}

export const spanishTaxModel = taxModel(1, 'IVA', 'Impuesto sobre el valor añadido', 'es', [
  ['General', 21],
  ['Reducido', 10],
  ['Superreducido', 4],
  ['Exento', 0],
  ['Reducido temporal', 5, '2022-07-01', '2024-09-30'],
])

export const canaryTaxModel = taxModel(2, 'IGIC', 'Impuesto general indirecto canario', 'es', [
  ['General', 7],
  ['Reducido', 3],
  ['Tipo cero', 0],
])

export const frenchTaxModel = taxModel(3, 'TVA', 'Taxe sur la valeur ajoutée', 'fr', [
  ['Normal', 20],
  ['Intermédiaire', 10],
  ['Réduit', 5.5],
  ['Exonéré', 0],
])

export const portugueseTaxModel = taxModel(4, 'IVA', 'Imposto sobre o valor acrescentado', 'pt', [
  ['Normal', 23],
  ['Intermédia', 13],
  ['Reduzida', 6],
  ['Isento', 0],
])

export const taxModels = [spanishTaxModel, canaryTaxModel, frenchTaxModel, portugueseTaxModel]
