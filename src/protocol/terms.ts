import type { Id } from '#domain/ids'
import type { Path } from '#domain/paths'

export type { Edition } from '#domain/document'
export type { Day, Id, Time } from '#domain/ids'
export type { Path } from '#domain/paths'

/**
 * One rising number for the whole server, raised by every accepted change of any document. Versions are compared with
 * each other; only the server counts them.
 */
export type Version = number

/**
 * Paths inside a record that is named beside them, each with its new value; `undefined` removes. `read` is what a written
 * text was before: what others have written there since stays in it.
 */
export type Changes = readonly (readonly [path: Path, value: unknown, read?: string])[]

const topicKinds = [
  'drafts',
  'merge',
  'reviews',
  'reviews-pre',
  'revisions',
  'snapshots',
  'snapshots/compare',
  'snapshots/compare-current',
  'desk',
  'desk/project-folder',
  'scripts',
  'login',
  'signup',
  'welcome',
  'invites',
  'collaborate',
  'quick-create',
  'password-reset',
  'oauth-idp/authorize',
  'session/oauth',
  'unknown',
] as const
export type TopicKind = (typeof topicKinds)[number]
export const isTopicKind = (value: unknown): value is TopicKind => (topicKinds as readonly unknown[]).includes(value)

/** What a window shows or joins: ['drafts', draftId], ['merge', copyId], ['reviews', reviewId, draftId] … */
export type Topic = readonly [kind: TopicKind, ...ids: Id[]]

/**
 * Values for the page's state: each replaces what stands at its path, unless that was read later; answers and news can
 * cross on their way.
 */
export type StateValues = readonly (readonly [path: Path, value: unknown, readAt?: number])[]

/** How many letters the name of a project, a folder or a draft may have. */
export const longestName = 200
