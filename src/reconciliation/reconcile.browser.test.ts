import { beforeAll, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { keyValues, saveJSONInLocalStorage } from '../core/storage'
import { currentPage } from '../ui/page'
import { change } from './reconcile'

beforeAll(async () => {
  saveJSONInLocalStorage([{ key: 'lang-default-error', value: 'It has not worked' }], 'dictionary')
  keyValues.setItem('token', 'token')
  await loadTemplates()
})

test.each(['stays', 'goes back'])('whoever %s while a reconciliation fails is told of it', async (way) => {
  drawPage()
  currentPage().innerHTML = '<p>Preview</p>'
  const send = async () => {
    if (way === 'goes back') currentPage().innerHTML = '<p>Movements</p>'
    throw new Error('refused')
  }
  await change({ tag: 'TEST', send, expenses: [], setsFree: false, goOn: () => undefined })
  await expect.poll(() => document.querySelector('.mensaje')?.textContent).toContain('It has not worked')
})
