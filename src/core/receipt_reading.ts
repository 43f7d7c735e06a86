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

/**
 * The receipt at hand prefills the form. Another capture or another expense takes its place at any time: whoever reads a
 * picture asks `isCurrent` after each wait, and writes and opens nothing once it is over.
 */
export const ocr = {
  resetData(): void {
    data = {}
    current = undefined
    isRunning = false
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

  /** Begins with a new receipt, which the next screens wait for. */
  startReading(): Reading {
    ocr.resetData()
    current = Symbol('reading')
    isRunning = true
    return current
  },
  isCurrent: (reading: Reading): boolean => reading === current,
  endReading(reading: Reading): void {
    if (ocr.isCurrent(reading)) isRunning = false
  },
  getServiceIsRunning: (): boolean => isRunning,
}
