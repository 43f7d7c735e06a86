import { expect, test } from 'vitest'
import { hasMoved } from './status_action'

const [SENT, REFUSED] = [1, 2]
const steps = (...ids: number[]) => ({ history: ids.map((status_id) => ({ transition: { status_id } })) }) as object

test.each([
  ['has not moved', [SENT, REFUSED], [SENT, REFUSED], false],
  ['was refused once more', [SENT, REFUSED, SENT], [SENT, REFUSED, SENT, REFUSED], true],
  ['was refused once more, told from its end', [SENT, REFUSED, SENT], [REFUSED, SENT, REFUSED, SENT], true],
  ['was only sent again', [SENT, REFUSED], [SENT, REFUSED, SENT], false],
])('a record %s: %j, then %j', (_, known, now, answer) => {
  expect(hasMoved(steps(...now), steps(...known), REFUSED)).toBe(answer)
})
