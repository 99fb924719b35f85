import type { CnConfig } from '../config'
import { modifierKey, parseClass } from '../parse-class'
import { type PartNode, readConfig } from '../part-trie'
import { builtIn, builtInNames } from '../validators'

const search = (at: PartNode, parts: readonly string[]): number => {
  if (parts.length === 0) return at.group
  const child = at.children.get(parts[0]!)
  const deeper = child ? search(child, parts.slice(1)) : -1
  if (deeper >= 0) return deeper
  const rest = parts.join('-')
  return at.validators.find(([test]) => builtIn[builtInNames[test]!](rest))?.[1] ?? -1
}

/** The group of a class without modifiers, or -1. Names that are spelled out go before tests. */
function groupOf(base: string, root: PartNode): number {
  if (base.startsWith('[') && base.endsWith(']')) return -1
  const parts = base.split('-')
  return search(root, parts[0] === '' && parts.length > 1 ? parts.slice(1) : parts)
}

/** The rule by which classes are merged, as it reads: slow, and what the compiled merger is held against. */
export function plainMerger(config: CnConfig): (classes: string) => string {
  const { root, groupNames } = readConfig(config)
  const sensitive = new Set(config.orderSensitiveModifiers)
  const prefix = `${config.prefix}:`

  return (classes) => {
    const claimed = new Set<string>()
    const kept: string[] = []
    for (const name of classes.split(/\s+/).filter(Boolean).reverse()) {
      if (!name.startsWith(prefix)) {
        kept.unshift(name)
        continue
      }
      const { modifiers, important, base, baseWithoutPostfix } = parseClass(name.slice(prefix.length))
      let hasPostfix = baseWithoutPostfix !== undefined
      let group = groupOf(baseWithoutPostfix ?? base, root)
      if (group < 0 && hasPostfix) {
        hasPostfix = false
        group = groupOf(base, root)
      }
      if (group < 0) {
        kept.unshift(name)
        continue
      }
      const key = modifierKey(modifiers, important, sensitive)
      const groupName = groupNames[group]!
      if (claimed.has(key + groupName)) continue
      kept.unshift(name)
      const others = config.conflictingClassGroups[groupName] ?? []
      const byPostfix = hasPostfix ? (config.conflictingClassGroupModifiers[groupName] ?? []) : []
      for (const other of [groupName, ...others, ...byPostfix]) claimed.add(key + other)
    }
    return kept.join(' ')
  }
}
