import type { TextKey } from '../core/text_keys'
import type { dayjs } from '../ui/dates'
import { getLocalizedString } from '../ui/localization'

/** Hours and minutes between their steps up and down. They can be typed, and stepped with the arrow keys. */
export function clock(start: dayjs.Dayjs, onChange: (hour: number, minute: number) => void): HTMLElement {
  const place = document.createElement('div')
  place.className = 'clock'
  const values = [start.hour(), start.minute()]
  const parts: { name: TextKey; count: number }[] = [
    { name: 'lang-hour', count: 24 },
    { name: 'lang-minutes', count: 60 },
  ]
  for (const [index, { name, count }] of parts.entries()) {
    const input = document.createElement('input')
    Object.assign(input, { type: 'text', inputMode: 'numeric', maxLength: 2, ariaLabel: getLocalizedString(name) })
    const set = (value: number) => {
      values[index] = Number.isInteger(value) && value >= 0 && value < count ? value : values[index]!
      input.value = String(values[index]).padStart(2, '0')
    }
    const step = (by: number) => {
      set((values[index]! + by + count) % count)
      onChange(values[0]!, values[1]!)
    }
    set(values[index]!)
    input.addEventListener('focus', () => input.select())
    input.addEventListener('change', () => {
      set(input.value === '' ? Number.NaN : Number(input.value))
      onChange(values[0]!, values[1]!)
    })
    input.addEventListener('keydown', (event) => {
      if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return
      event.preventDefault()
      step(event.key === 'ArrowUp' ? 1 : -1)
    })
    const wheel = document.createElement('div')
    wheel.append(
      stepButton('icon-arrow-up', () => step(1)),
      input,
      stepButton('icon-arrow-down', () => step(-1)),
    )
    place.append(wheel)
  }
  return place
}

/** For fingers: keys step the number itself. */
function stepButton(icon: string, act: () => void): HTMLElement {
  const button = document.createElement('button')
  Object.assign(button, { type: 'button', className: icon, tabIndex: -1, ariaHidden: 'true' })
  button.addEventListener('click', act)
  return button
}
