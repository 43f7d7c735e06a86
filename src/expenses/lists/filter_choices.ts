import { isTicked, tick } from '../../ui/check_mark'

/** The rows or chips of a filter's values. */
const inGroup = (element: HTMLElement, kind: string) => [
  ...(element.closest('.filter-group')?.querySelectorAll<HTMLElement>(kind) ?? []),
]

function choose(row: HTMLElement, isOn: boolean): void {
  tick(row, isOn)
  for (const chip of inGroup(row, '.js-selected-item'))
    if (chip.dataset.id === row.dataset.id) chip.classList.toggle('display-n', !isOn)
}

/** Ticks or unticks a value. To want none of them excludes the others. */
export function customCheckEventHandler(row: HTMLElement): void {
  const isOn = !isTicked(row)
  choose(row, isOn)
  if (!isOn) return
  const isNone = ({ dataset }: HTMLElement) => dataset.id === undefined
  for (const other of inGroup(row, '.js-custom-check')) if (isNone(other) !== isNone(row)) choose(other, false)
}

export function selectedItemEventHandler(chip: HTMLElement): void {
  chip.classList.add('display-n')
  for (const row of inGroup(chip, '.js-custom-check')) if (row.dataset.id === chip.dataset.id) tick(row, false)
}

/** Opens or closes the rows below a caption. */
export function showChecksEventHandler(caption: HTMLElement): void {
  const box = [...(caption.parentElement?.children ?? [])].find((element) => element.matches('div.js-box'))
  const isOpen = box?.classList.toggle('display-n') === false
  caption.setAttribute('aria-expanded', String(isOpen))
  const icon = caption.querySelector('span.js-icon')
  icon?.classList.toggle('icon-add', !isOpen)
  icon?.classList.toggle('icon-close', isOpen)
}
