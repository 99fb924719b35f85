import {
  type ElementKind,
  elementSets,
  elementTables,
  emptyRichText,
  footnoteIdsOf,
  mainOrder,
  makeAlternate,
  mapTexts,
  newParagraph,
  nextId,
  type OrderPath,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  previousId,
  type RichText,
  remapParagraphLinks,
  subRichText,
  withoutChangeMarks,
} from '#domain/document'
import { copyFootnotes, insertFootnoteOp } from '#domain/edits'
import { equal } from '#domain/equal'
import { NamedFootnotes, textToParagraphs, withFootnotesApart } from '#domain/exchange'
import type { Id } from '#domain/ids'
import { arriveOnPages, deleteOps, handOver, insertOps, type ParagraphOp, withoutUndo } from '#domain/operations'
import { type AppDb, defineEvents, type EffectsMap, type EventContext, event, type Topic } from '#page/core'
import { blanksAt } from '../caret/words'
import { withMarksOf } from '../clipboard/marked-text'
import { askForNumbers } from './ask-for-numbers'
import { firstKind, isNoteOrder } from './elements'

export interface Paste {
  paragraphId: Id
  orderPath: OrderPath
  field: string
  /** What is selected in the field. */
  offset: number
  length: number
  text?: string
  /** What stands in the text for a picture → where it is. */
  images?: Readonly<Record<string, string>>
  /** The same words with the marks that they had in the page that they come from. */
  marks?: RichText
  paragraphs?: readonly Paragraph[]
  /** What the footnotes in them say. */
  footnotes?: readonly Paragraph[]
  /** A single one of them stays a line of its own, too. */
  ownLine?: boolean
  /** Where the paragraphs were copied. */
  topic?: Topic
  /** The element that a line of text was copied from. */
  kind?: ElementKind
  /** Pictures that could be had are stored. */
  picturesStored?: boolean
  /** The scene in whose place they come may lose its number: somebody said so. */
  force?: boolean
}

declare module '#page/core' {
  interface Events {
    'paste-paragraphs': Paste
    'add-copied-footnotes': { ops: readonly ParagraphOp[] }
    /** An empty line that text was pasted into becomes what that text was. */
    'adopt-kind': { paragraphId: Id; orderPath: OrderPath; kind: ElementKind }
    /** A paragraph whose whole text was cut goes with it. */
    'cut-paragraph': { paragraphId: Id; orderPath?: OrderPath }
  }
}

const changeFlags = [
  'ins',
  'del',
  'insRevision',
  'delRevision',
  'moved',
  'changed',
  'deletionFollows',
  'movedIn',
  'movedOut',
]

/** The very paragraphs, which were cut: they keep their ids and beats, and the numbers of scenes. */
const asMoved = (paragraph: Paragraph): Paragraph =>
  Object.fromEntries(
    Object.entries(mapTexts(paragraph, withoutChangeMarks)).filter(([field]) => !changeFlags.includes(field)),
  ) as unknown as Paragraph

function asCopies(paragraphs: readonly Paragraph[], footnotes: Readonly<Record<Id, Paragraph>>): Paragraph[] {
  const own = Object.fromEntries(paragraphs.map((paragraph) => [paragraph.id, makeAlternate(paragraph)]))
  const copies = { ...footnotes, ...own }
  return paragraphs.map(({ id }) => remapParagraphLinks(copies[id]!, copies, { allowMissing: true }))
}

const noteKinds: ReadonlySet<ElementKind> = new Set([...elementSets.general, 'citation'])

/** Notes are prose in both editions; only they have quotations that know their source. */
const canStand = (db: AppDb, orderPath: OrderPath, kind: ElementKind): boolean =>
  isNoteOrder(db, orderPath)
    ? noteKinds.has(kind)
    : kind !== 'citation' && (elementTables[kind] ?? db.document?.customElements?.[kind]) !== undefined

/** A picture lies with its script: one that was copied in another has to be fetched from there. */
function withOwnPicture(db: AppDb, { imageKey, imageSource, filmKey, ...paragraph }: Paragraph): Paragraph {
  const isHere = imageKey && (!imageSource || imageSource.startsWith(`/images/scripts/${db.ui.draft?.scriptId}/`))
  return { ...paragraph, ...(isHere ? { imageKey, ...(filmKey && { filmKey }) } : imageSource && { imageSource }) }
}

function pastedParagraphs(
  { db }: EventContext,
  { orderPath, paragraphs, footnotes, text = '', images, marks, topic }: Paste,
): { paragraphs: readonly Paragraph[]; footnoteOps?: readonly ParagraphOp[] } {
  const fallback = db.appId === 'quorvel' || isNoteOrder(db, orderPath) ? 'general' : 'action'
  if (!paragraphs) {
    const hasFootnotes = db.appId === 'quorvel' && equal(orderPath, mainOrder)
    const read = textToParagraphs(text, {
      defaultKind: fallback,
      ...(images && { images }),
      ...(hasFootnotes && { footnotes: new NamedFootnotes(text) }),
    })
    const contents = withMarksOf(
      marks ?? emptyRichText,
      read.map(({ content = emptyRichText }) => content),
    )
    const marked = read.map((paragraph, index) => ({ ...paragraph, content: contents[index]! }))
    const own = withFootnotesApart(marked)
    return {
      paragraphs: own.text.length ? own.text : [newParagraph(fallback)],
      footnoteOps: own.footnotes.length ? withoutUndo([insertFootnoteOp(db, ...own.footnotes)]) : [],
    }
  }
  // A line that was cut while somebody wrote in it still stands where it was; the others move all the same.
  const isCut = ({ id }: Paragraph) => equal(topic, db.topic) && !db.document?.paragraphs[id]
  const copied = paragraphs.filter((paragraph) => !isCut(paragraph))
  const { copies, ops } = copyFootnotes(db, copied.flatMap(footnoteIdsOf), footnotes)
  const others = asCopies(copied, copies)
  const own = paragraphs.map((paragraph) => (isCut(paragraph) ? asMoved(paragraph) : others.shift()!))
  return {
    paragraphs: own.map((paragraph) => {
      const kind = canStand(db, orderPath, paragraph.kind) ? paragraph.kind : fallback
      return withOwnPicture(db, { ...paragraph, kind })
    }),
    footnoteOps: ops,
  }
}

/** A beat that comes back with its paragraph leaves the one that kept its place meanwhile. */
function takeBeats(db: AppDb, paragraphs: readonly Paragraph[]): ParagraphOp[] {
  const beats = new Set(paragraphs.flatMap(({ beatId }) => beatId ?? []))
  if (!beats.size) return []
  return paragraphsOfOrder(db).flatMap(({ id, beatId }): ParagraphOp[] =>
    beatId && beats.has(beatId) ? [['set-fields', { id, old: { beatId }, new: { beatId: undefined } }]] : [],
  )
}

const refuse = ({ translate }: EventContext, text: string, where: string): EffectsMap => ({
  dispatch: [event('add-toast', { kind: 'error', text: translate(`editor.no-paste-${where}`, text), duration: 3000 })],
})

const caretBehind = (paragraphs: readonly Paragraph[], orderPath: OrderPath): EffectsMap['dispatchAfter'] => [
  event('focus-paragraph', { paragraphId: paragraphs.at(-1)!.id, orderPath, offset: 'end' }),
]

/** Puts paragraphs where the caret is, or in place of what is selected. */
function putParagraphs(
  context: EventContext,
  paste: Paste,
  target: Paragraph,
  paragraphs: readonly Paragraph[],
): EffectsMap {
  const { db, newId } = context
  const { paragraphId, orderPath, offset, length, text, kind } = paste
  if (!paste.picturesStored && target.kind !== 'dual' && paragraphs.some(({ imageSource }) => imageSource))
    return { dispatchAfter: [event('paragraph-images-upload', { paragraphs, paste })] }
  if (db.ui.blockSelection)
    return text !== undefined && !text.trim().includes('\n')
      ? { dispatchAfter: [event('block-replace', { text: text.trim(), ...(kind && { kind }) })] }
      : { dispatchAfter: [event('block-replace', { paragraphs })] }
  if (target.kind === 'dual') return refuse(context, 'Cannot paste into dual', 'dual')

  const content = target.content ?? emptyRichText
  const [only, second] = paragraphs
  const cutTo = (end: number): ParagraphOp[] =>
    end > offset
      ? [
          [
            'change-content',
            { id: paragraphId, textOps: deleteOps(offset, subRichText(content, offset, end - offset)) },
          ],
        ]
      : []
  const end = offset + length
  // A line that was cut leaves the caret in front of the next one, and there it is a line again.
  const comesBack = end === 0 && only?.id === paste.paragraphs?.[0]?.id
  // One line goes into the text that stands there; only on an empty line it brings its element.
  if (only && !second && !paste.ownLine && !comesBack && content.text.length > length && only.content) {
    const textOps = insertOps(offset, only.content)
    return {
      docOps: [...cutTo(end), ['change-content', { id: paragraphId, textOps }]],
      dispatchAfter: [event('focus-paragraph', { paragraphId, orderPath, offset: offset + only.content.text.length })],
    }
  }
  const insert = (after: Id | undefined): ParagraphOp[] => [
    ['insert-paragraphs-after', { ...(after && { after }), orderPath, paragraphs }],
    ...arriveOnPages(paragraphs, paragraphsOfOrder(db, orderPath), after),
  ]
  const leaveBeats = takeBeats(db, paragraphs)
  const before = previousId(db, orderPath, paragraphId)
  if (content.text.length === length) {
    const okEvent = event('paste-paragraphs', { ...paste, force: true })
    const asked = !paste.force && askForNumbers(context, [target], { okEvent })
    if (asked) return asked
    return {
      docOps: [
        ...leaveBeats,
        ...insert(paragraphId),
        ...handOver([target], only && { ...only, lockedPage: undefined }, orderPath),
        ['remove-paragraphs-after', { orderPath, paragraphs: [target] }],
      ],
      dispatchAfter: caretBehind(paragraphs, orderPath),
    }
  }
  // The rest becomes a line of its own, and begins with a word.
  const cut = end === 0 ? [] : cutTo(end + blanksAt(content.text, end))
  if (offset === 0)
    return { docOps: [...leaveBeats, ...cut, ...insert(before)], dispatchAfter: caretBehind(paragraphs, orderPath) }
  const rest = subRichText(content, end + blanksAt(content.text, end))
  const split: ParagraphOp[] = rest.text
    ? [
        [
          'split',
          {
            id: paragraphId,
            parentOrder: orderPath,
            cutOps: deleteOps(offset, rest),
            secondParagraph: newParagraph(target.kind, { withId: newId(), content: rest }),
          },
        ],
      ]
    : []
  return {
    docOps: [...leaveBeats, ...cut, ...split, ...insert(paragraphId)],
    dispatchAfter: caretBehind(paragraphs, orderPath),
  }
}

export const events = defineEvents({
  'paste-paragraphs': (context, paste) => {
    const { db } = context
    const { paragraphId, orderPath } = paste
    const target = paragraphById(db, paragraphId)
    if (!target) return undefined
    if (orderPath.at(-1) === 'alts') return refuse(context, 'Cannot paste paragraphs into alts', 'alts')
    if (orderPath.at(-1) === 'footnotes') return refuse(context, 'Cannot paste paragraphs into footnotes', 'footnotes')
    const { paragraphs, footnoteOps = [] } = pastedParagraphs(context, paste)
    const effects = putParagraphs(context, paste, target, paragraphs)
    return { ...effects, docOps: [...footnoteOps, ...(effects.docOps ?? [])] }
  },
  'add-copied-footnotes': (_context, { ops }) => ({ docOps: ops }),
  'adopt-kind': ({ db }, { paragraphId, orderPath, kind }) => {
    const target = paragraphById(db, paragraphId)
    if (!target || target.kind === kind || kind === 'dual' || target.kind === 'dual') return undefined
    if (!elementTables[kind] || !canStand(db, orderPath, kind)) return undefined
    return { dispatchAfter: [event('change-element', { paragraphId, orderPath, kind, offset: 'end' })] }
  },
  'cut-paragraph': ({ db }, { paragraphId, orderPath }) => {
    const paragraph = paragraphById(db, paragraphId)
    const alone = !previousId(db, orderPath, paragraphId) && !nextId(db, orderPath, paragraphId)
    if (!paragraph?.content) return undefined
    if (!alone) return { dispatchAfter: [event('delete-paragraph', { paragraphId, orderPath, force: true })] }
    const [old, kind] = [paragraph.kind, firstKind(db, orderPath ?? mainOrder)]
    return {
      docOps: [
        ['change-content', { id: paragraphId, textOps: deleteOps(0, paragraph.content) }],
        ...(kind === old ? [] : [['set-fields', { id: paragraphId, old: { kind: old }, new: { kind } }] as const]),
      ],
    }
  },
})
