import './reconciliation.css'
import './pairing.css'
import { getActiveCompanyId } from '../core/current_user'
import { controller, modules } from '../core/registry'
import { showDialog } from '../navigation/feedback'
import type { Tap } from '../navigation/routes'
import { isTicked, tick } from '../ui/check_mark'
import { getLocalizedString } from '../ui/localization'
import { currentPage, part } from '../ui/page'
import { selectedCard } from './cards'
import { isMatchedWithTolerance } from './differences'
import { applyPermissions, barButton } from './grants'
import { markExpenses } from './known_expenses'
import { areTogether, change, unlessDone } from './reconcile'
import { matchReconcile, reconcile } from './requests'

/** What the server thinks belongs together, for the user to agree or not. */
export async function load() {
  const [pairs, categories] = await Promise.all([
    matchReconcile(selectedCard()!),
    modules.categoryRepository.getCategoriesFromFile(),
  ])
  applyPermissions()
  return {
    matches: pairs.map((pair) => ({ ...pair, isInexact: isMatchedWithTolerance(pair) })),
    categories,
    currency: modules.companyRepository.getCompanyCurrencyCode(getActiveCompanyId()),
  }
}

export function explain(): true {
  void showDialog(getLocalizedString('lang-conciliation-magic-timeout'))
  return true
}

export function afterRender({ matches }: Awaited<ReturnType<typeof load>>): void {
  if (matches.length === 0) barButton('reconcileMagic').classList.add('display-n')
  else showChoices()
}

const choices = () => [...currentPage().querySelectorAll<HTMLButtonElement>('.js-magic-selection')]

/** Each expense and each movement belongs to one pair: what is part of a chosen one can't be chosen again. */
function showChoices(): void {
  const all = choices()
  const chosen = all.filter(isTicked)
  const taken = new Set(chosen.flatMap(idsOf))
  for (const choice of all) choice.disabled = !isTicked(choice) && idsOf(choice).some((id) => taken.has(id))
  const isComplete = all.every((choice) => choice.disabled || isTicked(choice))
  part('.js-magic-all').classList.toggle('display-n', isComplete)
  part('.js-magic-none').classList.toggle('display-n', !isComplete)
  barButton('reconcileMagic').toggleAttribute('disabled', chosen.length === 0)
}

const idsOf = ({ dataset: { expense, movement } }: HTMLElement) => [`expense ${expense}`, `movement ${movement}`]

export function magicSelection(choice: HTMLElement): void {
  tick(choice, !isTicked(choice))
  showChoices()
}

/** From the top, each pair whose expense and movement are still free. */
export function setMagicAll(): void {
  const taken = new Set(choices().filter(isTicked).flatMap(idsOf))
  for (const choice of choices()) {
    const ids = idsOf(choice)
    if (ids.some((id) => taken.has(id))) continue
    tick(choice, true)
    for (const id of ids) taken.add(id)
  }
  showChoices()
  part('.js-magic-none').focus()
}

export function setMagicNone(): void {
  for (const choice of choices()) tick(choice, false)
  showChoices()
  part('.js-magic-all').focus()
}

/** Has the server reconcile the chosen pairs, and shows what is left. */
export async function conciliationReconcileMagic({ animation }: Tap): Promise<void> {
  const pairs = choices()
    .filter(isTicked)
    .map(({ dataset: { expense, movement } }) => ({ expense: expense!, movement: movement! }))
  await change({
    tag: 'ConciliationController.conciliationReconcile',
    send: () => Promise.all(pairs.map(reconcilePair)),
    expenses: pairs.map(({ expense }) => expense),
    setsFree: false,
    goOn: () => controller.conciliationMovements(animation),
  })
}

/** When another pair fails, this one can't be chosen again all the same. */
async function reconcilePair({ expense, movement }: { expense: string; movement: string }): Promise<void> {
  await unlessDone(
    () => areTogether([movement], [expense]),
    () => reconcile(expense, movement),
  )
  markExpenses([expense], false)
}
