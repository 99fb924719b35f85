/*
 * Merges by walking the classes from last to first, so a later class claims its group before
 * earlier ones are looked at. A claim joins the modifier key with a group name, and a class whose
 * own claim exists is dropped. A kept class also claims the groups it conflicts with, which makes
 * conflicts one-way. Classes without the prefix or without a group are kept and claim nothing.
 */
import type { CnConfig } from './config'
import { modifierKey, parseClass } from './parse-class'
import { groupOf, type ReadConfig, readConfig } from './part-trie'

/** The rule by which classes are merged, as it reads: slow, and what the compiled merger is held against. */
export function plainMerger(config: CnConfig, read: ReadConfig = readConfig(config)): (classes: string) => string {
  const sensitive = new Set(config.orderSensitiveModifiers)
  const prefix = config.prefix ? `${config.prefix}:` : ''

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
      let group = groupOf(baseWithoutPostfix ?? base, read)
      // `text-sm/relaxed` is first looked up as `text-sm`; if that has no group, the slash belongs
      // to the name and the extra postfix conflicts must not apply.
      if (group < 0 && hasPostfix) {
        hasPostfix = false
        group = groupOf(base, read)
      }
      if (group < 0) {
        kept.unshift(name)
        continue
      }
      const key = modifierKey(modifiers, important, sensitive)
      const groupName = read.groupNames[group]!
      if (claimed.has(key + groupName)) continue
      kept.unshift(name)
      const others = config.conflictingClassGroups[groupName] ?? []
      const byPostfix = hasPostfix ? (config.conflictingClassGroupModifiers[groupName] ?? []) : []
      for (const other of [groupName, ...others, ...byPostfix]) claimed.add(key + other)
    }
    return kept.join(' ')
  }
}
