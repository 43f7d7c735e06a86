import { get, set } from 'lodash-es'
import type { ExpenseImage } from './records/expense'

/** What is known of the receipt at hand: its picture on the phone, and what has been read from it. */
export interface ReadReceipt {
  local_path?: string
  /** The pages, when there are several. */
  images?: ExpenseImage[]
  /** The category that its user has chosen before the form opened. */
  categoryId?: string
  /** Nobody has looked at the picture: there was no network, or the service has failed. Stored with the expense. */
  unread?: boolean
  /** Its `date` is only the day on which it was read. Stored with the expense. */
  unread_date?: boolean
  [key: string]: unknown
}

/** Stands for the reading of one picture. */
export type Reading = symbol

let data: ReadReceipt = {}
/** That of a new expense, for as long as another record's form has its place. */
let laidAside: ReadReceipt | undefined
let current: Reading | undefined
let isRunning = false
let waiting: ((isRead: boolean) => void)[] = []

function end(isRead: boolean): void {
  const released = waiting
  waiting = []
  isRunning = false
  for (const goOn of released) goOn(isRead)
}

/**
 * The receipt at hand prefills the form. Another capture or another expense takes its place at any time: whoever reads a
 * picture asks `isCurrent` after each wait, and writes and opens nothing once it is over.
 */
export const ocr = {
  resetData(): void {
    data = {}
    laidAside = undefined
    ocr.giveUpReading()
  },
  /** For the form of a stored expense, which comes with a receipt of its own unless one has been taken for it. */
  layAside(isOfStored = false): void {
    laidAside ??= isOfStored ? {} : data
    if (isOfStored) return
    data = {}
    ocr.giveUpReading()
  },
  /** A new expense goes on with its own receipt, whatever its user has looked at meanwhile. */
  takeUp(): void {
    data = laidAside ?? data
    laidAside = undefined
  },
  ofNewExpense: (): ReadReceipt => laidAside ?? data,
  setData(receipt: ReadReceipt): void {
    data = receipt
  },
  /** The record itself, not a copy. */
  getData: (): ReadReceipt => data,
  setDataProperty(path: string, value: unknown): void {
    set(data, path, value)
  },
  getDataProperty: <T = unknown>(path: string): T | null => get(data, path, null) as T | null,

  /** Begins with a new receipt; its form waits until the reading has ended, well or not. */
  startReading(): Reading {
    ocr.resetData()
    data = { unread: true }
    current = Symbol('reading')
    isRunning = true
    return current
  },
  isCurrent: (reading: Reading): boolean => reading === current,
  endReading(reading: Reading): void {
    if (ocr.isCurrent(reading)) end(true)
  },
  /** For who goes on without it: the picture stays, and nothing else changes any more. */
  giveUpReading(): void {
    current = undefined
    end(false)
  },
  getServiceIsRunning: (): boolean => isRunning,
  /** Resolves when nothing is being read any more; with false when another receipt has taken the place of this one. */
  whenRead: (): Promise<boolean> =>
    isRunning ? new Promise((resolve) => waiting.push(resolve)) : Promise.resolve(true),
}
