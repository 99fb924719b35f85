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

/** Which class names belong to a group: a name, a test, a scale, or a prefix with definitions of its own. */
export type ClassDefinition =
  string | ThemeReference | ValidatorReference | { readonly [path: string]: readonly ClassDefinition[] }

type Groups = Readonly<Record<string, readonly string[]>>

/** What the merger knows about classes. */
export interface CnConfig {
  /** Only classes that begin with it and a colon are merged. */
  prefix: string
  theme: Theme
  classGroups: Theme
  /** Group → groups that a later class of it makes void. */
  conflictingClassGroups: Groups
  /** The same for classes with a value after a slash. */
  conflictingClassGroupModifiers: Groups
  /** Modifiers whose place among the others matters. */
  orderSensitiveModifiers: readonly string[]
}

export const fromTheme = (key: string): ThemeReference => ({ $t: key })
