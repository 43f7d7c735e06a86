import { modules } from '../core/registry'
import { keepInState } from '../core/state_models'
import { feedbackModal } from '../navigation/modals'
import { currentPage } from '../ui/page'
import { evaluateCIFWarning } from './tax_id_input'
import { getCifTranslationsLabelByCompanyCountryOrEnvironment } from './tax_id_labels'

const countryInput = () => currentPage().querySelector<HTMLInputElement>('input#country_code')

/** Lets the user say which country the merchant's tax id is from. */
export const onCifCountrySelector = (): Promise<unknown> =>
  modules.countryRepository.showCountries(countryInput()?.value)

export async function onCountrySelected({ dataset }: HTMLElement): Promise<void> {
  const code = dataset.code!
  const input = countryInput()
  void feedbackModal('hide')
  if (!input) return
  input.value = code
  const { cifLabel } = getCifTranslationsLabelByCompanyCountryOrEnvironment(code)
  for (const [id, text] of Object.entries({ country_selector_text: code, tax_identifier_name: cifLabel }))
    currentPage().querySelector(`#${id}`)!.textContent = text
  keepInState(input, code)
  await evaluateCIFWarning(true, code)
}
