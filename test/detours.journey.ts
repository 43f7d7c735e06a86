import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import type { State } from '../sandbox/state'
import { openAdvances, saveButton, typeLine } from './advance_steps'
import { openPhone, type Phone } from './app'
import { launchOptions } from './browser'
import { goHome, tap } from './log_in'
import { comeToFront, openLink, push } from './messages'
import { openCamera } from './receipts/photograph'
import { openReports } from './report_steps'
import { atRest, pressBack } from './waits'

type Do = (page: Page) => Promise<unknown>

const inTurn =
  (...all: Do[]): Do =>
  async (page) => {
    for (const one of all) await one(page)
  }
const onScreen = (selector: string) => `.data-contenido.current ${selector}`
const inSheet = (selector: string) => `.page-in-page ${selector}`
const tapOn =
  (selector: string, hasText?: string): Do =>
  (page) =>
    page.locator(selector, { hasText }).first().tap()

/** A step on the way to a saved expense. */
interface Step {
  name: string
  /** Leads there from the step before. */
  go: Do
  /** Can be seen there, and on no step before. */
  sign: string
  /** Of what lies over a screen: it has gone when its user comes back, who opens it again and goes on with this. */
  choose?: Do
}

const add = (kind: string) =>
  inTurn(
    (page) => tap(page, 'Añadir'),
    (page) => tap(page, kind),
  )

/** Beside a picture, one value is typed at a time. */
const type =
  (entries: Record<string, string>): Do =>
  async (page) => {
    const beside = page.locator(onScreen('#focused_input_container'))
    for (const [name, value] of Object.entries(entries)) {
      const field = page.locator(onScreen(`[name="${name}"]`))
      await field.tap()
      if (await beside.isVisible()) {
        await beside.locator('.input:visible').fill(value)
        await beside.getByRole('button').tap()
      } else await field.fill(value)
    }
  }

const receipt = `BAR LA TERRAZA
CIF B61599262
Ticket 004512
05/12/2026 13:20
Menu del dia   18.40
TOTAL EUR   18.40`

async function photograph(): Promise<Buffer> {
  const camera = await openCamera(launchOptions.executablePath)
  const taken = await camera.photograph(receipt, 0)
  await camera.close()
  return taken
}
let photo: Promise<Buffer> | undefined

const takePicture: Do = async (page) => {
  photo ??= photograph()
  const chooser = page.waitForEvent('filechooser')
  await tapOn(onScreen('.js-photo-from-library'))(page)
  await (await chooser).setFiles({ name: 'any.jpg', mimeType: 'image/jpeg', buffer: await photo })
}

/** How to take a picture need be said only once. */
const waitForCamera: Do = async (page) => {
  await page.locator('.data-contenido.current.bg-transparent').waitFor()
  await atRest(page)
  const never = page.getByRole('checkbox', { name: 'No volver a mostrar' })
  if (!(await never.isVisible())) return
  await never.tap()
  await tap(page, 'Aceptar')
  await never.waitFor({ state: 'hidden' })
}

const confirm: Do = (page) => tap(page, 'Confirmar')
const camera = (go: Do, name = 'camera'): Step => ({
  name,
  go: inTurn(go, waitForCamera),
  sign: onScreen('.camera-button'),
})
const preview = (name = 'preview'): Step => ({ name, go: takePicture, sign: onScreen('#preview_photo') })
const tile = (name: string) => onScreen(`.tile:has-text("${name}")`)
const categories = (go: Do): Step => ({ name: 'categories', go, sign: tile('Peaje') })
const form = (go: Do, id = 'new', name = 'form'): Step => ({
  name,
  go,
  sign: onScreen(`.js-expense-data-container[data-id="${id}"]`),
})
const comment = { comments: 'Con el cliente' }
const typed = (id?: string, entries: Record<string, string> = comment): Step => form(type(entries), id, 'typed')
const list = (name: string, opener: string, choice: string, hasText?: string): Step => ({
  name,
  go: tapOn(onScreen(opener)),
  sign: choice,
  choose: tapOn(choice, hasText),
})

const lists = [
  list('currencies', '.js-select-currency-from-populars', '.mensaje [data-code="USD"]'),
  list('other categories', '.js-change-ticket-category', inSheet('.tile'), 'Peaje'),
  list('reports', '[data-ruta="selectReport"]', inSheet('.report-choice'), 'Gastos'),
  list('cost centers', '[data-ruta="selectCostCenter"]', inSheet('.selector-option'), 'Obra civil'),
]

const ways: Record<string, Step[]> = {
  'by hand': [
    categories(add('Añadir manualmente')),
    form(tapOn(tile('Aparcamiento'))),
    typed('new', { ...comment, name: 'Garaje Norte', amount: '12.5', ticket_num: 'A-1' }),
    ...lists,
    camera(tapOn(onScreen('.no_pic')), 'camera from the form'),
    preview('preview from the form'),
    form(confirm, 'new', 'form with its photo'),
  ],
  'by photo': [camera(add('Hacer foto')), preview(), categories(confirm), form(tapOn(tile('Formación'))), typed()],
  'several pages': [
    camera(add('Hacer foto')),
    preview(),
    camera(tapOn(onScreen('.js-add-other-pic-handler')), 'second camera'),
    preview('second preview'),
    categories(confirm),
    form(tapOn(tile('Formación'))),
  ],
  'a payment without its photo': [
    camera(tapOn(onScreen('[data-id="e1"]'))),
    preview(),
    categories(confirm),
    form(tapOn(tile('Peaje')), 'e1'),
    typed('e1'),
  ],
  'an invoice without its category': [
    categories(tapOn(onScreen('[data-id="e17"]'))),
    form(tapOn(tile('Peaje')), 'e17'),
    typed('e17'),
  ],
  'a stored expense': [form(tapOn(onScreen('[data-id="e3"]')), 'e3'), typed('e3'), ...lists.slice(1)],
  'an expense of an open report': [
    {
      name: 'report',
      go: inTurn(openReports, tapOn(onScreen('[data-ruta="report_detail"][data-id="r1"]'))),
      sign: onScreen('.report-head'),
    },
    form(tapOn(onScreen('[data-id="e5"]')), 'e5'),
    typed('e5'),
  ],
  kilometres: [
    form(add('Kilómetros')),
    {
      name: 'routes',
      go: tapOn(onScreen('.field-choice'), 'Seleccionar trayecto'),
      sign: inSheet(':text("Trayectos habituales")'),
      choose: inTurn(tapOn(inSheet(':text("Trayectos habituales")')), tapOn(inSheet(':text("Oficina - Sagunto")'))),
    },
    typed(),
  ],
  'an allowance': [
    categories(add('Añadir manualmente')),
    { name: 'allowances', go: tapOn(tile('Dietas')), sign: tile('Media dieta') },
    form(tapOn(tile('Media dieta'))),
    typed(),
    list('other allowances', '.js-change-allowance', inSheet('.tile'), 'Dieta completa'),
  ],
  'a line of an advance': [
    {
      name: 'advance',
      go: inTurn(openAdvances, tapOn(onScreen('[data-ruta="advance_payment_detail"]'), 'Bilbao')),
      sign: onScreen('.advance-head'),
    },
    {
      name: 'line',
      go: inTurn(tapOn('.js-new-advance-payment-line'), (page) => typeLine(page, 'Comidas', '220', '1.1')),
      sign: inSheet('[name="comments"]'),
      choose: async () => undefined,
    },
  ],
}

/** Somebody looks at another expense, in pounds and in a report; asked about what they have typed, they go on. */
const goTo =
  (sign: string, come: Do): Do =>
  async (page) => {
    await come(page)
    const question = page.locator('.js-leave-form')
    await page.locator(sign).or(question).first().waitFor()
    if (await question.isVisible()) await question.tap()
    await page.locator(sign).waitFor()
    await atRest(page)
  }
const otherForm = onScreen('.js-expense-data-container[data-id="e9"]')
const openOther = goTo(otherForm, (page) => openLink(page, 'my/expense/e9'))

/** Of the phone's own: a message asks for its photo. */
const payment = 'e19'

const detours: Record<string, Do> = {
  'a link': inTurn(openOther, pressBack),
  'a message': inTurn(
    goTo(otherForm, async (page) => {
      await push(page, { id: 2001, user_id: 101, notification_type: 6, data: { expense_id: 'e9' } }, true)
      await comeToFront(page)
    }),
    pressBack,
  ),
  'another expense changed': inTurn(
    openOther,
    type({ comments: 'Not for this one' }),
    lists[0]!.go,
    lists[0]!.choose!,
    atRest,
    pressBack,
    tapOn('.js-leave-form'),
  ),
  'a payment completed': inTurn(
    goTo(onScreen('.camera-button'), async (page) => {
      await push(page, { id: 2002, user_id: 101, notification_type: 1, data: { expense_id: payment } }, true)
      await comeToFront(page)
    }),
    waitForCamera,
    takePicture,
    confirm,
    tapOn(tile('Peaje')),
    tapOn(onScreen(`.js-expense-data-container[data-id="${payment}"] .button[data-ruta="saveTicket"]`)),
    (page) =>
      page
        .locator(onScreen(`[data-id="${payment}"]`))
        .first()
        .waitFor({ state: 'detached' }),
  ),
}

/** The tests begin at ten o'clock, and new pictures are named after the moment. */
const withoutTime = (text: string) => text.replace(/10:\d\d(:\d\d)?/g, 'now').replace(/\d{13}/g, '0')

/** What the screen holds, field by field. */
const read = async (page: Page): Promise<string[]> => {
  const fields = ':is(input, textarea, select, [data-code], .field-choice, .field-text, img):not(.display-n)'
  const held = await page.locator(`${onScreen(fields)}, ${inSheet(`${fields}:visible`)}`).evaluateAll((all) =>
    all.map((one) => {
      const { type, checked, value, name } = one as HTMLInputElement
      const { naturalWidth, naturalHeight } = one as HTMLImageElement
      const isTicked = type === 'radio' || type === 'checkbox'
      const content = naturalWidth ? `${naturalWidth} x ${naturalHeight}` : value || one.textContent?.trim()
      return `${name || one.className}: ${isTicked ? `${value} ${checked}` : content}`
    }),
  )
  return held.map(withoutTime)
}

const isSave = ({ method, path, status }: { method: string; path: string; status?: number }) =>
  status && method !== 'GET' && /\/(expenses|advance-payment-lines)\b/.test(path)

/** Saves what stands there, and answers every question with yes. */
async function save({ page, sandbox }: Phone): Promise<void> {
  const countSaves = async () => (await sandbox.requests()).filter(isSave).length
  const before = await countSaves()
  const isSheet = await page.locator('.page-in-page').isVisible()
  await (isSheet ? saveButton(page) : page.locator(onScreen('.button[data-ruta^="save"]')).last()).tap()
  const goOn = page.locator('.mensaje [class*="save-ticket-no-check"]')
  for (let patience = 20; (await countSaves()) === before; patience -= 1) {
    if (patience === 0) throw new Error(`The service gets nothing. ${await page.locator('.mensaje').innerText()}`)
    await atRest(page)
    if (await goOn.isVisible()) await goOn.tap()
  }
}

/** Everything that the service has got since, but for the payment that was completed. Pictures go by their sizes. */
async function storedSince(before: State, { sandbox }: Phone): Promise<unknown[]> {
  const records = ({ expenses, advance_payment_lines }: State) =>
    [...expenses, ...advance_payment_lines].map((one) => JSON.stringify(one))
  const known = new Set(records(before))
  const now = await sandbox.state()
  const plain = (record: string): string =>
    now.pictures.reduce(
      (text: string, { name, size }: { name: string; size: number }) => text.replaceAll(name, `${size} bytes`),
      withoutTime(record),
    )
  const found = records(now).filter((one) => !known.has(one))
  return found.map((one) => JSON.parse(plain(one))).filter(({ _id }) => _id !== payment)
}

/** What a way leads to. */
interface Outcome {
  /** By the steps with a detour: what the screen held before, and after it. */
  before: Record<string, string[]>
  after: Record<string, string[]>
  stored: unknown[]
}

/** Goes a way to its end, with the given detours at its steps. */
async function enter(phone: Phone, way: string, at: Record<string, string> = {}): Promise<Outcome> {
  const app = way === 'several pages' ? { camera_capture_mode: 'multiple', multiple_mode_max_images: 3 } : {}
  const company = { id: 11, alert_types_company: [], settings: { settings: { app } } }
  await goHome(phone, 'lucia', { days: 12, companies: [company] })
  const { page, sandbox } = phone
  const start = await sandbox.state()
  const before: Outcome['before'] = {}
  const after: Outcome['after'] = {}
  const isSeen = (sign: string) => page.locator(sign).first().isVisible()
  let screen = ''
  for (const { name, go, sign, choose } of ways[way]!) {
    // A photo is still being read when its user turns to something else.
    const isRead = ways[way]!.some((step) => step.name === 'preview')
    if (at[name] && name === 'categories' && isRead)
      await sandbox.faults([{ path: '/api/ocr/getText', hold: true, times: 1 }])
    await go(page)
    await page.locator(sign).first().waitFor()
    if (!choose) screen = sign
    if (at[name]) {
      await atRest(page)
      before[name] = await read(page)
      await detours[at[name]]!(page)
      await sandbox.faults([])
      await atRest(page)
      const found = await page.locator('.data-contenido.current').innerText()
      if (!(await isSeen(screen))) throw new Error(`From "${name}", Back leads to "${found.slice(0, 50)}"`)
      if (!(await isSeen(sign))) await go(page)
      await atRest(page)
      after[name] = await read(page)
    }
    if (!choose) continue
    await choose(page)
    await atRest(page)
  }
  await save(phone)
  return { before, after, stored: await storedSince(start, phone) }
}

const phones: Phone[] = []
afterAll(() => Promise.all(phones.map((phone) => phone.close())))
const undisturbed: Record<string, Promise<Outcome>> = {}

/** Who completes a payment comes back from there only to another expense that they are entering, else home. */
const leadsHome = (step: string, detour: string) =>
  detour === 'a payment completed' && ['report', 'advance', 'line'].includes(step)

/** Each detour at each step by itself. */
const all = Object.entries(ways).flatMap(([way, steps]) =>
  steps.flatMap(({ name }) =>
    Object.keys(detours).flatMap((detour) => (leadsHome(name, detour) ? [] : [[way, `${name}: ${detour}`]])),
  ),
)
/** Four ways, with a detour at every second step. */
const some = ['by hand', 'a payment without its photo', 'a stored expense', 'kilometres'].map((way) => {
  const kinds = Object.keys(detours)
  const steps = ways[way]!.filter((_, place) => place % 2 === 0)
  return [way, steps.map(({ name }, place) => `${name}: ${kinds[place % kinds.length]}`).join(', ')]
})

/** `DETOURS=all npm test -- detours --sequence.concurrent --maxConcurrency 3` tries them all, on three phones. */
test.each(process.env.DETOURS ? all : some)('a detour changes nothing (%s; %s)', async (way, plan) => {
  const phone = phones.pop() ?? (await openPhone())
  try {
    undisturbed[way!] ??= enter(phone, way!)
    const { stored } = await undisturbed[way!]!
    const at = Object.fromEntries(plan!.split(', ').map((one) => one.split(': ')))
    const outcome = await enter(phone, way!, at)
    expect(outcome).toEqual({ ...outcome, after: outcome.before, stored })
  } finally {
    phones.push(phone)
  }
})
