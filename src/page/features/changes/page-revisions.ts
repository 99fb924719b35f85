import type { Id } from '#domain/ids'
import { defineSubscriptions, type Subscribe } from '#page/core'
import { colorLabel, formatDateDmy, formatPrintedDate } from '#page/kit'
import { remoteQuery, type Snapshot } from '#protocol'

const none: readonly Id[] = []

type PageRevision = Partial<Pick<Snapshot, 'revisionColor' | 'createdAt' | 'info'>>

/** The paragraphs of a page, with the one that the page before ends in. */
function idsOnPage(subscribe: Subscribe, page: number): readonly Id[] {
  const { pageStarts = none } = subscribe('analysis') ?? {}
  const ids = subscribe('order-ids') ?? none
  const [start, next] = [pageStarts[page], pageStarts[page + 1]]
  return start === undefined ? none : ids.slice(ids.indexOf(start), next === undefined ? undefined : ids.indexOf(next))
}

export const subscriptions = defineSubscriptions({
  'changes-since': (draftId, olderId, newerId) =>
    newerId === undefined
      ? remoteQuery('history-changes', draftId, olderId)
      : remoteQuery('history-changes', draftId, olderId, newerId),
  'finished-revisions': () => (subscribe) => {
    const draftId = subscribe('current-draft-id')
    const shown = subscribe('shown-snapshot')
    const snapshots = draftId === undefined ? [] : subscribe('draft-snapshots', draftId)
    return snapshots.filter(({ revisionColor, changeId }) => revisionColor && changeId <= (shown?.changeId ?? changeId))
  },
  'page-revision': (page) => (subscribe) => {
    const revisions = subscribe('finished-revisions')
    const [first] = revisions.slice(-1)
    if (!first) return undefined
    const changes = subscribe('changes-since', first.draftId, first.id, subscribe('shown-snapshot')?.id)
    const lastChanges = idsOnPage(subscribe, page).flatMap((id) => {
      if (subscribe('change-author', id) !== undefined) return Number.POSITIVE_INFINITY
      return changes?.paragraphChanges?.[id]?.changeId ?? []
    })
    if (lastChanges.length === 0) return undefined
    const last = Math.max(...lastChanges)
    const finished = revisions.findLast(({ changeId }) => changeId >= last)
    return (
      finished ?? { revisionColor: subscribe('shown-snapshot')?.revisionColor ?? subscribe('current-revision-color') }
    )
  },
  'revision-text': (variable, page) => (subscribe) => {
    const shown = subscribe('shown-snapshot')
    const nameOf = ({ revisionColor: color, info }: PageRevision = {}) => {
      const entries = subscribe('revision-entries')
      const entry = entries.find(({ id }) => id === info?.revisionEntryId) ?? entries.find((own) => own.color === color)
      return color ? `${entry?.label || colorLabel(color)} Rev.` : ''
    }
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
        const name = nameOf(revision)
        return name && `${name} (${formatDateDmy(revision?.createdAt ?? shown?.createdAt ?? Date.now())})`
      }
      default:
        return ''
    }
  },
})
