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

/** What a project begins with. */
export function newCategories(createdAt: Time): { tags: Record<Id, Category>; tagOrder: Id[] } {
  const categories = defaults.map(([label, color, kind, shortcut]): Category => {
    return { id: newId(), label, color, kind, createdAt, ...(shortcut && { shortcut }) }
  })
  return {
    tags: Object.fromEntries(categories.map((category) => [category.id, category])),
    tagOrder: categories.map(({ id }) => id),
  }
}

/** A letter belongs to the category that got it last. */
export const withShortcut = (tags: Readonly<Record<Id, Category>>, id: Id, shortcut: string): Record<Id, Category> =>
  Object.fromEntries(
    Object.values(tags).map((tag) => {
      const { shortcut: known, ...rest } = tag
      if (tag.id === id) return [tag.id, { ...rest, shortcut }]
      return [tag.id, known?.toLowerCase() === shortcut.toLowerCase() ? rest : tag]
    }),
  )
