import { getActiveCompanyId } from '../core/current_user'
import { file_manager } from '../core/files/file_manager'
import { logError } from '../core/logging'
import { ocr, type Reading } from '../core/receipt_reading'
import { controller, modules } from '../core/registry'
import { isDextanoActive } from '../core/requests/extraction_service'
import { networkInfoProvider } from '../core/requests/network_info'
import { expenseModel } from '../core/state_models'
import { say } from '../navigation/feedback'
import { waitForReceipt } from '../navigation/receipt_wait'
import { dayjs } from '../ui/dates'
import { getLocalizedString } from '../ui/localization'
import { loader } from '../ui/page'
import * as my_camera from './my_camera'
import { openForm, returnToForm } from './open_form'
import { currentPreviews, getBase64ImageToSendToOcr } from './pages'
import { documentOf, signImages } from './signing'

/** Takes the receipt on the preview: keeps it on the phone, has it read, then signed, and leads on to its form. */
export async function confirmPicture(): Promise<void> {
  loader('show')
  const reading = ocr.startReading()
  try {
    const pages = currentPreviews()
    const names = fileNames(pages)
    nameFiles(names)
    const picture = await getBase64ImageToSendToOcr()
    const saved = savePages(pages, names)
    if (networkInfoProvider.isOnline()) {
      void modules.ocr.readReceipt(reading, { picture, pages, saved }).then(() => signRead(reading, pages, names[0]!))
    } else ocr.endReading(reading)
    await saved
  } catch (error) {
    logError(error, 'CONFIRMING_PICTURE_ERROR')
    if (!ocr.isCurrent(reading)) return
    // The picture is still there, and can be confirmed once more.
    ocr.resetData()
    loader('hide')
    say('problem', getLocalizedString('lang-default-error'))
    return
  }
  if (ocr.isCurrent(reading)) await loadNextView()
}

/**
 * On a slow line the same pictures must not go up beside the reading, which its user waits for; nobody waits for the signature.
 * One that fails, or whose receipt has been left meanwhile, comes with the expense. The extraction service does without.
 */
async function signRead(reading: Reading, pages: readonly string[], name: string): Promise<void> {
  if (!ocr.isCurrent(reading) || isDextanoActive()) return
  await signImages(pages, documentOf(name)).catch((error) => logError(error, 'SIGNING_PICTURE_ERROR'))
}

/** Without the ending. The signed document has the name of the first. */
function fileNames(pages: readonly string[]): string[] {
  const name = `zelvanto_${getActiveCompanyId()}_${modules.userController.getCurrentUserId()}_${Date.now()}`
  return pages.map((_, page) => (my_camera.isMultiple() ? `${name}_${page}` : name))
}

/** The receipt at hand has its pages before they are written: a session that ends meanwhile leaves them to its user. */
function nameFiles(names: string[]): void {
  const images = names.map((name) => ({ local_path: file_manager.localUrl(name + my_camera.img_extension) }))
  ocr.setDataProperty('local_path', images[0]?.local_path)
  if (images.length > 1) ocr.setDataProperty('images', images)
}

async function savePages(pages: readonly string[], names: string[]): Promise<void> {
  const save = (page: string, index: number) => {
    const picture = file_manager.b64toBlob(page.slice(page.indexOf(',') + 1), my_camera.img_content_type)
    return file_manager.saveImageOnLocalFS(names[index] + my_camera.img_extension, picture)
  }
  await Promise.all(pages.map(save))
}

/** To the form that the receipt is for; a new expense begins with its category, while the receipt is being read. */
async function loadNextView(): Promise<void> {
  if (!openForm()) await controller.select_category('slide:right')
  else if (await waitForReceipt()) {
    giveWayToReceipt()
    if (!modules.ocr.handleOcrWarnings(false)) await returnToForm()
  }
}

/** A new form begins with the present moment. Unless its user has changed that, it gives way to the receipt's, known or not. */
function giveWayToReceipt(): void {
  // A stored expense has its own moment, and what its user has made of it.
  if (expenseModel.hasData('current_expense_from_json')) return
  const isToday = expenseModel.getData('date') === dayjs().format('YYYY-MM-DD')
  if (!isToday || ocr.getDataProperty('unread')) return
  expenseModel.setData(undefined, 'date')
  // The rate of another day has no source: whoever saves before the right one is there gets it when the expense goes up.
  const source = expenseModel.getData('rate_source')
  if (source && source !== 'user_interaction' && ocr.getDataProperty('date')) expenseModel.setData('', 'rate_source')
  if (ocr.getDataProperty('hour')) expenseModel.setData(undefined, 'time')
}
