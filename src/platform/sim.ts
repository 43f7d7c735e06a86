export interface SimInfo {
  /** The SIM's country, "" when it names none. */
  countryCode: string
  carrierName: string
}

/** A Spanish SIM. */
export const getSimInfo = async (): Promise<SimInfo> => ({ countryCode: 'ES', carrierName: 'Sandbox' })
