import type { Topic, TopicKind } from '#protocol'

const patterns: Partial<Record<TopicKind, (id: string, draftId: string, otherId: string) => string>> = {
  drafts: (id) => `/drafts/${id}`,
  merge: (id) => `/merge/${id}`,
  reviews: (id, draftId) => `/drafts/${draftId}/reviews/${id}`,
  'reviews-pre': (id) => `/reviews/${id}`,
  revisions: (id, draftId) => `/drafts/${draftId}/revisions/${id}`,
  snapshots: (id, draftId) => `/drafts/${draftId}/snapshots/${id}`,
  'snapshots/compare': (id, draftId, otherId) => `/drafts/${draftId}/snapshots/${id}/compare/${otherId}`,
  'snapshots/compare-current': (id, draftId) => `/snapshots/${draftId}/compare_current/${id}`,
}

/** Kinds that show a document. */
export const documentTopicKinds: ReadonlySet<TopicKind> = new Set(Object.keys(patterns) as TopicKind[])

/** Kinds whose screens stand in place of the desk and the editor. */
export const sessionTopicKinds: ReadonlySet<TopicKind> = new Set<TopicKind>([
  'login',
  'signup',
  'welcome',
  'invites',
  'collaborate',
  'quick-create',
  'password-reset',
  'oauth-idp/authorize',
  'session/oauth',
])

/** The address of a document. */
export function topicPath([kind, id = '', draftId = '', otherId = '']: Topic): string {
  const pattern = patterns[kind]
  if (!pattern) throw new Error(`No matching clause: ${kind}`)
  return pattern(id, draftId, otherId)
}
