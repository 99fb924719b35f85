import type { ClassDefinition, CnConfig, Theme, ThemeGetter, ValidatorFunction } from './config'
import { builtIn, builtInNames } from './validators'

export interface PartNode {
  children: Map<string, PartNode>
  /** Pairs of a test's number and the group it leads to, in the order in which they are tried. */
  validators: [validator: number, group: number][]
  group: number
}

export interface ReadConfig {
  root: PartNode
  groupNames: string[]
  validatorNames: string[]
  implementations: ((text: string) => boolean)[]
}

const node = (): PartNode => ({ children: new Map(), validators: [], group: -1 })

const walk = (from: PartNode, path: string): PartNode => {
  let current = from
  if (path === '') return current
  for (const part of path.split('-')) {
    let next = current.children.get(part)
    if (!next) current.children.set(part, (next = node()))
    current = next
  }
  return current
}

const onlyKey = (definition: object, key: string): string | undefined => {
  const value = (definition as Record<string, unknown>)[key]
  return typeof value === 'string' && Object.keys(definition).length === 1 ? value : undefined
}

/** Reads the groups of a configuration into a tree over the pieces of class names. */
export function readConfig(config: CnConfig): ReadConfig {
  const read: ReadConfig = { root: node(), groupNames: [], validatorNames: [], implementations: [] }
  const custom = new Map<unknown, string>()

  const numberOf = (name: string, implementation: (text: string) => boolean): number => {
    const found = read.validatorNames.indexOf(name)
    if (found >= 0) return found
    read.implementations.push(implementation)
    return read.validatorNames.push(name) - 1
  }
  const validator = (definition: string | ValidatorFunction): number => {
    if (typeof definition === 'string') {
      if (!(builtInNames as string[]).includes(definition)) throw new Error(`cn: unknown validator "${definition}"`)
      return numberOf(definition, builtIn[definition as keyof typeof builtIn])
    }
    let name = custom.get(definition)
    if (name === undefined) custom.set(definition, (name = `$c${custom.size}`))
    return numberOf(name, definition)
  }
  const define = (at: PartNode, definitions: readonly ClassDefinition[], group: number, theme: Theme): void => {
    for (const definition of definitions) {
      if (typeof definition === 'string') walk(at, definition).group = group
      else if (typeof definition === 'function') {
        if (definition.isThemeGetter) define(at, (definition as ThemeGetter)(theme), group, theme)
        else at.validators.push([validator(definition as ValidatorFunction), group])
      } else {
        const scale = onlyKey(definition, '$t')
        const test = onlyKey(definition, '$v')
        if (scale !== undefined) define(at, theme[scale] ?? [], group, theme)
        else if (test !== undefined) at.validators.push([validator(test), group])
        else for (const [path, inner] of Object.entries(definition)) define(walk(at, path), inner, group, theme)
      }
    }
  }
  for (const [name, definitions] of Object.entries(config.classGroups)) {
    let group = read.groupNames.indexOf(name)
    if (group < 0) group = read.groupNames.push(name) - 1
    define(read.root, definitions, group, config.theme)
  }
  return read
}

const search = (at: PartNode, parts: readonly string[], read: ReadConfig): number => {
  if (parts.length === 0) return at.group
  const child = at.children.get(parts[0]!)
  const deeper = child ? search(child, parts.slice(1), read) : -1
  if (deeper >= 0) return deeper
  const rest = parts.join('-')
  return at.validators.find(([test]) => read.implementations[test]!(rest))?.[1] ?? -1
}

/** The group of a class without modifiers, or -1. Names that are spelled out go before tests. */
export function groupOf(base: string, read: ReadConfig): number {
  if (base.startsWith('[') && base.endsWith(']')) return -1
  const parts = base.split('-')
  return search(read.root, parts[0] === '' && parts.length > 1 ? parts.slice(1) : parts, read)
}
