/*
 * Builds a tree in which each hyphen-separated piece of a class name is one step down. A
 * definition is a name, a reference to a theme scale, a test, or an object that nests further
 * definitions under a path; `define` recurses until names and tests remain. Groups are stored as
 * numbers, which are positions in `groupNames`.
 */
import type { ClassDefinition, CnConfig } from './config'
import { builtInNames, type ValidatorName } from './validators'

export interface PartNode {
  children: Map<string, PartNode>
  /** Pairs of a test's number and the group it leads to, in the order in which they are tried. */
  validators: [validator: number, group: number][]
  group: number
}

export interface ReadConfig {
  root: PartNode
  groupNames: string[]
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

/**
 * An object counts as a reference only if this is its sole key and the value is a string;
 * otherwise its keys are read as paths.
 */
const onlyKey = (definition: object, key: string): string | undefined => {
  const value = (definition as Record<string, unknown>)[key]
  return typeof value === 'string' && Object.keys(definition).length === 1 ? value : undefined
}

/** Reads the groups of a configuration into a tree over the pieces of class names. */
export function readConfig({ classGroups, theme }: CnConfig): ReadConfig {
  const root = node()
  const define = (at: PartNode, definitions: readonly ClassDefinition[], group: number): void => {
    for (const definition of definitions) {
      if (typeof definition === 'string') {
        // An empty string marks the current node itself. When two groups define the same name, the
        // later one wins.
        walk(at, definition).group = group
        continue
      }
      const scale = onlyKey(definition, '$t')
      const test = onlyKey(definition, '$v')
      if (scale !== undefined) define(at, theme[scale] ?? [], group)
      else if (test !== undefined) at.validators.push([builtInNames.indexOf(test as ValidatorName), group])
      else for (const [path, inner] of Object.entries(definition)) define(walk(at, path), inner, group)
    }
  }
  const groupNames = Object.keys(classGroups)
  for (const [group, name] of groupNames.entries()) define(root, classGroups[name]!, group)
  return { root, groupNames }
}
