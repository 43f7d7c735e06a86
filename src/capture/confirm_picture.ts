import { getActiveCompanyId } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import { ocr, type Reading } from '../core/receipt_reading'
import { controller, modules, notBuilt } from '../core/registry'
import { networkInfoProvider } from '../core/requests/network_info'
import { settingsRepository } from '../core/settings'
import { showErrorToast } from '../navigation/feedback'
import { waitForReceipt } from '../navigation/receipt_wait'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import { my_camera } from './my_camera'
import { hasForm, returnToForm } from './open_form'
import { currentPreviews, getBase64ImageToSendToOcr } from './pages'

/** A receipt that its user has confirmed. */
interface Receipt {
  /** As data URLs. */
  pages: readonly string[]
  /** All pages in one, for the reading. */
  picture: string
  /** That of its first file, without the ending; its signed document has the same. */
  name: string
}

const getFileNameRoute = (): string =>
  `zelvanto_${getActiveCompanyId()}_${modules.userController.getCurrentUserId()}_${Date.now()}`

/** Takes the receipt on the preview: keeps it on the phone, has it signed and read, and leads on to its form. */
export async function confirmPicture(): Promise<void> {
  loader('show')
  const reading = ocr.startReading()
  try {
    const pages = currentPreviews()
    const picture = await getBase64ImageToSendToOcr()
    const name = await savePreviewLocally(pages)
    // In the background.
    if (networkInfoProvider.isOnline()) void read({ pages, picture, name }, reading)
    else ocr.endReading(reading)
  } catch (error) {
    // The picture is still there, and can be confirmed once more.
    logError(error, 'CONFIRMING_PICTURE_ERROR')
    ocr.endReading(reading)
    loader('hide')
    void showErrorToast(getLocalizedString('lang-default-error'))
    return
  }
  await loadNextView()
}

/** Writes the pages into files of their own, which the receipt at hand names from now on; gives the name of the first. */
async function savePreviewLocally(pages: readonly string[]): Promise<string> {
  const base = getFileNameRoute()
  const names = pages.map((_, index) => (my_camera.isMultiple() ? `${base}_${index}` : base))
  const paths = await Promise.all(
    pages.map((page, index) => {
      const picture = file_manager.b64toBlob(page.slice(page.indexOf(',') + 1), my_camera.img_content_type)
      return file_manager.saveImageOnLocalFS(names[index] + my_camera.img_extension, picture)
    }),
  )
  ocr.setDataProperty('local_path', paths[0])
  if (paths.length > 1)
    ocr.setDataProperty(
      'images',
      paths.map((local_path) => ({ local_path })),
    )
  return names[0]!
}

/** However it ends, the form no longer waits for it. */
async function read(receipt: Receipt, reading: Reading): Promise<void> {
  try {
    if (settingsRepository.getSettings('activate_dextano')) await notBuilt('ocr.handleDextano', undefined)
    else {
      void modules.expensePicController.signImages(receipt.pages, `${receipt.name}.pdf`)
      await notBuilt('ocr.sendImageToAPIAndProcessOCR', undefined)
    }
  } catch (error) {
    logError(error, 'PROCESSING_OCR_FAIL')
  }
  ocr.endReading(reading)
}

/** To the form that the receipt is for; a new expense begins with its category, while the receipt is being read. */
async function loadNextView(): Promise<void> {
  if (!hasForm()) await controller.select_category('slide:right')
  else if ((await waitForReceipt()) && !notBuilt('ocr.handleOcrWarnings', false)) await returnToForm()
}
