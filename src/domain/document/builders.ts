import { type Id, idMadeOf, newId } from '#domain/ids'
import { elementTables } from './element-tables'
import { speechKinds } from './elements'
import { mapTexts } from './paragraph'
import { emptyRichText, joinRichTexts, richText } from './rich-text'
import type { Document, Edition, ElementKind, Paragraph, RichText } from './types'

/** A paragraph with an id of its own, unless `withId` names one; an id among the fields doesn't count. */
export const newParagraph = (
  kind: ElementKind,
  { withId = newId(), ...fields }: Partial<Paragraph> & { withId?: Id } = {},
): Paragraph => ({
  content: emptyRichText,
  ...(elementTables[kind]?.format.twoColumn && { rightContent: emptyRichText }),
  ...fields,
  id: withId,
  kind,
})

/** How many steps of the migrations a new document has behind it: all. */
export const currentMigration = 9

/** A document of these paragraphs; without any it has an empty one that waits for the first word. */
export function newDocument(edition: Edition, paragraphs: readonly Paragraph[] = []): Document {
  const prose = edition === 'quorvel'
  const script = paragraphs.length ? paragraphs : [newParagraph(prose ? 'title' : 'scene')]
  return {
    paragraphs: Object.fromEntries(script.map((paragraph) => [paragraph.id, paragraph])),
    order: script.map(({ id }) => id),
    ...(prose && { format: { defaultKind: 'general' } }),
    migration: currentMigration,
  }
}

/** The document of a schedule, with nothing in it. */
export const newSchedule = (): Document => ({
  kind: 'schedule',
  paragraphs: {},
  order: [],
  production: {},
  migration: currentMigration,
})

/**
 * One paragraph with two columns, made of a cue with its speech and, where it follows, a second one; with it the
 * paragraphs whose place it takes. Nothing when the run doesn't begin with a cue.
 */
export function makeDualDialogue(
  run: readonly Paragraph[],
): [dual: Paragraph, replaced: readonly Paragraph[]] | undefined {
  const speechFrom = (start: number) => {
    const end = run.findIndex(({ kind }, index) => index > start && !speechKinds.has(kind))
    return run.slice(start, end < 0 ? run.length : end)
  }
  if (run[0]?.kind !== 'character') return undefined
  const left = speechFrom(0)
  const right = run[left.length]?.kind === 'character' ? speechFrom(left.length) : []
  const speech = (lines: readonly Paragraph[]) =>
    joinRichTexts(
      '\n',
      lines.slice(1).map(({ content }) => content),
    )
  const replaced = [...left, ...right]
  const dual = newParagraph('dual', {
    withId: idMadeOf(...replaced.map(({ id }) => id)),
    character: left[0]?.content ?? emptyRichText,
    content: speech(left),
    rightCharacter: right[0]?.content ?? emptyRichText,
    rightContent: speech(right),
  })
  return [dual, replaced]
}

export const changeMarks = [
  ...['ins', 'del', 'ins-revision', 'del-revision', 'revised-mark', 'fdx-revision', 'hidden-change'],
]

/** The text as it stands, without the traces of who changed what. */
export const withoutChangeMarks = (text: RichText): RichText =>
  richText(
    text.text,
    text.ranges?.map(({ start, end, attrs }) => ({
      start,
      end,
      attrs: Object.fromEntries(Object.entries(attrs).filter(([mark]) => !changeMarks.includes(mark))),
    })),
  )

const notOfAlternates = new Set([
  ...['alts', 'beatId', 'beatHeading', 'cardId', 'card', 'parentId', 'references', 'linkedId', 'groupId'],
  ...['lockedPage', 'splitFrom', 'sceneNumber', 'dialogueNumber'],
  ...['ins', 'del', 'insRevision', 'delRevision', 'moved', 'changed', 'deletionFollows', 'movedIn', 'movedOut'],
])

/** Another wording of a paragraph: no links, no number, no place on a locked page, no marks of changes. */
export const makeAlternate = (paragraph: Paragraph, content?: RichText, fields: Partial<Paragraph> = {}): Paragraph =>
  newParagraph(paragraph.kind, {
    ...Object.fromEntries(
      Object.entries(
        mapTexts({ ...paragraph, content: content ?? paragraph.content ?? emptyRichText }, withoutChangeMarks),
      ).filter(([field]) => !notOfAlternates.has(field)),
    ),
    ...fields,
  })
