/*
 * Gives a new project its starting categories, and rewrites a project's record of them when its
 * language changes or a letter is given away. One table of defaults, with French labels beside it,
 * feeds both the start and the translation, which finds a category's default by its kind. The
 * rewriting functions build new records and leave the given one as it was.
 */
import { type Id, newId, type Time } from '#domain/ids'

/** A group of things that a film needs; projects have their own. */
export interface Category {
  id: Id
  label: string
  color: string
  kind?: string
  disabled?: boolean
  hidden?: boolean
  /** The letter that tags with it. */
  shortcut?: string
  createdAt: Time
}

const defaults = [
  ['Cast', 'red', 'tag/cast', 'c'],
  ['Extra', 'green', 'tag/extra', 'b'],
  ['Stunt', 'lime', 'tag/stunt', 't'],
  ['Set', 'cyan', 'tag/set', 'l'],
  ['Props', 'violet', 'tag/props', 'p'],
  ['Set Dressing', 'yellow', 'tag/set-dressing', 'd'],
  ['Wardrobe', 'grape', 'tag/wardrobe', 'w'],
  ['Vehicles', 'pink', 'tag/vehicles', 'v'],
  ['Animals', 'orange', 'tag/animals', 'a'],
  ['FX', 'blue', 'tag/fx', 'f'],
  ['Sound', 'teal', 'tag/sound', 's'],
  ['Crew', 'gray', 'tag/crew', undefined],
] as const

/**
 * Keyed by the labels of the table above, so a default added there without a French name does not
 * compile.
 */
const french: Readonly<Record<(typeof defaults)[number][0], string>> = {
  Cast: 'Rôles',
  Extra: 'Figuration',
  Stunt: 'Cascades',
  Set: 'Décors',
  Props: 'Accessoires',
  'Set Dressing': 'Ameublement',
  Wardrobe: 'Costumes',
  Vehicles: 'Véhicules',
  Animals: 'Animaux',
  FX: 'Effets spéciaux',
  Sound: 'Son',
  Crew: 'Équipe',
}

type Language = 'en' | 'fr'

const labelIn = (language: Language, label: keyof typeof french): string => (language === 'fr' ? french[label] : label)

/** What a project begins with. */
export function newCategories(
  createdAt: Time,
  language: Language = 'en',
): { tags: Record<Id, Category>; tagOrder: Id[] } {
  const categories = defaults.map(([label, color, kind, shortcut]): Category => {
    return {
      id: newId(),
      label: labelIn(language, label),
      color,
      kind,
      createdAt,
      ...(shortcut && { shortcut }),
    }
  })
  return {
    tags: Object.fromEntries(categories.map((category) => [category.id, category])),
    tagOrder: categories.map(({ id }) => id),
  }
}

/** Categories that nobody has renamed are called as this language has them. */
export const categoriesIn = (tags: Readonly<Record<Id, Category>>, language: Language): Record<Id, Category> =>
  Object.fromEntries(
    Object.values(tags).map((tag) => {
      // A category without a kind, or with one that is not in the table, finds no default here and
      // is returned untouched.
      const [usual] = defaults.find(([, , kind]) => kind === tag.kind) ?? []
      // A label in either language counts as not renamed, so it works both ways: 'Props' becomes
      // 'Accessoires' for 'fr' and turns back for 'en', while 'Hand props' stays.
      const isUsual = usual && [usual, french[usual]].includes(tag.label)
      return [tag.id, isUsual ? { ...tag, label: labelIn(language, usual) } : tag]
    }),
  )

/** A letter belongs to the category that got it last. */
export const withShortcut = (tags: Readonly<Record<Id, Category>>, id: Id, shortcut: string): Record<Id, Category> =>
  Object.fromEntries(
    Object.values(tags).map((tag) => {
      const { shortcut: known, ...rest } = tag
      if (tag.id === id) return [tag.id, { ...rest, shortcut }]
      // Case is ignored: giving 'C' to Props takes 'c' from Cast, which then has no shortcut key
      // at all.
      return [tag.id, known?.toLowerCase() === shortcut.toLowerCase() ? rest : tag]
    }),
  )
