/*
 * Answers what the history views ask for, either straight from a place in the ui state, from a
 * remote query, or derived from other subscriptions. The derived ones build on each other: records
 * become a list with the newest first, that list and the topic give the shown snapshot, and the
 * snapshot gives its title.
 */
import { newestFirst, type RevisionEntry, revisionEntries } from '#domain/history'
import { at, defineSubscriptions } from '#page/core'
import { remoteQuery } from '#protocol'
import { versionTitle } from './version-title'
import { isVersionTopic } from './versions-of-topic'

/**
 * Shared constants, because a fresh {} or [] would be a different object on each run, though its
 * content is the same.
 */
const nothing = {}
const noEntries: readonly RevisionEntry[] = []

export const subscriptions = defineSubscriptions({
  'version-view': () => at('ui', 'versionView'),
  playback: () => at('ui', 'playback'),
  'revision-choice': () => at('ui', 'revisionChoice'),
  'revision-order': () => (subscribe) => subscribe('current-script')?.settings?.revisionOrder,
  'revision-entries': () => (subscribe) => {
    const order = subscribe('revision-order')
    return order ? revisionEntries(order) : noEntries
  },
  'drafts-panel': () => (subscribe) => subscribe('drafts-panel-state') ?? nothing,
  'drafts-panel-state': () => at('ui', 'draftsPanel'),
  'draft-snapshot-records': (draftId) => remoteQuery('draft-snapshots', draftId),
  'draft-snapshots': (draftId) => (subscribe) => newestFirst(subscribe('draft-snapshot-records', draftId)?.byId),
  'shown-snapshot': () => (subscribe) => {
    const topic = subscribe('topic')
    const [, id, draftId] = topic
    // A version topic holds the snapshot's id second and its draft's id third. An id that isn't in
    // the list gives undefined.
    return isVersionTopic(topic) ? subscribe('draft-snapshots', draftId!).find((own) => own.id === id) : undefined
  },
  'shown-version-title': () => (subscribe) => {
    const snapshot = subscribe('shown-snapshot')
    return snapshot && versionTitle(snapshot)
  },
  'script-drafts': (scriptId) => remoteQuery('script-drafts', scriptId),
  'script-draft-ids': () => (subscribe) => {
    const script = subscribe('current-script')
    if (!script) return []
    // The full list of drafts is asked for only while the panel is to show them all.
    const all = subscribe('drafts-panel').allDrafts ? (subscribe('script-drafts', script.id)?.ids ?? []) : []
    const { mainDraftId, draftIds } = script
    // The Set drops repeated ids and keeps the first place of each: main m, own [a, m] and all [b,
    // a] give m, a, b.
    return [...new Set([mainDraftId, ...draftIds, ...all])].filter((id) => {
      // The main draft has its info left out on purpose, so it passes the filter whatever its
      // state. A draft whose info isn't there yet passes as well.
      const info = id === mainDraftId ? undefined : subscribe('draft-info', id)
      return subscribe('drafts-panel').allDrafts || !(info?.archived || info?.mergedAt !== undefined)
    })
  },
})
