import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type ESTree, parseSync, Visitor } from 'vite'

const helperTypes = ['Helpers', 'BlockHelpers']
const registrations = ['addHelpers', 'addConditions', 'addBlockHelpers']

/** The names of all template helpers: the members of the objects that the sources declare or register as such. */
export function helperNames(folder: string): string[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.ts'))
  return files.flatMap((file) => {
    const text = readFileSync(join(folder, file), 'utf8')
    return /Helpers\b|addConditions/.test(text) ? namesIn(file, text) : []
  })
}

function namesIn(file: string, text: string): string[] {
  const names: string[] = []
  const collect = (value: ESTree.Expression | ESTree.Argument | null | undefined) => {
    if (value?.type !== 'ObjectExpression') return
    for (const member of value.properties)
      if (member.type === 'Property' && member.key.type === 'Identifier') names.push(member.key.name)
  }
  const isHelperType = (type: ESTree.TSType | undefined) =>
    type?.type === 'TSTypeReference' && type.typeName.type === 'Identifier' && helperTypes.includes(type.typeName.name)

  new Visitor({
    VariableDeclarator({ id, init }) {
      if (isHelperType(id.typeAnnotation?.typeAnnotation)) collect(init)
    },
    TSSatisfiesExpression({ expression, typeAnnotation }) {
      if (isHelperType(typeAnnotation)) collect(expression)
    },
    CallExpression({ callee, arguments: [value] }) {
      if (callee.type === 'Identifier' && registrations.includes(callee.name)) collect(value)
    },
  }).visit(parseSync(file, text).program)
  return names
}
