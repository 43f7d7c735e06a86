import { expect, test } from 'vitest'
import { ocr } from './receipt_reading'

test('a reading that comes too late belongs to nobody, and holds nobody up', async () => {
  const first = ocr.startReading()
  const formOfFirst = ocr.whenRead()
  const second = ocr.startReading()
  expect(await formOfFirst).toBe(false)

  ocr.endReading(first)
  expect([ocr.isCurrent(first), ocr.getServiceIsRunning()]).toEqual([false, true])
  const formOfSecond = ocr.whenRead()
  ocr.endReading(second)
  expect(await formOfSecond).toBe(true)
  expect([ocr.isCurrent(second), ocr.getServiceIsRunning()]).toEqual([true, false])

  ocr.resetData()
  expect(ocr.isCurrent(second)).toBe(false)
})
