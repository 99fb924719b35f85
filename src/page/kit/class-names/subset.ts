/*
 * Finds the groups that a list of classes falls into and filters the three group records of the
 * configuration down to them. Classes without the prefix or without a group count for nothing.
 */
import { type CnConfig, copyConfig } from './config'
import { parseClass } from './parse-class'
import { groupOf, readConfig } from './part-trie'

/** The configuration without the groups that these classes have no use for. */
export function subsetConfig(config: CnConfig, classes: readonly string[]) {
  const result = copyConfig(config)
  const read = readConfig(config)
  const prefix = config.prefix ? `${config.prefix}:` : ''
  const used = new Set<string>()
  for (const name of classes) {
    if (name === '' || !name.startsWith(prefix)) continue
    const { base, baseWithoutPostfix } = parseClass(name.slice(prefix.length))
    // Looks up both readings, with and without the part after the slash, and keeps the groups of
    // both.
    for (const candidate of [base, baseWithoutPostfix?.replace(/^!/, '')]) {
      const group = candidate === undefined ? -1 : groupOf(candidate, read)
      if (group >= 0) used.add(read.groupNames[group]!)
    }
  }
  // Only keys are filtered: a kept group's conflicts may still name a removed one.
  for (const name of ['classGroups', 'conflictingClassGroups', 'conflictingClassGroupModifiers'] as const)
    result[name] = Object.fromEntries(Object.entries(result[name]).filter(([group]) => used.has(group))) as never
  return { config: result, usedGroups: used.size, totalGroups: Object.keys(config.classGroups).length }
}
