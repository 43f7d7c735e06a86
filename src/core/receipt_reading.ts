import { get, set } from 'lodash-es'
import { comesToHand, type ExpenseAtHand, expenseAtHand, ofExpense } from './expense_at_hand'
import type { ReadReceipt } from './records/expense'

/** Stands for the reading of one picture. */
export interface Reading {
  readonly expense: ExpenseAtHand
}

interface Receipt {
  data: ReadReceipt
  /** The last reading, until it is given up. */
  reading?: Reading
  isRunning: boolean
  waiting: ((isRead: boolean) => void)[]
}

const receiptOf = ofExpense<Receipt>(() => ({ data: {}, isRunning: false, waiting: [] }))

function end(receipt: Receipt, isRead: boolean): void {
  const released = receipt.waiting
  receipt.waiting = []
  receipt.isRunning = false
  for (const goOn of released) goOn(isRead)
}

const isLast = (reading: Reading): boolean => receiptOf(reading.expense).reading === reading

/** The receipt of the expense at hand, which prefills its form. Another capture can take its place at any time. */
export const ocr = {
  resetData(): void {
    receiptOf().data = {}
    ocr.giveUpReading()
  },
  setData(receipt: ReadReceipt): void {
    receiptOf().data = receipt
  },
  /** The record itself, not a copy. */
  getData: (): ReadReceipt => receiptOf().data,
  setDataProperty<Path extends keyof ReadReceipt>(path: Path, value: ReadReceipt[Path]): void {
    set(receiptOf().data, path, value)
  },
  getDataProperty: <Path extends keyof ReadReceipt>(path: Path): ReadReceipt[Path] | null =>
    get(receiptOf().data, path, null),

  /** Begins with a new receipt; its form waits until the reading has ended, well or not. */
  startReading(): Reading {
    ocr.resetData()
    const reading = { expense: expenseAtHand() }
    Object.assign(receiptOf(), { data: { unread: true }, reading, isRunning: true })
    return reading
  },
  /** Whether its receipt is still the one at hand. */
  isCurrent: (reading: Reading): boolean => isLast(reading) && reading.expense === expenseAtHand(),
  /**
   * Whoever reads a picture asks this after each wait, and writes nothing when it is false. While the user looks at
   * another expense, the answer waits.
   */
  async goesOn(reading: Reading): Promise<boolean> {
    if (isLast(reading)) await comesToHand(reading.expense)
    return ocr.isCurrent(reading)
  },
  endReading(reading: Reading): void {
    if (isLast(reading)) end(receiptOf(reading.expense), true)
  },
  /** For who goes on without it: the picture stays, and nothing else changes any more. */
  giveUpReading(): void {
    receiptOf().reading = undefined
    end(receiptOf(), false)
  },
  getServiceIsRunning: (): boolean => receiptOf().isRunning,
  /** Resolves when nothing is being read any more; with false when another receipt has taken the place of this one. */
  whenRead: (): Promise<boolean> =>
    receiptOf().isRunning ? new Promise((resolve) => receiptOf().waiting.push(resolve)) : Promise.resolve(true),
}
