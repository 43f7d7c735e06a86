import { isTicked, tick } from '../ui/check_mark'

const formOf = (element: HTMLElement) => element.closest<HTMLElement>('[data-form]') ?? document.body

const withName = (form: HTMLElement, kind: string, name = '') =>
  [...form.querySelectorAll<HTMLElement>(`.${kind}`)].filter((element) => element.dataset.name === name)

const sameValue =
  ({ dataset }: HTMLElement) =>
  (other: HTMLElement) =>
    other.dataset.id === dataset.id

/** Ticks or unticks a value. Expenses without a report and those of reports in a status exclude each other. */
export function customCheckEventHandler(row: HTMLElement): void {
  const form = formOf(row)
  const isOn = !isTicked(row)
  tick(row, isOn)
  for (const chip of withName(form, 'js-selected-item', row.dataset.name).filter(sameValue(row)))
    chip.classList.toggle('display-n', !isOn)
  if (!isOn) return
  if (row.dataset.name === 'noReport') {
    for (const status of withName(form, 'js-custom-check', 'reportStatus')) tick(status, false)
    for (const chip of withName(form, 'js-selected-item', 'reportStatus')) chip.classList.add('display-n')
  } else if (row.dataset.name === 'reportStatus') {
    for (const noReport of withName(form, 'js-custom-check', 'noReport')) tick(noReport, false)
  }
}

export function selectedItemEventHandler(chip: HTMLElement): void {
  chip.classList.add('display-n')
  const rows = withName(formOf(chip), 'js-custom-check', chip.dataset.name)
  for (const row of rows.filter(sameValue(chip))) tick(row, false)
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
