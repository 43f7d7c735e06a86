/*
 * Lists the cost centers of three companies, made anew on each call; people refer to them by these
 * ids.
 */
import type { CostCenter } from '../../src/core/records/cost_center.ts'

/**
 * The text _id is derived from the number, so 301 gives '301'. Active and company 11 are assumed
 * unless given.
 */
const center = (id: number, code: string, name: string, active = true, company_id = 11): CostCenter => ({
  _id: String(id),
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
  center(309, 'BIO', 'Bilbao', true, 14),
  center(310, 'VIT', 'Vitoria', true, 14),
]
