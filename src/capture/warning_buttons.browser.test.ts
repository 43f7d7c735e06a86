import { expect, test, vi } from 'vitest'
import { drawPage } from '../../test/page'
import { startSession } from '../../test/session'
import { globalConfig } from '../core/config/global'
import { ocr } from '../core/receipt_reading'
import { addToController } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import './index'
import { onCancelAfterOcrPhotoWarning } from './warning_buttons'

test.each([
  ['a subcategory', 'select_subcategory', 1],
  ['the pages themselves', 'preview', 0],
])('pages that were turned down belong to no expense: from %s back to them', async (_where, screen, times) => {
  drawPage()
  startSession()
  const app = { camera_capture_mode: 'multiple' }
  saveJSONInLocalStorage(
    { active_company: 11, companies: [{ id: 11, settings: { settings: { app } } }] },
    'current_user',
  )
  globalConfig.templates.current = screen
  ocr.setData({ local_path: 'file:///a_0.jpg', amount: 5 })
  const preview = vi.fn(async () => true)
  addToController({ preview })
  await onCancelAfterOcrPhotoWarning()
  expect([ocr.getData(), preview.mock.calls.length]).toEqual([{}, times])
})
