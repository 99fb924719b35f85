import { type Attributes, paragraphById } from '#domain/document'
import { isNamedSnapshot } from '#domain/history'
import type { Id } from '#domain/ids'
import { type ParagraphOp, set } from '#domain/operations'
import { type AppDb, defineEvents, type NoParams } from '#page/core'
import { selectedParts } from '#page/editor'

interface Span {
  paragraphId: Id
  start: number
  end: number
}

declare module '#page/core' {
  interface UiState {
    /** Counts as revised as soon as changes are marked. */
    revisedLater?: readonly Span[] | undefined
  }
  interface Events {
    /** What is selected, or the paragraph that has the caret, counts as changed in this revision. */
    'mark-revised': { spans?: readonly Span[] }
    'hide-selected-marks': NoParams
    'hide-paragraph-marks': NoParams
  }
}

const wholeParagraph = (db: AppDb): Span[] => {
  const paragraph = paragraphById(db, db.ui.focusState?.paragraphId)
  return paragraph ? [{ paragraphId: paragraph.id, start: 0, end: paragraph.content?.text.length ?? 0 }] : []
}

function selectedSpans(db: AppDb): Span[] {
  const { focusState, blockSelection } = db.ui
  if (blockSelection?.active)
    return selectedParts(db).map(({ paragraph, start, end }) => ({ paragraphId: paragraph.id, start, end }))
  if (!focusState?.length || focusState.offset === 'end') return wholeParagraph(db)
  const { paragraphId, offset, length } = focusState
  return paragraphId ? [{ paragraphId, start: offset, end: offset + length }] : []
}

const markOps = (spans: readonly Span[], attrs: Attributes): ParagraphOp[] =>
  spans.flatMap(({ paragraphId: id, start, end }): ParagraphOp[] =>
    start < end ? [['change-content', { id, textOps: [{ pos: start, retain: end - start, attrs }] }]] : [],
  )

const hidden: Attributes = { 'hidden-change': true, 'revised-mark': undefined }

export const events = defineEvents({
  'mark-revised': ({ db, read }, { spans = selectedSpans(db) }) => {
    const [kind, draftId] = db.topic
    const { currentAccount, ui } = db
    if (kind !== 'drafts' || !draftId || ui.readOnly || spans.length === 0) return undefined
    if (read('tracking-base-id') !== undefined) {
      const isOwner = read('current-script')?.ownerId === currentAccount?.id
      const owner = isOwner ? 'owner' : currentAccount?.id
      return { docOps: markOps(spans, { 'revised-mark': owner, 'hidden-change': undefined } as Attributes) }
    }
    // Marks need a version to count from, and setting one clears what was marked before.
    const base = read('draft-snapshots', draftId).find(isNamedSnapshot)
    return {
      dbUpdates: [set(['ui', 'revisedLater'], spans)],
      dispatch: [
        base
          ? ['set-tracking-base', { draftId, snapshotId: base.id }]
          : ['take-snapshot', { description: 'First Version', startTracking: true, next: 'tracking-base-set' }],
      ],
    }
  },
  'hide-selected-marks': ({ db }) => ({ docOps: markOps(selectedSpans(db), hidden) }),
  'hide-paragraph-marks': ({ db }) => ({ docOps: markOps(wholeParagraph(db), hidden) }),
})
