import { intersection, union, unionBy, uniq } from 'lodash-es'
import { globalConfig } from '../core/config/global'
import type { Category } from '../core/records/category'
import type { Entity } from '../core/records/entity'
import type { CustomField, FieldDependency } from '../core/records/field'
import { type FieldsRelationships, ownEntry, type SlaveEntry } from './field_relationships'

/** How a form is configured. */
export interface FormConfiguration {
  entity: Entity
  category?: Category
}

/** One field that leads another. */
export interface Lead extends Pick<SlaveEntry, 'operation' | 'options' | 'enableValues'> {
  master: string
  dependency: FieldDependency
  /** Its date counts in this form. */
  formatDate?: string
}

/** A field that follows others. */
export interface Follower {
  key: string
  mode: CustomField['multi_relationship_mode']
  leads: Lead[]
}

const { TICKET_ID, INVOICE_ID, KM_ID, ALLOWANCE_ID } = globalConfig.entities
const expenseForms: number[] = [TICKET_ID, INVOICE_ID, KM_ID, ALLOWANCE_ID]

/** The fields of a form that follow others, each behind those that lead it. */
export function followersOf({ entity, category }: FormConfiguration, { entities }: FieldsRelationships): Follower[] {
  const ofEntity = entity.entity_company_fields?.[0]?.fields ?? []
  const definitions = unionBy(category?.category_company_fields?.[0]?.fields ?? [], ofEntity, 'key')
  const followers = new Map<string, Follower>()
  for (const { key: master, relationship = [], is_deleted } of ofEntity) {
    // Nobody can fill it any more: those that follow it would stay closed.
    if (is_deleted) continue
    const entries = ['null', String(entity.id)].flatMap((id) => ownEntry(ownEntry(entities, id) ?? {}, master) ?? [])
    for (const slave of uniq(relationship.flatMap((related) => related.slave ?? []))) {
      const ofPair = entries.filter(({ key }) => key === slave)
      if (ofPair.length === 0) continue
      const definition = definitions.find(({ key }) => key === slave)
      const follower = followers.get(slave) ?? { key: slave, mode: definition?.multi_relationship_mode, leads: [] }
      followers.set(slave, follower)
      follower.leads.push({
        master,
        dependency: dependencyBetween(entity, definitions, master, slave),
        formatDate: definition?.relationship?.find((related) => related.master === master)?.format_date,
        ...merged(ofPair),
      })
    }
  }
  return behindTheirMasters([...followers.values()])
}

/** Only the forms of expenses know how strict a company is. A select offers nothing but what its leading fields allow. */
function dependencyBetween({ id }: Entity, definitions: CustomField[], master: string, slave: string): FieldDependency {
  if (definitions.some(({ key, field_type }) => key === slave && field_type === 'select')) return 'mid'
  if (!expenseForms.includes(id)) return 'low'
  const related = definitions.flatMap(({ key, relationship = [] }) =>
    relationship.filter((one) => (key === slave && one.master === master) || (key === master && one.slave === slave)),
  )
  // Either field may say it; the later one has the last word.
  return related.findLast(({ dependency }) => dependency)?.dependency ?? 'low'
}

/** What holds for any kind of record, and what for this one. */
function merged([first, ...others]: SlaveEntry[]): Pick<SlaveEntry, 'operation' | 'options' | 'enableValues'> {
  if (others.length === 0) return first!
  const { operation, enableValues } = first!
  const options = { ...first!.options }
  for (const other of others)
    for (const [value, allowed] of Object.entries(other.options))
      options[value] = union(ownEntry(options, value), allowed)
  return { operation, enableValues, options }
}

/** Sorted so that a single pass carries a change on through any chain. Fields that lead each other keep their order. */
function behindTheirMasters(followers: Follower[]): Follower[] {
  const seen = new Set<Follower>()
  const sorted: Follower[] = []
  function add(follower: Follower): void {
    if (seen.has(follower)) return
    seen.add(follower)
    for (const { master } of follower.leads) followers.filter(({ key }) => key === master).forEach(add)
    sorted.push(follower)
  }
  followers.forEach(add)
  return sorted
}

/** What leading fields leave of the values of one that follows them. */
export interface Limits {
  /** The values that may be chosen; without them, all. */
  values?: string[]
  dependency: FieldDependency
}

const strictness: FieldDependency[] = ['low', 'mid', 'strict']

/** What a leading field allows. Without a value, or with one that allows nothing: everything if the dependency is low, else nothing. */
function allowedBy({ options, dependency }: Lead, masterValues: string[]): string[] | undefined {
  const known = masterValues.length > 0 ? ['null', ...masterValues] : []
  const allowed = uniq(known.flatMap((value) => ownEntry(options, value) ?? []).map(String))
  return allowed.length > 0 || dependency !== 'low' ? allowed : undefined
}

/** `valuesOf` gives what a leading field holds. For one that the form doesn't have it gives nothing, and that limits nothing. */
export function limitsOn({ leads, mode }: Follower, valuesOf: (lead: Lead) => string[] | undefined): Limits {
  const restricting = leads.flatMap((lead) => {
    const masterValues = lead.operation === 'filter' ? valuesOf(lead) : undefined
    const values = masterValues && allowedBy(lead, masterValues)
    return values ? { values, dependency: lead.dependency } : []
  })
  const lists = restricting.map(({ values }) => values)
  const values = mode === 'union' ? union(...lists) : intersection(...lists)
  const dependency = strictness.findLast((one) => restricting.some((lead) => lead.dependency === one)) ?? 'low'
  return values.length === 0 && dependency === 'low' ? { dependency } : { values, dependency }
}

/** Whether the leading fields let one be filled at all. */
export const isOpenedBy = ({ leads }: Follower, valuesOf: (lead: Lead) => string[] | undefined): boolean =>
  leads.every((lead) => {
    const values = lead.operation === 'disable' ? valuesOf(lead) : undefined
    if (!values) return true
    const { enableValues = [] } = lead
    if (enableValues.length === 0) return values.some((value) => value !== 'false')
    return values.some((value) => enableValues.includes(tickAsNumber(value)))
  })

function tickAsNumber(value: string): string {
  if (value === 'true') return '1'
  return value === 'false' ? '0' : value
}
