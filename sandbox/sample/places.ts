import type { CostCenter } from '../../src/core/records/cost_center.ts'
import type { Country } from '../../src/core/records/country.ts'

const country = (code: string, currency: string, tax_identifier: string | null, checked = false): Country => ({
  code,
  currency,
  tax_identifier,
  has_cif_validation: checked,
  label: `lang-country-${code}`,
})

export const countries = (): Country[] => [
  country('ES', 'EUR', 'NIF', true),
  country('PT', 'EUR', 'NIF', true),
  country('FR', 'EUR', 'TVA', true),
  country('IT', 'EUR', 'Partita IVA', true),
  country('DE', 'EUR', 'USt-IdNr.', true),
  country('BE', 'EUR', 'TVA', true),
  country('NL', 'EUR', 'Btw-nummer', true),
  country('GB', 'GBP', 'VAT', true),
  country('IE', 'EUR', 'VAT', true),
  country('CH', 'CHF', null),
  country('AD', 'EUR', 'NRT'),
  country('MA', 'MAD', null),
  country('MX', 'MXN', 'RFC', true),
  country('US', 'USD', null),
  country('CO', 'COP', 'NIT'),
  country('CL', 'CLP', 'RUT'),
  country('PE', 'PEN', 'RUC'),
  country('BR', 'BRL', 'CNPJ'),
]

const center = (id: number, code: string, name: string, active = true, company_id = 11): CostCenter => ({
  id,
  code,
  name,
  active,
  company_id,
})

export const costCenters = (): CostCenter[] => [
  center(301, 'ING-01', 'Cálculo de estructuras'),
  center(302, 'COM-01', 'Ventas nacional'),
  center(303, 'ADM-01', 'Administración general'),
  center(304, 'ING-02', 'Obra civil'),
  center(305, 'ING-03', 'Instalaciones'),
  center(306, 'COM-02', 'Ventas exterior'),
  center(307, 'OLD-09', 'Delegación de Murcia', false),
  center(308, 'DES-01', 'Studio', true, 12),
]
