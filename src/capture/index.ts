import './icons.css'
import { deleteUnusedPictures } from '../core/files/unused_pictures'
import { addShared, late } from '../core/late'
import { addToController } from '../core/registry'
import { addSteps } from '../lifecycle/steps'
import { addEvents, tap } from '../navigation/events'
import { addScreens, type Opens } from '../navigation/screens'
import { whenIdle } from '../platform/idle'

declare module '../core/registry' {
  interface Modules {
    expensePicController: typeof import('./shared').expensePicController
    my_camera: typeof import('./shared').my_camera
  }
  interface Controller {
    camera: Opens<typeof import('./camera_screen')>
    preview: Opens<typeof import('./preview_screen')>
    startCamera: typeof import('./take_picture').startCamera
  }
}

addShared(() => import('./shared'))

const attachments = late(() => import('./attachments'))
const camera = late(() => import('./camera_screen'))
const confirmation = late(() => import('./confirm_picture'))
const crop = late(() => import('./crop/crop_mode'))
const flash = late(() => import('./flash'))
const images = late(() => import('./expense_images'))
const preview = late(() => import('./preview_screen'))
const shutter = late(() => import('./take_picture'))
const wayBack = late(() => import('./leave_capture'))
const unsigned = late(() => import('./unsigned_receipts'))
const warning = late(() => import('./warning_buttons'))

const onHardwareBack = () => {
  void wayBack.leaveCapture()
  return true
}
const picture = { fullScreen: true, ground: 'black', enters: () => null, onHardwareBack } as const
addScreens({
  camera: { ...picture, code: () => import('./camera_screen') },
  preview: { ...picture, code: () => import('./preview_screen') },
})

addToController({ startCamera: shutter.startCamera })

addEvents([
  ['.js-start-camera', tap, shutter.startCameraEventHandler],
  ['.camera-button', tap, shutter.cameraButtonEventHandler],
  ['.js-photo-from-library', tap, shutter.photoFromLibraryEventHandler],
  ['.close-camera', tap, wayBack.leaveCapture],
  ['.js-flash-btn', tap, flash.flashBtnEventHandler],
  ['.do-not-show-again', tap, camera.toggleHelp],
  ['.close-info-camera', tap, camera.closeInfoCameraEventHandler],
  ['.js-on-preview-clicked', tap, preview.onPreviewClicked],
  ['.js-delete-image-preview', tap, preview.onPreviewDeleteImageClicked],
  ['.js-repeat-picture', tap, preview.onRepeatExpensePicture],
  ['.js-add-other-pic-handler', tap, preview.addNewPicture],
  ['.js-enable-crop-mode', tap, crop.enableCropMode],
  ['.js-disable-crop-mode', tap, crop.disableCropMode],
  ['.js-accept-crop', tap, crop.acceptCrop],
  ['.js-open-camera', tap, confirmation.confirmPicture],
  ['.js-on-confirm-photo-after-warning-from-form', tap, warning.onConfirmAfterOcrPhotoWarningFromForm],
  ['.js-on-confirm-photo-after-warning-from-photo', tap, warning.onConfirmAfterOcrPhotoWarningFromPhoto],
  ['.js-on-cancel-photo-after-warning', tap, warning.onCancelAfterOcrPhotoWarning],
  ['.no_pic', tap, shutter.startCameraEventHandler],
  ['.no_pic_download', tap, images.noPicDownloadEventHandler],
  ['.js-show-modal-attachment-download-modal', tap, attachments.handleShowModalAttachmentDownload],
  ['.js-download-single-attachment', tap, attachments.handleDownloadSingleAttachment],
  ['.js-show-modal-attachment-attachment', tap, attachments.handleShowModalAttachmentDelete],
  ['.js-delete-attachment', tap, attachments.deleteAttachmentFromExpense],
  ['.js-add-attachment', tap, attachments.addAttachmentToExpense],
])

addSteps({ resume: camera.wakeCamera })
const signWaiting = () => whenIdle(unsigned.signWaiting)
addSteps({ checked: signWaiting, resume: signWaiting, synchronized: signWaiting })
addSteps({ synchronized: () => whenIdle(deleteUnusedPictures) })
