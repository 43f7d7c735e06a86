import { closeViewer } from '../../platform/file_opener'
import { logError } from '../logging'
import { getJSONFromLocalStorage, saveJSONInLocalStorage } from '../storage'
import { deleteLocalImage, openFile, saveImageOnLocalFS } from './binary_files'

const stored = () => getJSONFromLocalStorage<string[]>('downloaded', [])

/** Shows a document of the service, perhaps a colleague's, in the phone's viewer. It stays only as long as that is open. */
export async function openDownloaded(name: string, content: Blob, attachmentType?: string): Promise<void> {
  const url = await saveImageOnLocalFS(name, content)
  saveJSONInLocalStorage([...stored(), name], 'downloaded')
  await openFile(url, attachmentType)
}

/** When the app is in front again, or starts: the phone may have closed it behind the viewer. */
export async function deleteDownloaded(): Promise<void> {
  void closeViewer()
  const shown = stored()
  if (shown.length === 0) return
  try {
    await Promise.all(shown.map(deleteLocalImage))
    saveJSONInLocalStorage(
      stored().filter((name) => !shown.includes(name)),
      'downloaded',
    )
  } catch (error) {
    logError(error, 'Delete PDF')
  }
}
