import { addShared, late } from '../core/late'
import { addEvents, tap } from '../navigation/events'

declare module '../core/registry' {
  interface Modules {
    expensePicController: typeof import('./expense_pic_controller').expensePicController
  }
}

addShared(() => import('./shared'))

const images = late(() => import('./expense_images'))

addEvents([['.no_pic_download', tap, images.noPicDownloadEventHandler]])
