import { get, set } from 'lodash-es'
import type { ExpenseImage } from './records/expense'

/** What is known of the receipt at hand: its picture on the phone, and what has been read from it. */
export interface ReadReceipt {
  local_path?: string
  /** The pages, when there are several. */
  images?: ExpenseImage[]
  /** The category that its user has chosen before the form opened. */
  categoryId?: string
  [key: string]: unknown
}

/** Stands for the reading of one picture. */
export type Reading = symbol

let data: ReadReceipt = {}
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
    ocr.giveUpReading()
  },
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
