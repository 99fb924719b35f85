/*
 * Marks text as revised by hand, or hides the marks on it. The spans come from the selection or
 * else from the paragraph with the caret; in a draft they become operations that change attributes
 * and leave the text alone, in a revision they become requests to the backend. When a draft has no
 * tracking base yet, the spans wait in ui.revisedLater, and 'mark-revised' is sent once more with
 * them after the base has been followed.
 */
import { changeRanges } from '#domain/compare'
import { type Attributes, paragraphById, type SelectedPart, type TextSpan, wholeSpans } from '#domain/document'
import { isNamedSnapshot } from '#domain/history'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, defineEvents, type EffectsMap, event, type NoParams, set } from '#page/core'
import { selectedText } from '#page/editor'
import { remoteQuery } from '#protocol'

interface Span extends TextSpan {
  paragraphId: Id
}

declare module '#page/core' {
  interface UiState {
    /** Counts as revised as soon as changes are marked. */
    revisedLater?: readonly Span[]
  }
  interface Events {
    /** What is selected, or the paragraph that has the caret, counts as changed in this revision. */
    'mark-revised': { spans?: readonly Span[] }
    'hide-selected-marks': NoParams
    'hide-paragraph-marks': NoParams
    'revision-marks-hidden': NoParams
  }
}

const spansIn = ({ paragraph, spans }: Pick<SelectedPart, 'paragraph' | 'spans'>): Span[] =>
  spans.map((span) => ({ paragraphId: paragraph.id, ...span }))

const wholeParagraph = (db: AppDb): Span[] => {
  const paragraph = paragraphById(db, db.ui.focusState?.paragraphId)
  return paragraph ? spansIn({ paragraph, spans: wholeSpans(paragraph) }) : []
}

/**
 * The caret's paragraph steps in only when there is no selected text to speak of at all; a
 * selection whose parts have no spans gives an empty list.
 */
const selectedSpans = (db: AppDb): Span[] => selectedText(db)?.parts.flatMap(spansIn) ?? wholeParagraph(db)

/**
 * A span from 4 to 9 becomes pos 4, retain 5. An empty span gives no operation.
 */
const markOps = (spans: readonly Span[], attrs: Attributes): ParagraphOp[] =>
  spans.flatMap(({ paragraphId: id, field, start, end }): ParagraphOp[] =>
    start < end ? [['change-content', { id, field, textOps: [{ pos: start, retain: end - start, attrs }] }]] : [],
  )

/**
 * The counterpart of what 'mark-revised' sets: each of the two names the other's attribute with
 * undefined, so a new one isn't meant to stand beside the old.
 */
const hidden: Attributes = { 'hidden-change': true, 'revised-mark': undefined, 'fdx-revision': undefined }

/** In a revision the marks go for everybody who looks at it; its text stays as it was filed. */
function hideInRevision({ topic, document }: AppDb, spans: readonly Span[]): EffectsMap | undefined {
  // One paragraph is dealt with at a time, that of the first span; spans in other paragraphs are
  // filtered out below.
  const paragraph = document?.paragraphs[spans[0]?.paragraphId ?? '']
  if (!paragraph) return undefined
  const [, snapshotId, draftId] = topic as readonly [string, Id, Id]
  const { id, ins, del } = paragraph
  // A paragraph with ins or del goes as a whole, by its id. In others each span is narrowed to the
  // changed ranges inside it, and a span without such ranges sends no request.
  const changes =
    ins || del
      ? [{ paragraphIds: [id] }]
      : spans
          .filter(({ paragraphId }) => paragraphId === id)
          .map((span) => {
            const { inserted, deleted } = changeRanges(paragraph, span)
            return { paragraphId: id, field: span.field, inserted: [...inserted], deleted: [...deleted] }
          })
          .filter(({ inserted, deleted }) => inserted.length + deleted.length > 0)
  return {
    backendRequests: changes.map((change) => ({
      request: ['hide-changes', { snapshotId, draftId, ...change }],
      errorNotice: { text: 'Error hiding changes.' },
      onSuccess: event('revision-marks-hidden'),
    })),
  }
}

const hideMarks = (db: AppDb, spans: readonly Span[]): EffectsMap | undefined =>
  db.topic[0] === 'revisions' ? hideInRevision(db, spans) : { docOps: markOps(spans, hidden) }

export const events = defineEvents({
  'mark-revised': ({ db, read }, { spans = selectedSpans(db) }) => {
    const [kind, draftId] = db.topic
    const { currentAccount, ui } = db
    if (kind !== 'drafts' || !draftId || ui.readOnly || spans.length === 0) return undefined
    // With a base the marks can be set right away, under 'owner' or the account's id.
    if (read('tracking-base-id') !== undefined) {
      const isOwner = read('current-script')?.ownerId === currentAccount?.id
      const owner = isOwner ? 'owner' : currentAccount?.id
      return { docOps: markOps(spans, { 'revised-mark': owner, 'hidden-change': undefined } as Attributes) }
    }
    // Marks need a version to count from, and setting one clears what was marked before.
    const base = read('draft-snapshots', draftId).find(isNamedSnapshot)
    // The spans are kept before the base is asked for, because the selection may be another by the
    // time the answer comes. 'tracking-base-followed' takes them up; 'tracking-base-refused'
    // throws them away.
    return {
      dbUpdates: [set(['ui', 'revisedLater'], spans)],
      dispatch: [
        base
          ? event('set-tracking-base', { draftId, snapshotId: base.id })
          : event('take-snapshot', { description: 'First Version', startTracking: true, next: 'tracking-base-set' }),
      ],
    }
  },
  'hide-selected-marks': ({ db }) => hideMarks(db, selectedSpans(db)),
  'hide-paragraph-marks': ({ db }) => hideMarks(db, wholeParagraph(db)),
  'revision-marks-hidden': ({ db }) => {
    const { topic } = db
    // The topic is the one already open, hence force. It's switched to only after the snapshots
    // have been fetched, so the view is built from the new list.
    const again = event('switch-topic', { topic, force: true })
    return topic[0] === 'revisions'
      ? { remoteFetches: [{ ...remoteQuery('draft-snapshots', topic[2]!), force: true, onSuccess: again }] }
      : undefined
  },
})
