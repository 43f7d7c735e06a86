import settings from 'virtual:settings'

/** Who answers for the users' data and offers the service. */
export const operator = {
  name: 'Zelvanto Software, S.L.',
  tax_id: 'B00000000',
  park: 'Parque Empresarial Las Salinas',
  street: 'Calle del Faro, 12, 03540 Alicante',
  mail: settings.support_address,
}

export const mailLink = `<a href="mailto:${operator.mail}">${operator.mail}</a>`
