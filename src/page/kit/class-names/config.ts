import type { ValidatorName } from './validators'

/** Stands for the scale that the theme has under a key. */
export interface ThemeReference {
  $t: string
}

/** Stands for one of the built-in tests. */
export interface ValidatorReference {
  $v: ValidatorName
}

export type Theme = Readonly<Record<string, readonly ClassDefinition[]>>

/** A test of one's own; with the mark it is a function from the theme to a scale instead. */
export interface ValidatorFunction {
  (value: string): boolean
  isThemeGetter?: false
}
export interface ThemeGetter {
  (theme: Theme): readonly ClassDefinition[]
  isThemeGetter: true
}

/** Which class names belong to a group: a name, a test, a scale, or a prefix with definitions of its own. */
export type ClassDefinition =
  | string
  | ThemeReference
  | ValidatorReference
  | ValidatorFunction
  | ThemeGetter
  | { readonly [path: string]: readonly ClassDefinition[] }

type Groups = Readonly<Record<string, readonly string[]>>

/** What the merger knows about classes. */
export interface CnConfig {
  /** Only classes that begin with it and a colon are merged. */
  prefix?: string | null
  theme: Theme
  classGroups: Theme
  /** Group → groups that a later class of it makes void. */
  conflictingClassGroups: Groups
  /** The same for classes with a value after a slash. */
  conflictingClassGroupModifiers: Groups
  /** Modifiers whose place among the others matters. */
  orderSensitiveModifiers: readonly string[]
  postfixLookupClassGroups?: readonly string[]
}

export const fromTheme = (key: string): ThemeReference => ({ $t: key })

const maps = ['theme', 'classGroups', 'conflictingClassGroups', 'conflictingClassGroupModifiers'] as const
type Maps = { [K in (typeof maps)[number]]?: Readonly<Record<string, readonly unknown[] | null | undefined>> }

export interface ConfigChanges {
  prefix?: string | null
  /** These lists take the place of the old ones. */
  override?: Maps & { orderSensitiveModifiers?: readonly string[] }
  /** These are added to them. */
  extend?: Maps & { orderSensitiveModifiers?: readonly string[] }
}

export const copyConfig = (config: CnConfig): CnConfig => ({
  ...config,
  ...Object.fromEntries(maps.map((name) => [name, { ...config[name] }])),
  orderSensitiveModifiers: [...config.orderSensitiveModifiers],
  postfixLookupClassGroups: [...(config.postfixLookupClassGroups ?? [])],
})

/** A new configuration; the base stays as it is. */
export function mergeConfigs(base: CnConfig, { override, extend, ...changes }: ConfigChanges): CnConfig {
  const result = copyConfig(base)
  if (changes.prefix !== undefined) result.prefix = changes.prefix
  if (override?.orderSensitiveModifiers) result.orderSensitiveModifiers = [...override.orderSensitiveModifiers]
  if (extend?.orderSensitiveModifiers)
    result.orderSensitiveModifiers = [...result.orderSensitiveModifiers, ...extend.orderSensitiveModifiers]
  for (const name of maps) {
    const lists = result[name] as Record<string, readonly unknown[]>
    for (const [key, list] of Object.entries(override?.[name] ?? {})) if (list !== undefined) lists[key] = list ?? []
    for (const [key, list] of Object.entries(extend?.[name] ?? {}))
      if (list) lists[key] = [...(lists[key] ?? []), ...list]
  }
  return result
}
