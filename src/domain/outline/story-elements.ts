import {
  type DocumentState,
  emptyRichText,
  newParagraph,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  storyElementName,
} from '#domain/document'
import { type Id, idMadeOf, newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Another name of a story element. */
    alias?: string
    gender?: string
    /** Pictures of a story element; `imageKey` is the main one. */
    images?: readonly string[]
  }
}

/** What a story is made of beside its beats; the script names characters and locations by itself. */
export type StoryElementKind = 'characters' | 'storylines' | 'locations'

export const storyElementKinds = {
  characters: 'outline/character',
  storylines: 'outline/plot',
  locations: 'outline/location',
} as const satisfies Record<StoryElementKind, string>

export const elementOrder = (kind: StoryElementKind): OrderPath => ['document', 'outline', kind]

/** What can be told of somebody whom only the script names. */
export interface ElementFields {
  color?: string
  gender?: string
}

const nameKey = (name: string) => name.trim().toLowerCase()

/** All names that an element goes by, in lower case: in cues, its title and its alias. */
export const namesOfElement = (element: Paragraph): ReadonlySet<string> =>
  new Set(
    [storyElementName(element), element.title?.text ?? '', element.alias ?? ''].map(nameKey).filter((name) => name),
  )

export const findElement = (state: DocumentState, kind: StoryElementKind, name: string): Paragraph | undefined =>
  paragraphsOfOrder(state, elementOrder(kind)).find((element) => namesOfElement(element).has(nameKey(name)))

/** Two who tell of the same name at once tell of one element. */
export function idOfNewElement(state: DocumentState, kind: StoryElementKind, title: string): Id {
  const id = idMadeOf(kind, nameKey(title))
  return paragraphById(state, id) ? newId() : id
}

export function addElementOps(
  state: DocumentState,
  kind: StoryElementKind,
  { title, withId = idOfNewElement(state, kind, title), ...fields }: ElementFields & { withId?: Id; title: string },
): ParagraphOp[] {
  const orderPath = elementOrder(kind)
  const after = orderIds(state, orderPath).at(-1)
  const element = newParagraph(storyElementKinds[kind], {
    content: emptyRichText,
    title: { text: title.trim() },
    withId,
  })
  return [
    ['insert-paragraphs-after', { orderPath, ...(after && { after }), paragraphs: [element] }],
    // By itself, so that it leaves alone what others tell of the same name.
    ...(Object.keys(fields).length > 0
      ? [['set-fields', { id: withId, old: {}, new: fields }] satisfies ParagraphOp]
      : []),
  ]
}

/** Sets something about whom or what the script names; who has no element yet becomes one by that. */
export function describeElementOps(
  state: DocumentState,
  kind: StoryElementKind,
  name: string,
  fields: ElementFields,
): ParagraphOp[] {
  const known = findElement(state, kind, name)
  if (!known) return addElementOps(state, kind, { title: name, ...fields })
  const old = Object.fromEntries(Object.keys(fields).map((field) => [field, known[field]]))
  return [['set-fields', { id: known.id, old, new: { ...fields } }]]
}

/** The list that an element stands in. */
export const kindOfElement = ({ kind }: Pick<Paragraph, 'kind'>): StoryElementKind | undefined =>
  (Object.keys(storyElementKinds) as StoryElementKind[]).find((each) => storyElementKinds[each] === kind)

export function deleteElementOps(element: Paragraph): ParagraphOp[] {
  const kind = kindOfElement(element)
  return kind ? [['remove-paragraphs-after', { orderPath: elementOrder(kind), paragraphs: [element] }]] : []
}
