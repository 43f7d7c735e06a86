import { expect, test } from 'vitest'
import { drawPage } from '../../../test/page'
import { part } from '../page'
import { feedbackModal } from './modals'

test('a scene covers the whole page, also when it takes the place of a toast', async () => {
  drawPage()
  const modal = part('.mensaje')
  void feedbackModal('show&hide', modal, 'top', 5000)
  await feedbackModal('show', modal, 'fullscreen')
  expect(modal.getBoundingClientRect().toJSON()).toEqual(part('.app').getBoundingClientRect().toJSON())
})
