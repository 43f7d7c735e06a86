import { modules } from '../../core/registry'

export async function load(id: number | string) {
  const { children = [] } = await modules.categoryRepository.getCategoryById(id)
  return { categories: children }
}
