/*
 * Maps each named query to the place in the page's state where its value is kept and to the time
 * for which that copy is used. A query is a tuple of its name and arguments; the name picks an
 * entry in one table, and the arguments go to that entry's place function or, without one, follow
 * the camel-cased name. Callers get query, path and age together, so that the value is asked for
 * and stored under the same key.
 */
import type { Query, QueryName } from './tables'
import type { Path } from './terms'

const second = 1000
const minute = 60 * second
const hour = 60 * minute
const year = 365 * 24 * hour

interface QueryInfo {
  /** For how long the page uses its copy, in milliseconds. */
  age: number
  /** Where the value stands in the page's state, if not under the query's own name in camel case. */
  place?: (...args: never[]) => Path
}

/**
 * Arguments follow the branch, so a query without any stands at the branch itself: `desk` gives
 * ['deskData'].
 */
const at =
  (branch: string) =>
  (...args: string[]): Path => [branch, ...args]

/** The latest part of a history stands under its own id, older ones beside it. */
const partOf =
  (...branch: string[]) =>
  (id: string, before?: number): Path => [...branch, before === undefined ? id : `${id} ${before}`]

/**
 * The type demands an entry for every QueryName, and the name check at the end reads the same
 * keys.
 */
const queries: Record<QueryName, QueryInfo> = {
  'current-account': { age: 5 * minute },
  accounts: { age: hour },
  sessions: { age: 0 },
  recoveries: { age: 0 },
  'upload-room': { age: 0 },
  'email-preferences': { age: minute },
  'oauth-clients': { age: 5 * minute },
  'sign-in-providers': { age: hour },

  desk: { age: 5 * minute, place: at('deskData') },
  scripts: { age: 6 * minute },
  projects: { age: minute },
  'project-api-keys': { age: 0, place: (scope: { projectId: string }) => ['projectApiKeys', scope.projectId] },
  'status-history': { age: minute, place: partOf('statusHistory') },
  'known-tags': { age: 5 * minute },

  drafts: { age: 0 },
  'draft-info': { age: minute },
  snapshots: { age: year, place: (id: string) => ['snapshots', id] },
  'draft-snapshots': { age: minute },
  'history-changes': {
    age: minute,
    // The first argument is left out of the path. Without a newer id the last part is 'now', which
    // keeps that comparison apart from one between two fixed versions.
    place: (...[, olderId, newerId = 'now']: string[]) => ['historyChanges', olderId!, newerId],
  },
  'issued-pages': {
    age: hour,
    place: (_draftId: string, snapshotId: string, continuedMarks = false) => [
      'issuedPages',
      snapshotId,
      continuedMarks ? 'with-continued' : 'plain',
    ],
  },
  'script-drafts': { age: minute },
  'audit-log': { age: minute, place: partOf('auditLog') },
  outlines: { age: minute },
  'paragraph-history-query': {
    age: 10 * minute,
    // For paragraph 'p1' this gives ['ui', 'paragraphPanel', 'p1'], and with `before` 40 the last
    // part is 'p1 40'.
    place: (of: { paragraphId: string; before?: number }) => partOf('ui', 'paragraphPanel')(of.paragraphId, of.before),
  },

  'draft-comments': { age: minute, place: (topic: Path) => ['draftComments', topic[1] ?? ''] },
  reviews: { age: 10 * minute },
  'reviews-pre': { age: 10 * minute },
  'review-payloads': { age: year, place: (id: string) => ['reviewPayloads', id] },

  'invitations-by-token': { age: 0 },
  members: { age: minute, place: (scope: object) => ['members', String(Object.values(scope)[0])] },
  notifications: { age: minute, place: at('notificationState') },
  teams: { age: minute },
  organizations: { age: minute },
  'account-teams': { age: minute },
  'team-stats': { age: minute },
  assignments: { age: minute },

  templates: { age: 5 * minute, place: at('templateLists') },
  'templates-by-token': { age: 5 * minute },

  'schedule-info': { age: 0, place: (_projectId: string, draftId: string) => ['scheduleInfo', draftId] },
  'project-report-data': {
    age: minute,
    place: (scope: { projectId: string }) => ['projectReportData', scope.projectId],
  },
  'scene-pages': {
    age: hour,
    // One key for the whole request: version 'v1' with scenes 'a' and 'b' gives 'v1,a,b'. Order
    // counts, so the same scenes listed otherwise have another place.
    place: (parts: readonly { versionId: string; sceneIds: readonly string[] }[]) => [
      'scenePages',
      parts.flatMap(({ versionId, sceneIds }) => [versionId, ...sceneIds]).join(),
    ],
  },
  'project-contacts': { age: minute },
  'project-groups': { age: minute },
  contacts: { age: minute },
  'draft-distributions': { age: 0 },
  'distribution-links': { age: 0 },
  'script-call-sheet-templates': { age: minute },
  'call-sheet-templates': { age: minute },
  'ai-model': { age: hour },
  'writing-month': { age: minute },
  'help-articles': { age: hour },
  installers: { age: minute },
}

const camelCase = (name: string) => name.replace(/-(\w)/g, (_, letter: string) => letter.toUpperCase())

/** Where a query's value stands in the page's state. */
export function queryPath(query: Query): Path {
  const [name, ...args] = query
  // Place functions are declared with `never[]` parameters, so the cast is needed to call them;
  // the compiler doesn't match arguments to them here.
  const place = queries[name].place as ((...args: unknown[]) => Path) | undefined
  // 'draft-info' with 'd1' becomes ['draftInfo', 'd1']. The cast converts nothing, so a query
  // whose arguments aren't strings needs its own `place`.
  return place ? place(...args) : [camelCase(name), ...(args as string[])]
}

/** All that the page needs to ask for a value and to keep it. */
export const remoteQuery = (...query: Query) => ({
  query,
  cachePath: queryPath(query),
  maxAge: queries[query[0]].age,
})

/**
 * Only own keys count, so inherited names such as 'toString' are refused.
 */
export const isQueryName = (name: unknown): name is QueryName =>
  typeof name === 'string' && Object.hasOwn(queries, name)
