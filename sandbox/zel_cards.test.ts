/*
 * Checks company cards over HTTP, each test in its own sandbox. One compares the balance of a
 * limit with the movements behind it; the other takes a new card through its activation, from
 * control code to consent, and reads the stored card between the steps.
 */
import { expect, test } from 'vitest'
import { lucia, startSandbox } from './testing.ts'

test("what is left of a card's monthly limit agrees with its movements", async () => {
  const { call, headersOf } = await startSandbox()
  const headers = { ...(await headersOf(lucia)), business: 'swan-brisaluz' }
  const path = '/api/zel-card/business/swan-brisaluz/actions/get-transactions?card_token=card-501'
  const { data: movements } = await (await call(path, { method: 'POST', headers })).json()
  const { data: limits } = await (await call('/api/zel-card/501/actions/get-card-balances', { headers })).json()
  // The Swedish locale writes dates as YYYY-MM-DD, so the first seven characters are the year and
  // month in local time, ready to compare with the start of mov_date.
  const month = new Date().toLocaleDateString('sv').slice(0, 7)
  const counted = movements.filter(
    (one: { mov_date: string; status: string }) =>
      one.mov_date.startsWith(month) && ['PENDING', 'COMPLETED'].includes(one.status),
  )
  const spent = counted.reduce((sum: number, one: { amount: number }) => sum + one.amount, 0)
  const monthly = limits.find((one: { window: number; mcc_group: unknown }) => one.window === 2 && !one.mcc_group)
  // Adding decimal amounts leaves small rounding errors, so the comparison allows a difference
  // below 0.005.
  expect(monthly.amount - monthly.balance.amount).toBeCloseTo(spent)
})

test('a new card works once its code is right and its holder has agreed', async () => {
  const { call, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  // Fetched anew at each call, since an earlier answer would not show the card's new state.
  const cardNow = async () => (await state()).zel_cards.find((one) => one.id === 502)!
  const activate = async (control_code: string) => {
    const json = { state: 'ACTIVE', reason: 'APP_USER_INTERACTION', control_code }
    return call('/api/zel-card/502/actions/updateCardState', { method: 'POST', headers, json })
  }
  expect((await activate('0000000000')).status).toBe(422)
  const { data } = await (await activate((await cardNow()).control_code)).json()
  // The right code alone doesn't activate the card; it only yields the address of the consent
  // page.
  expect((await cardNow()).zel_card_state).toBe('UNACTIVATED')

  const consent = await (await call(new URL(data.consentUrl).pathname)).text()
  // Agreeing means following the link in the page, as a tap on it would.
  await call(consent.match(/href="(\/sandbox\/cards[^"]+)"/)![1]!)
  expect((await cardNow()).zel_card_state).toBe('ACTIVE')
})
