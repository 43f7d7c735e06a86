/** What a deployment decides: addresses, clients, accounts. An empty host means the one that serves the page. */
export interface DeploymentSettings {
  mode: string
  environments: Record<string, EnvironmentSettings>
  legal: { es: LegalLinks; fr: LegalLinks }
  rates: Record<string, { server: string }>
  business_service: { server: string; user: string; pass: string }
  /** Reads documents, keeps attachments and measures routes; "{region}" stands for the user's. */
  extraction_service: string
  /** The hosts that the QR codes of Mexican receipts link to. */
  mexican_invoices: { authority: string; till: string }
  /** Around the credentials that a single sign-on sends back in its link. */
  sso_separator: string
  /** Masks client ids and secrets in the answer of the host lookup. */
  client_mask: string
  /** Where a browser sends crash reports and usage; without it they stay at home. A phone has services of its own. */
  reports?: string
  support_address: string
  zel_cards: { terms: string }
}

interface LegalLinks {
  terms_of_use: string
  privacy_policy: string
}

export interface EnvironmentSettings {
  host: string
  host_v2: string
  adminHost: string
  client_id: string
  client_secret: string
  auth_url?: string
  timeout?: number
  recoverPasswordUrl: string
  zelCardRatesUrl?: string
  zelCardMqtAppId?: string
  mqtPinWidgetHost?: string
}
