import type { TextKey } from '../../core/text_keys'

/** What somebody who signs up has filled in; it travels to the terms screen and back. */
export interface SignUpForm {
  email?: string
  password?: string
  password2?: string
  /** "0" = self-employed, "1" = company. */
  company_type_id?: string
  /** "0" = not validated. */
  status_id?: string
  id_role?: string
  country?: string
}

const passwordRules: [RegExp, messageKey: TextKey][] = [
  [/[A-Z]/, 'lang-password-needs-capital'],
  [/[a-z]/, 'lang-password-needs-lowercase'],
  [/[0-9]/, 'lang-password-needs-number'],
  [/[!@#$%^&*()_+\-=[\]{};':"\\|,.<>/?]/, 'lang-password-needs-symbol'],
  [/^.{8,}$/s, 'lang-short-password'],
]

/** The text key of the first thing that is wrong with a form, or nothing. */
export function findMistake(fields: Record<string, string>, hasCompanyType: boolean): TextKey | undefined {
  if (Object.values(fields).includes('')) return 'lang-all-fields-mandatory'
  const { password = '', password2 } = fields
  const broken = passwordRules.find(([rule]) => !rule.test(password))
  if (broken) return broken[1]
  if (password !== password2) return 'lang-password-matching-error'
  return hasCompanyType ? undefined : 'lang-no-company-type'
}

/** The inputs of a form by name, without blanks around their values. */
export function fieldsOf(form: HTMLFormElement): Record<string, string> {
  return Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value).trim()]))
}
