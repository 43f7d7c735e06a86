import { globalConfig } from '../core/config/global'
import { getLocalizedString } from '../ui/localization'
import { app_history } from './history'
import { feedbackModal } from './modals'
import { giveUpVisit } from './screen_loader'
import { screenNamed } from './screen_table'
import { stepBack } from './typed_forms'

/** What the hardware back button of Android does, and a browser's Back. */
export class AndroidBackButtonController {
  /** The last press, whether it counted or not. The time of an event counts from the start of the page. */
  timestamp = Number.NEGATIVE_INFINITY
  readonly minTimestamp = 1000

  /** Presses that follow one another quickly count as one. */
  tapEventHandler(event: Event): void {
    event.preventDefault()
    const gap = Math.abs(event.timeStamp - this.timestamp)
    this.timestamp = event.timeStamp
    if (gap > this.minTimestamp) this.backButtonTapped()
  }

  backButtonTapped(): void {
    const { templates, ux } = globalConfig
    if (giveUpVisit() || stepBack() || screenNamed(templates.current).onHardwareBack?.()) return
    if (app_history.hasScreenBelow()) {
      if (!ux.animating) app_history.goBack()
    } else if (!globalConfig.web) askBeforeExit()
  }
}

export const androidBackButtonController = new AndroidBackButtonController()

function askBeforeExit(): void {
  feedbackModal('show', 'two_buttons_feedback', 'center', {
    title: getLocalizedString('lang-exit'),
    body: getLocalizedString('lang-exit-app'),
    buttons: [
      {
        name: getLocalizedString('lang-exit'),
        color: 'bg-c-3 color-w-0100',
        data_attributes: { ruta: 'exitApp' },
      },
      { name: getLocalizedString('lang-continue'), event_class: 'btn-msj-cerrar', color: 'bg-c-1 color-0' },
    ],
  })
}
