import { getCategoryById } from './categories'

export async function load(id: number | string) {
  const { children = [] } = await getCategoryById(id)
  return { categories: children }
}
