import { at, defineSubscriptions } from '#page/core'
import { remoteQuery, type TopicKind } from '#protocol'

/** Topics that show a draft or something of its history; in the history views its id stands second. */
export const draftHistoryTopicKinds: ReadonlySet<TopicKind> = new Set<TopicKind>([
  'drafts',
  'snapshots',
  'revisions',
  'snapshots/compare',
  'snapshots/compare-current',
])

export const subscriptions = defineSubscriptions({
  'draft-info': (draftId) => remoteQuery('draft-info', draftId),
  'current-draft-id': () => (subscribe) => {
    const [kind, id, draftId] = subscribe('topic')
    if (kind === 'drafts' || kind === 'merge') return id
    return draftHistoryTopicKinds.has(kind) || kind === 'reviews' ? draftId : undefined
  },
  'current-draft': () => at('ui', 'draft'),
  // The script's record is there before its document.
  'document-kind': () => (subscribe) =>
    subscribe('document')?.kind ?? (subscribe('current-script')?.settings.schedule && 'schedule'),
  'document-loading': () => at('ui', 'loading'),
  'draft-ready?': () => (subscribe) => subscribe('document-loading') === 'done',
  'script-access-denied?': () => (subscribe) => subscribe('current-draft')?.branchScope?.scriptVisible === false,
  'beats-access-denied?': () => (subscribe) => subscribe('current-draft')?.branchScope?.beatsVisible === false,
})
