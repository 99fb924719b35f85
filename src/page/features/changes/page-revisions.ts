/*
 * Finds out to which finished revision a page belongs and turns that into the text for the header
 * variables. A page that still looks as it was issued gets the filed snapshot it was issued with,
 * a changed one only a colour. The code that compares pages is imported on its own into a signal,
 * and until it has come there is no answer for a page.
 */
import { signal } from '@preact/signals-core'
import { revisionTitle } from '#domain/history'
import { pageLabel } from '#domain/layout'
import { defineSubscriptions, whenQuiet } from '#page/core'
import { colorLabel, formatDateDmy, formatPrintedDate } from '#page/kit'
import { remoteQuery, type Snapshot } from '#protocol'

type PageRevision = Partial<Pick<Snapshot, 'revisionColor' | 'createdAt' | 'info'>>

/** Comes when the page is quiet: few scripts have headers that name the revision of each page. */
const signs = signal<typeof import('./page-signs') | undefined>(undefined)

whenQuiet(async () => {
  // A failed import leaves the signal undefined: 'page-revision' then gives undefined and both
  // collated texts stay empty.
  signs.value = await import('./page-signs').catch(() => undefined)
})

export const subscriptions = defineSubscriptions({
  'issued-pages': (...asked) => remoteQuery('issued-pages', ...asked),
  'finished-revisions': () => (subscribe) => {
    const draftId = subscribe('current-draft-id')
    const shown = subscribe('shown-snapshot')
    const snapshots = draftId === undefined ? [] : subscribe('draft-snapshots', draftId)
    // With a snapshot at changeId 40 on show, coloured ones at 35 and 40 stay and one at 41 drops
    // out. With none on show each changeId is compared with itself, so only the colour counts.
    return snapshots.filter(({ revisionColor, changeId }) => revisionColor && changeId <= (shown?.changeId ?? changeId))
  },
  'page-revision': (page) => (subscribe) => {
    const revisions = subscribe('finished-revisions')
    // Taking the first as the newest rests on the order of 'draft-snapshots', which the filter
    // keeps.
    const [newest] = revisions
    const { continuedMarks } = subscribe('draft-settings').page ?? {}
    const issued = newest && subscribe('issued-pages', newest.draftId, newest.id, continuedMarks)
    const [document, analysis] = [subscribe('document'), subscribe('paper-analysis')]
    if (!issued || !document || !analysis || !signs.value) return undefined
    // Looked up by the printed label, not by position; a label that wasn't issued gives undefined.
    const last = issued[pageLabel(analysis, page)]
    const shown = subscribe('shown-snapshot')
    const isAsIssued =
      shown?.id === newest.id ||
      signs.value.isAsIssued(
        {
          document,
          analysis,
          format: subscribe('document-format'),
          continuedMarks,
          sceneNumbers: !subscribe('prose-edition?'),
        },
        page,
        last,
      )
    // A changed page has a colour but no createdAt, so its date comes from the fallbacks in
    // 'revision-text'.
    return isAsIssued
      ? revisions.find(({ id }) => id === last?.versionId)
      : { revisionColor: shown?.revisionColor ?? subscribe('current-revision-color') }
  },
  'revision-text': (variable, page) => (subscribe) => {
    const shown = subscribe('shown-snapshot')
    const nameOf = ({ revisionColor: color, info }: PageRevision = {}, date?: string) => {
      const entries = subscribe('revision-entries')
      // The entry that the snapshot names goes first; the first one of the same colour is the
      // fallback.
      const entry = entries.find(({ id }) => id === info?.revisionEntryId) ?? entries.find((own) => own.color === color)
      return color ? revisionTitle(entry?.label || colorLabel(color), date) : ''
    }
    // A shown snapshot without a colour gives an empty name here, not the draft's current colour.
    const current = shown ? shown.revisionColor : subscribe('current-revision-color')
    switch (variable) {
      case '{{ revision.revision-color }}':
        return nameOf({ revisionColor: current, info: shown?.info })
      case '{{ revision.description }}':
        return shown?.description ?? ''
      case '{{ revision.date }}':
      case '{{ snapshot.date }}':
        return formatPrintedDate(shown?.createdAt ?? Date.now())
      case '{{ collated-revision }}':
        return nameOf(subscribe('page-revision', page))
      case '{{ collated-revision-with-date }}': {
        const revision = subscribe('page-revision', page)
        return nameOf(revision, formatDateDmy(revision?.createdAt ?? shown?.createdAt ?? Date.now()))
      }
      default:
        return ''
    }
  },
})
