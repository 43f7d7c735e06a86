import { globalConfig } from '../core/config/global'
import { App } from '../core/requests/older_requests'
import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { storedRecord } from '../core/stored_record'

export interface Currency {
  code: string
  symbol: string
  name: string
}

interface Codes {
  codes?: Record<string, Currency>
  /** "YYYY-MM-DD HH:mm:ss". */
  lastUpdate: string
}

function getServerUri(): string {
  const { servers } = globalConfig.rates
  return (servers[globalConfig.mode] ?? servers.dev)!.server
}

/** The world's currencies by code, as the rates service publishes them. */
export const rates = {
  getServerUri,

  /** Refreshes the list once a start; nothing waits for it, and without an answer the old one serves on. */
  async init(): Promise<void> {
    const answer = await App.loadExternalAjax<Codes>('GET', `${getServerUri()}/codes`).catch(() => undefined)
    if (answer) rates.setCurrencies(answer)
  },

  setCurrencies({ codes, lastUpdate }: Codes): void {
    if (!codes) return
    const stored = keyValues.getItem('currency-list') && keyValues.getItem('currency-list-update')
    if (stored && stored >= lastUpdate) return
    keyValues.setItem('currency-list-update', lastUpdate)
    const inOrder = Object.entries(codes).sort(([one], [other]) => (one < other ? -1 : 1))
    if (inOrder.length > 0) saveJSONInLocalStorage(Object.fromEntries(inOrder), 'currency-list')
  },

  getCurrencies: () => storedRecord<Record<string, Currency | undefined> | null>('currency-list', null),

  getCurrency: (code?: string | null) => rates.getCurrencies()?.[code ?? globalConfig.rates.defaultCurrency],

  getCurrencySymbolOrCode(code: string): string {
    const currency = rates.getCurrency(code)
    return currency?.symbol || currency?.code || code
  },
}

export type Rates = typeof rates
