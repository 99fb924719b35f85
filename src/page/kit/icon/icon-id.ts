import drawings from './drawings.json'
import { lucideIcons } from './lucide'
import lucideSheet from './lucide.svg?no-inline'
import { filledIcons, phosphorIcons } from './phosphor'
import phosphorSheet from './phosphor.svg?no-inline'

type Drawings = typeof drawings
type OwnSet = Exclude<keyof Drawings, 'ui'>

/**
 * Names a picture: 'phosphor/plus' and 'lucide/cloud' come from the two sets, 'elements/scene' and 'spinner' are the
 * application's own.
 */
export type IconId =
  | `phosphor/${(typeof phosphorIcons)[number]}`
  | `lucide/${(typeof lucideIcons)[number]}`
  | { [S in OwnSet]: `${S}/${keyof Drawings[S] & string}` }[OwnSet]
  | keyof Drawings['ui']

type Paths = Readonly<Record<string, string | undefined>>

export const splitIconId = (icon: string): [set: string, name: string] => {
  const slash = icon.indexOf('/')
  return slash < 0 ? ['ui', icon] : [icon.slice(0, slash), icon.slice(slash + 1)]
}

const phosphorNames: ReadonlySet<string> = new Set(phosphorIcons)
const lucideNames: ReadonlySet<string> = new Set(lucideIcons)

/** Where the drawing stands: the sheets are files of their own, so that nobody waits for pictures to write. */
export const phosphorPlace = (name: string, filled: boolean): string | undefined =>
  phosphorNames.has(name)
    ? `${phosphorSheet}#${filled && filledIcons.includes(name) ? 'fill' : 'bold'}-${name}`
    : undefined

export const lucidePlace = (name: string): string | undefined =>
  lucideNames.has(name) ? `${lucideSheet}#${name}` : undefined

export const ownPath = (set: string, name: string): string | undefined =>
  (drawings as Readonly<Record<string, Paths | undefined>>)[set]?.[name]

/** For names that come from outside the code. */
export const isIconId = (icon: string | undefined): icon is IconId => {
  if (icon === undefined) return false
  const [set, name] = splitIconId(icon)
  if (set === 'phosphor') return phosphorNames.has(name)
  return set === 'lucide' ? lucideNames.has(name) : ownPath(set, name) !== undefined
}
