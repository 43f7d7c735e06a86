import { partName } from '../../platform/database'
import { setAside, writeParts } from '../../platform/divided_files'
import { logError } from '../logging'
import { fileSockets } from './damaged_files'
import { findParts, type Part } from './parts'
import { findUnsent, keepUnsent } from './unsent'

/** Records in a part. */
const [least, most] = [100, 250]

type Group = Part | unknown[]

const recordsOf = ({ data }: Part): unknown[] => (Array.isArray(data) ? data : [])

/** As many records in each as fit, and no few that are left over. */
function inGroups(records: unknown[]): unknown[][] {
  const count = Math.ceil(records.length / most)
  const size = Math.ceil(records.length / count)
  return Array.from({ length: count }, (_, index) => records.slice(index * size, (index + 1) * size))
}

/** The parts that hold the same records as before, and between them new groups. A few records join what follows them. */
function divided(records: unknown[], parts: Part[]): Group[] {
  const starts = new Map(parts.map((part) => [recordsOf(part)[0], part]))
  const groups: Group[] = []
  let loose: unknown[] = []
  for (let at = 0; at < records.length; ) {
    const part = loose.length === 0 || loose.length >= least ? starts.get(records[at]) : undefined
    const before = part ? recordsOf(part) : []
    let same = 0
    while (same < before.length && before[same] === records[at + same]) same += 1
    if (part && same === before.length) {
      groups.push(...inGroups(loose), part)
      loose = []
      at += same
    } else {
      loose.push(records[at])
      at += 1
    }
  }
  const last = groups.at(-1)
  if (last && loose.length > 0 && loose.length < least) {
    groups.pop()
    loose = [...(Array.isArray(last) ? last : recordsOf(last)), ...loose]
  }
  return [...groups, ...inGroups(loose)]
}

const idOf = (record: unknown) => {
  const { _id, id } = Object(record)
  return _id ?? id
}

/** What is downloaded anew, and says the same as before, changes nothing: the record before stays in its place. */
function withoutEchoes(groups: Group[], parts: Part[]): Group[] {
  const kept = new Set(groups)
  const before = parts.filter((part) => !kept.has(part)).flatMap(recordsOf)
  if (before.length === 0) return groups
  const byId = new Map(before.map((record) => [idOf(record), record]))
  let hasEchoes = false
  const settled = groups.flatMap((group) => {
    if (!Array.isArray(group)) return recordsOf(group)
    return group.map((record) => {
      const known = byId.get(idOf(record))
      if (!known || known === record || JSON.stringify(known) !== JSON.stringify(record)) return record
      hasEchoes = true
      return known
    })
  })
  return hasEchoes ? divided(settled, parts) : groups
}

/** As JSON in plain ASCII, which an old phone reads back four times as fast as a long list with a "€" in it. */
const asContent = (data: unknown) => ({
  bytes: new TextEncoder().encode(
    JSON.stringify(data).replace(
      /[\u0080-\uffff]/g,
      (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
    ),
  ),
})

/**
 * One damaged file must not shut its owner out: what is left of it stays under another name. Of a list in parts, what is
 * damaged takes no more with it than its own records, and of these a phone has a copy of what the server lacks. So it has of a
 * list that is lost, of which nothing was found. Resolves with what there is now.
 */
export async function setDamagedAside(path: string, found: Part[]): Promise<Part[] | undefined> {
  const file = `${path}.json`
  const name = `${file}.damaged.${Date.now()}`
  const parts = found.filter(({ isDamaged }) => !isDamaged)
  const damaged = found.filter(({ isDamaged }) => isDamaged).map(({ id }) => id)
  logError(new Error('A file can no longer be read'), 'DAMAGED_FILE_ERROR')
  const left = new Set(parts.flatMap(recordsOf).map(idOf))
  const unsent = (await findUnsent(path)).filter((record) => !left.has(idOf(record)))
  const isDivided = found.length > 0 && !found[0]!.isWhole
  if (found[0]?.isWhole) await setAside('files', file, name)
  else for (const id of damaged) await setAside('files', partName(file, id), `${name}.${id}`)
  // In one step with the rest: the next write of the list leaves no copy of what it lacks.
  if (isDivided || unsent.length > 0)
    await writeParts(file, [...inGroups(unsent).map(asContent), ...parts.map(({ id }) => id)], damaged)
  fileSockets.replaceDamagedFile()
  return findParts(path)
}

/** Resolves with false when the same is there already. */
export async function saveData(path: string, data: unknown): Promise<boolean> {
  await keepUnsent(path, data)
  const file = `${path}.json`
  const found = (await findParts(path)) ?? []
  const isWhole = found[0]?.isWhole
  if (!Array.isArray(data)) {
    if (isWhole && JSON.stringify(found[0]!.data) === JSON.stringify(data)) return false
    await writeParts(file, [asContent(data)], [])
    return true
  }
  const parts = found.filter((part) => recordsOf(part).length > 0)
  const groups = withoutEchoes(divided(data, parts), parts)
  const isSame = groups.length === parts.length && groups.every((group, index) => group === parts[index])
  if (isSame && found.length > 0 && found.every((part) => Array.isArray(part.data))) return false
  const next = isWhole ? inGroups(data) : groups
  const kept = new Set(next)
  const gone = found.filter((part) => !kept.has(part)).map(({ id }) => id)
  const contents = next.map((group) => (Array.isArray(group) ? asContent(group) : group.id))
  await writeParts(file, contents.length > 0 ? contents : [asContent([])], isWhole ? [] : gone)
  return true
}
