import { getCurrentUserActiveCompany } from '../core/current_user'
import type { ZelCard, ZelCardProvider } from '../core/records/zel_card'

/** What a card platform does for the company: "limits" and "see-card-balance" are shown with its cards. */
type ProviderFeature = 'limits' | 'see-card-balance'

const programmes = () => getCurrentUserActiveCompany()?.zel_card_companies ?? []

const programmeOf = (provider: ZelCardProvider) => programmes().find((each) => each.provider.id === provider)

export const hasProviderFeature = (provider: ZelCardProvider, featureName: ProviderFeature): boolean =>
  programmeOf(provider)?.provider.features?.some(({ name }) => name === featureName) ?? false

/** The company's name at the platform of a card; empty when the company has none there. */
export function getZelCardBusinessToken({ zel_card_company_id, provider }: ZelCard): string {
  const own = programmes().find(({ id }) => id === zel_card_company_id)
  return (own ?? programmeOf(provider))?.provider_business_token ?? ''
}
