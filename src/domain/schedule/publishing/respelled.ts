import {
  covers,
  entityNameKey,
  marksAndNames,
  type NamedCategories,
  taggingById,
  taggingsByName,
} from '#domain/breakdown'
import { type Document, type Paragraph, paragraphsOfOrder } from '#domain/document'
import type { Id } from '#domain/ids'

/** All but one letter are the same. A number, or a letter that stands alone, tells one room from the next. */
function isSameWord(before: string, now: string): boolean {
  const [a, b] = [before, now].map((name) => [...name.toLowerCase()]) as [string[], string[]]
  const shorter = Math.min(a.length, b.length)
  let start = 0
  while (start < shorter && a[start] === b[start]) start += 1
  let end = 0
  while (end < shorter - start && a.at(-1 - end) === b.at(-1 - end)) end += 1
  const isPartOfWord = (name: string[]) =>
    name.slice(start, name.length - end).every((letter) => /\p{L}/u.test(letter)) &&
    [name[start - 1], name[name.length - end]].some((next) => next !== undefined && /\p{L}/u.test(next))
  return Math.max(a.length, b.length) - start - end <= 1 && isPartOfWord(a) && isPartOfWord(b)
}

/** What a name stands for in each paragraph, where nobody has marked it as somebody. Who isn't tagged has only a key. */
function namedThings(document: Document, { cast, set }: NamedCategories) {
  const things = taggingsByName(document)
  return (paragraph: Paragraph | undefined): { name: string; key?: string; id?: Id }[] => {
    const category = paragraph?.kind === 'scene' ? set : cast
    if (!paragraph || category === undefined) return []
    const { names, marks } = marksAndNames(paragraph)
    return names.map(({ name, occurrence }) => {
      const isMarked = marks.some((mark) => covers(mark.occurrence, occurrence))
      const key = entityNameKey(category, name)
      return isMarked ? { name } : { name, key, id: things.get(key)?.id }
    })
  }
}

/**
 * Tagging, or the key of a name that nobody has tagged → the one that most of its cues stood for in an earlier version,
 * when they were called otherwise. Whom a cue still calls by the old name is nobody else, and where one became several,
 * only who has most of the cues is the same person. A heading with another name is another place, unless it is only
 * spelled in another way.
 */
export function respelled(before: Document, document: Document, categories: NamedCategories): Map<Id, Id> {
  const [namedBefore, namedNow] = [namedThings(before, categories), namedThings(document, categories)]
  const paragraphs = paragraphsOfOrder({ document })
  const stillNamed = new Set(paragraphs.flatMap((paragraph) => namedNow(paragraph).map(({ id }) => id)))
  const successors = new Map<Id, Map<Id | undefined, number>>()
  for (const paragraph of paragraphs) {
    const now = namedNow(paragraph)
    for (const [place, { id, name }] of namedBefore(before.paragraphs[paragraph.id]).entries()) {
      if (id === undefined || stillNamed.has(taggingById(document, id)?.id ?? id)) continue
      const next = now[place]
      const isSame = next && (paragraph.kind !== 'scene' || isSameWord(name, next.name))
      const counts = successors.get(id) ?? new Map()
      const successor = isSame ? (next.id ?? next.key) : undefined
      successors.set(id, counts.set(successor, (counts.get(successor) ?? 0) + 1))
    }
  }
  const found = new Map<Id, { id: Id; count: number }>()
  for (const [id, counts] of successors) {
    const all = [...counts.values()].reduce((sum, count) => sum + count, 0)
    for (const [successor, count] of counts)
      if (successor !== undefined && count * 2 > all && count > (found.get(successor)?.count ?? 0))
        found.set(successor, { id, count })
  }
  return new Map([...found].map(([successor, { id }]) => [successor, id]))
}

/** The key of each name that nobody has tagged → the tagging that is only called otherwise since the earlier version. */
export const respelledNames = (before: Document, document: Document, categories: NamedCategories): Record<string, Id> =>
  Object.fromEntries(
    [...respelled(before, document, categories)].flatMap(([name, id]) => {
      const tagging = taggingById(document, id)
      return tagging && !taggingById(document, name) ? [[name, tagging.id]] : []
    }),
  )
