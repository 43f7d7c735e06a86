import type { Page } from 'playwright-core'
import { type Phone, phones } from './app'
import { addToFailures } from './failures'
import { pictures } from './serve'

const timeout = 10_000
const noAnswer = (error: Error) => `nothing (${error.message.split('\n')[0]})`

/** Of a row its name is enough, which holds all that stands in it. */
const withoutParts = (words: string) => words.replace(/^( *)(- button .*):\n(?:\1 +.*(?:\n|$))+/gm, '$1$2\n')

/** What a page is to somebody who can't see it: texts, fields and what they hold, dialogs. And the same as a picture. */
async function shownBy(page: Page, picture: string): Promise<string> {
  const words = await page.locator('body').ariaSnapshot({ timeout }).then(withoutParts, noAnswer)
  const taken = await page.screenshot({ path: picture, timeout }).then(() => picture, noAnswer)
  return `${page.url()}, picture: ${taken}\n${words}`
}

/** What the service has refused or not answered yet, and the errors that the apps have reported to it. */
async function troubles({ sandbox }: Phone): Promise<string> {
  const [requests, { crash_reports }] = await Promise.all([sandbox.requests(), sandbox.state()])
  const open = requests.filter(({ status }) => !(status < 400))
  const lines = [
    ...open.map(({ method, path, status }) => `${method} ${path}: ${status ?? 'no answer yet'}`),
    ...crash_reports.map(({ message }: { message: string }) => message),
  ]
  return `Refused, unanswered or reported: ${lines.join('\n') || 'nothing'}`
}

addToFailures(async (test) => {
  const name = test.replace(/\W+/g, '-').slice(-80)
  const shown = phones.flatMap((phone, one) =>
    phone
      .pages()
      .map(
        async (page, other) =>
          `Phone ${one + 1}: ${await shownBy(page, `${pictures}/${name}-${one + 1}-${other + 1}.png`)}`,
      ),
  )
  const [first] = phones
  return [...(await Promise.all(shown)), first && (await troubles(first).catch(noAnswer))].join('\n')
})
