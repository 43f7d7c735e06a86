import { globalConfig } from '../core/config/global'

/** In the browser build the page's address names the screen on display, also once Back has changed the address alone. */
export function nameScreenInAddress(): void {
  const { templates, web } = globalConfig
  if (web && templates.current) history.replaceState(history.state, '', `#${templates.current}`)
}
