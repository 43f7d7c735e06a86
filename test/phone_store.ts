import { file_manager } from '../src/core/files/file_manager'
import { keyValues, loadKeyValues, saved } from '../src/core/storage'

/** The app's own stores, built as a module that a page of the app's origin can load: see `inStore` in `app.ts`. */
export const store = { files: file_manager, keyValues, saved }

await loadKeyValues()
await file_manager.initialize()
