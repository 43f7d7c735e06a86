/** What the phone says of itself. */
export const device = {
  platform: 'Android',
  version: '13',
  manufacturer: 'Chromium',
  model: 'Web view',
  /** Of what shows the page. */
  get shellVersion() {
    return /Chrom\w+\/([\d.]+)/.exec(navigator.userAgent)?.[1]
  },
  /** The language and country the phone is set to: "pt-BR". */
  get language() {
    return navigator.language
  },
  /** Names this phone for as long as its data are kept. */
  get uuid() {
    const kept = localStorage.getItem('device') ?? crypto.randomUUID()
    localStorage.setItem('device', kept)
    return kept
  },
}
