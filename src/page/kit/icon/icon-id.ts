import drawings from './drawings.json'
import { lucideIcons } from './lucide'
import phosphor from './phosphor.json'

type Drawings = typeof drawings
type OwnSet = Exclude<keyof Drawings, 'ui'>

/**
 * Names a picture: 'phosphor/plus' and 'lucide/cloud' come from the two sets, 'elements/scene' and 'spinner' are the
 * application's own.
 */
export type IconId =
  | `phosphor/${keyof typeof phosphor.bold}`
  | `lucide/${keyof typeof lucideIcons}`
  | { [S in OwnSet]: `${S}/${keyof Drawings[S] & string}` }[OwnSet]
  | keyof Drawings['ui']

type Paths = Readonly<Record<string, string | undefined>>

export const splitIconId = (icon: string): [set: string, name: string] => {
  const slash = icon.indexOf('/')
  return slash < 0 ? ['ui', icon] : [icon.slice(0, slash), icon.slice(slash + 1)]
}

export const phosphorPath = (name: string, filled: boolean): string | undefined =>
  (filled ? (phosphor.fill as Paths)[name] : undefined) ?? (phosphor.bold as Paths)[name]

export const ownPath = (set: string, name: string): string | undefined =>
  (drawings as Readonly<Record<string, Paths | undefined>>)[set]?.[name]

/** For names that come from outside the code. */
export const isIconId = (icon: string | undefined): icon is IconId => {
  if (icon === undefined) return false
  const [set, name] = splitIconId(icon)
  if (set === 'phosphor') return name in phosphor.bold
  return set === 'lucide' ? name in lucideIcons : ownPath(set, name) !== undefined
}
