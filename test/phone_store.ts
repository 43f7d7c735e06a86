import { file_manager } from '../src/core/files/file_manager'
import { keyValues, loadKeyValues, saved } from '../src/core/storage'
import { saveExpense } from '../src/expenses/save_expense'
import { inTurnToSend } from '../src/lifecycle/uploads'

/**
 * The app's own stores, and what writes into them without a screen, built as a module that a page of the app's origin
 * can load: see `inStore` in `app.ts`.
 */
export const store = { files: file_manager, keyValues, saved, saveExpense, inTurnToSend }

await loadKeyValues()
await file_manager.initialize()
