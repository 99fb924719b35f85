/*
 * Turns one request for marks into document operations where text is selected, and into commands
 * for the field's editor where only a caret stands. The request passes through three steps: an
 * address that leads into this text is rewritten, the stretches meant are collected from the block
 * selection or the focus, and the new value of each mark is worked out from what those stretches
 * carry now. Without a focused or selected place nothing happens.
 */
import {
  emptyRichText,
  type OrderPath,
  orderIds,
  paragraphById,
  type RichText,
  richTextOf,
  richTextRuns,
  subRichText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp, TextOp } from '#domain/operations'
import { type AppDb, defineEvents, type Events } from '#page/core'
import type { MarkKey } from '../fields/marks'
import { selectedParts } from './block-selection'

declare module '#page/core' {
  interface Events {
    /**
     * Marks on what is selected, or on what will be typed next. `formats` are switched: taken away where all of the text
     * has them. A link or a colour that is named without a value is taken away.
     */
    'toggle-inline-format': {
      formats?: readonly MarkKey[]
      link?: string
      /** To a note, a beat or a line of the text. */
      paragraphLink?: Id
      highlight?: string
      textColor?: string
      field?: string
      /**
       * Naming a paragraph overrides an active block selection; the place fields left out here are
       * filled from the focus.
       */
      paragraphId?: Id
      offset?: number
      length?: number
    }
  }
}

interface Span {
  paragraphId: Id
  orderPath: OrderPath
  field: string
  content: RichText
  start: number
  end: number
}

/**
 * An active block selection gives one span for each selected part; otherwise there is a single
 * span, empty when only a caret stands. Even a paragraph named in full gives none without a focus,
 * because the order path comes from there.
 */
function spans(db: AppDb, params: { paragraphId?: Id; field?: string; offset?: number; length?: number }): Span[] {
  const { focusState, blockSelection } = db.ui
  if (blockSelection?.active && !params.paragraphId)
    return selectedParts(db).flatMap(({ paragraph, spans: selected }) =>
      selected.map((span) => ({
        paragraphId: paragraph.id,
        orderPath: blockSelection.orderPath,
        content: richTextOf(paragraph, span.field) ?? emptyRichText,
        ...span,
      })),
    )
  const paragraph = paragraphById(db, params.paragraphId ?? focusState?.paragraphId)
  if (!paragraph || !focusState) return []
  const field = params.field ?? focusState.field
  const content = richTextOf(paragraph, field) ?? emptyRichText
  const offset = params.offset ?? focusState.offset
  const start = offset === 'end' ? content.text.length : offset
  const end = start + (params.length ?? focusState.length)
  return [{ paragraphId: paragraph.id, orderPath: focusState.orderPath, field, content, start, end }]
}

/**
 * Only runs inside the span are looked at, so marks just outside it don't sway the switch.
 */
const runsOf = ({ content, start, end }: Span) => richTextRuns(subRichText(content, start, end - start))

/** What is asked for, as marks with their new values. */
function wanted(params: { formats?: readonly MarkKey[] }, all: readonly Span[]): [MarkKey, unknown][] {
  // Bold on half of the selection becomes bold on all of it; only when each run has the mark is it
  // taken away.
  const switched = (params.formats ?? []).map((key): [MarkKey, unknown] => [
    key,
    all.flatMap(runsOf).every(({ attrs }) => attrs[key]) ? undefined : true,
  ])
  const given = (
    [
      ['link', 'link'],
      ['paragraphLink', 'paragraph-link'],
      ['highlight', 'highlight'],
      ['textColor', 'text-color'],
    ] as const
  ).flatMap(([param, key]): [MarkKey, unknown][] =>
    param in params ? [[key, (params as Record<string, unknown>)[param] || undefined]] : [],
  )
  return [...switched, ...given]
}

/**
 * Fits the query that 'copy-paragraph-link' appends to an address.
 */
const idInAddress = /[?&]paragraph-id=([a-z\d-]{36})/

/** The copied address of a paragraph of this very text leads there without another window. */
function linkWithin(db: AppDb, asked: Events['toggle-inline-format']): Events['toggle-inline-format'] {
  const id = idInAddress.exec(asked.link ?? '')?.[1]
  if (!id || !orderIds(db).includes(id)) return asked
  // The plain link is dropped, or the text would carry both kinds of link at once.
  const { link: _address, ...others } = asked
  return { ...others, paragraphLink: id }
}

export const events = defineEvents({
  'toggle-inline-format': ({ db }, asked) => {
    const params = linkWithin(db, asked)
    const all = spans(db, params)
    const selected = all.filter(({ start, end }) => start < end)
    // Taken before empty spans are left out, so that a mere caret still tells its paragraph and
    // field.
    const [first] = all
    if (!first) return undefined
    // With no runs to look at, `wanted` would call each format present, so the switch goes by the
    // marks at the caret instead.
    if (selected.length === 0)
      return {
        editorCommands: wanted(params, []).map(([format, value]) => ({
          paragraphId: first.paragraphId,
          field: first.field,
          command: [
            'quill/format',
            { format, value: (params.formats ? !db.ui.focusState?.marks[format] : value) as string | true | undefined },
          ],
        })),
      }
    const marks = Object.fromEntries(wanted(params, selected))
    return {
      docOps: selected.map(({ paragraphId, orderPath, field, start, end }): ParagraphOp => {
        // The text itself is kept and only its marks change: a span from 2 to 5 retains 3
        // characters from position 2.
        const textOps: TextOp[] = [{ pos: start, retain: end - start, attrs: marks }]
        return ['change-content', { id: paragraphId, field, parentOrder: orderPath, textOps }]
      }),
      editorCommands: db.ui.blockSelection?.active
        ? []
        : [{ paragraphId: first.paragraphId, field: first.field, command: ['quill/focus', {}] }],
    }
  },
})
