/** What each form held when it stood there with nothing but what is stored. */
const untouched = new WeakMap<HTMLElement, string>()

const contentOf = (form: HTMLElement): string =>
  JSON.stringify(
    [...form.querySelectorAll<HTMLInputElement>('input, select, textarea, [data-code]')].map(
      ({ value, dataset }) => value ?? dataset.code,
    ),
  )

/** From now on the form tells whether its user has changed something. */
export const noteAsStored = (form: HTMLElement): unknown => untouched.set(form, contentOf(form))

export const isUntouched = (form: HTMLElement): boolean => untouched.get(form) === contentOf(form)
