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

/** Paths inside a record that is named beside them, each with its new value; `undefined` removes. */
export type Changes = readonly (readonly [path: Path, value: unknown])[]

/** What a window can show or join: ['drafts', draftId], ['merge', copyId], ['reviews', reviewId, draftId] … */
export type Topic = readonly [kind: string, ...ids: Id[]]

/**
 * Values for the page's state: each replaces what stands at its path, unless that was read later; answers and news can
 * cross on their way.
 */
export type StateValues = readonly (readonly [path: Path, value: unknown, readAt?: number])[]

/** How many letters the name of a project, a folder or a draft may have. */
export const longestName = 200
