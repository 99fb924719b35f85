import { type Document, newParagraph, type Paragraph, type RichText } from '#domain/document'
import type { Id } from '#domain/ids'

/**
 * Something that the film needs: a role, a set, a car. It is wherever its mark lies on a text, in the scenes that name
 * it as a whole, and, for roles and sets, in those where its name is a cue or a place.
 */
export interface Tagging {
  id: Id
  kind: 'production/tagging'
  /** Its name. */
  content: RichText
  category: Id
  /** Scenes that have it without any words for it, or, as 'named', for as long as they name it. */
  sceneIds?: Readonly<Record<Id, true | 'named'>>
  /** What it was called before, as `entityNameKey` writes it: the script may go on calling it so. */
  nameKeys?: Readonly<Record<string, true>>
  description?: RichText
  images?: readonly string[]
  /** The one that stands for it. */
  imageKey?: string
  /** Its marks and scenes count as those of another one. They stay as they are, also what somebody adds meanwhile. */
  mergedInto?: Id
  /** The run of the assistant that found it; nobody has tagged anything with it by hand. */
  foundBy?: Id
}

declare module '#domain/document/types' {
  interface EntityKinds {
    'production/tagging': true
  }
}

export const taggingsOrder = ['document', 'production', 'taggings']

const isTagging = (paragraph: Paragraph | undefined): paragraph is Paragraph & Tagging =>
  paragraph?.kind === 'production/tagging'

/** The tagging that a mark with this id stands for, after all that was merged. */
export function taggingById({ paragraphs }: Document, id: Id): Tagging | undefined {
  let found = paragraphs[id]
  if (found?.['mergedInto'] === undefined) return isTagging(found) ? found : undefined
  const seen = new Set<Id>()
  while (isTagging(found) && found.mergedInto !== undefined && !seen.has(found.id)) {
    seen.add(found.id)
    const next: Paragraph | undefined = paragraphs[found.mergedInto]
    if (!isTagging(next)) break
    found = next
  }
  return isTagging(found) ? found : undefined
}

/** Those that stand for themselves, in their order. */
export const taggingsOf = (document: Document): Tagging[] =>
  (document.production?.['taggings'] ?? []).flatMap((id) => {
    const tagging = taggingById(document, id)
    return tagging?.id === id ? [tagging] : []
  })

/** By this key names match: within a category, whatever their case. */
export const entityNameKey = (categoryId: Id, name: string): string => `${categoryId} ${name.trim().toLowerCase()}`

export const nameKeyOf = ({ category, content }: Pick<Tagging, 'category' | 'content'>): string =>
  entityNameKey(category, content.text)

/**
 * Whom a name of the script stands for. What something was called first goes before what others are called since, and
 * those that were merged leave their names to the one that they count as.
 */
export function taggingsByName(document: Document): Map<string, Tagging> {
  const found = new Map<string, Tagging>()
  const renamed: [key: string, tagging: Tagging][] = []
  for (const id of document.production?.['taggings'] ?? []) {
    const own = document.paragraphs[id]
    const tagging = taggingById(document, id)
    if (!isTagging(own) || !tagging) continue
    const first = Object.keys(own.nameKeys ?? {})
    if (first.length > 0) renamed.push([nameKeyOf(own), tagging])
    for (const key of first.length > 0 ? first : [nameKeyOf(own)]) if (!found.has(key)) found.set(key, tagging)
  }
  for (const [key, tagging] of renamed) if (!found.has(key)) found.set(key, tagging)
  return found
}

/** As lists have it: what was tagged in capitals, a cue or a heading, doesn't shout there. */
export function listedName({ content }: Pick<Tagging, 'content'>): string {
  const [first = '', ...rest] = content.text.trim()
  const others = rest.join('')
  return first.toUpperCase() + (others === others.toUpperCase() ? others.toLowerCase() : others)
}

export const newTagging = (
  name: string,
  { withId, ...fields }: Pick<Tagging, 'category' | 'sceneIds' | 'mergedInto' | 'foundBy'> & { withId?: Id },
): Paragraph & Tagging =>
  newParagraph('production/tagging', {
    ...fields,
    content: { text: name.trim() },
    ...(withId !== undefined && { withId }),
  }) as Paragraph & Tagging
