import { expect, test } from 'vitest'
import type { Category } from '../core/records/category'
import type { Entity } from '../core/records/entity'
import { getEntitiesPermissionsConfigForList, overwriteDefaultEntityFields } from './field_configuration'

const entity: Entity = {
  id: 0,
  fields: { amount: { decimals: 2, min: 0 }, name: { min: 1 } },
  entity_company_fields: [{ fields: [{ key: 'amount', max: 9 }, { key: 'plate' }] }],
}
const category: Category = {
  id: 4,
  name: 'Transport',
  icon: 'icon-transport',
  category_company_fields: [
    {
      fields: [
        { key: 'amount', decimals: 3 },
        { key: 'driver', max: 1 },
      ],
    },
  ],
}

test("a company's field replaces the default whole, and a category's replaces both", () => {
  expect(overwriteDefaultEntityFields(entity).entity.fields).toEqual({
    amount: { key: 'amount', max: 9 },
    name: { min: 1 },
  })
  expect(overwriteDefaultEntityFields(entity, category).entity.fields.amount).toEqual({ key: 'amount', decimals: 3 })
})

test('a form may change its configuration without changing the stored one', () => {
  const stored = structuredClone(entity)
  const { entity: own, category: ownCategory } = overwriteDefaultEntityFields(entity, category)
  own.fields.amount!.value = 5
  ownCategory!.category_company_fields = []
  expect(entity).toEqual(stored)
  expect(category.category_company_fields).toHaveLength(1)
})

test('without a category there is none in the answer', () => {
  for (const none of [undefined, null, {} as Category])
    expect(overwriteDefaultEntityFields(entity, none)).not.toHaveProperty('category')
})

test('a company or a category without fields of its own leaves the defaults', () => {
  const none = [{ fields: null }]
  const plain = { ...entity, entity_company_fields: none }
  const forList = getEntitiesPermissionsConfigForList([plain], [{ ...category, category_company_fields: none }])
  expect(forList[0]?.categories[4]?.entity.fields).toEqual(entity.fields)
})

test('lists get one configuration a kind, with one for each category, and none for missing kinds', () => {
  const forList = getEntitiesPermissionsConfigForList({ 0: entity, 7: undefined }, [category])
  expect(Object.keys(forList)).toEqual(['0'])
  expect(forList[0]?.fields.amount).toEqual({ key: 'amount', max: 9 })
  expect(forList[0]?.categories[4]?.entity.fields.amount).toEqual({ key: 'amount', decimals: 3 })
})
