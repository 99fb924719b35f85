import { type RevisionProposal, revisionProposal } from '#domain/history'
import type { Id } from '#domain/ids'
import {
  type AppDb,
  at,
  defineEvents,
  dissoc,
  type EffectsMap,
  type EventContext,
  event,
  type NoParams,
  set,
  setFields,
} from '#page/core'
import { colorLabel } from '#page/kit'
import type { Refused } from '#page/sync'
import { type RevisionOrder, remoteQuery } from '#protocol'
import type { DraftPlace, VersionPlace } from '../types'

/** What is being decided about a version: its name, its revision, and whether changes are marked since. */
export interface RevisionChoice extends VersionPlace, RevisionProposal {
  /** It was taken for this; changes can be marked since then. */
  isNew?: boolean
  /** The revision that was offered; another one where somebody files that meanwhile. */
  offered?: RevisionProposal
  /** As the version is now. */
  before: { description?: string; revisionColor?: string }
  anyRevision: boolean
  tracksChanges: boolean
  /** What is marked until now stays marked. */
  keepMarks: boolean
  /** Nobody locked the pages yet: they are as soon as the first revision is filed. Absent where that isn't asked. */
  lockPages?: boolean
  /** Scenes and pages have the numbers that they are handed out with. */
  isSettled?: boolean
}

declare module '#page/core' {
  interface Modals {
    revision: undefined
  }
  interface UiState {
    revisionChoice?: RevisionChoice
  }
  interface Subscriptions {
    'revision-choice': () => RevisionChoice | undefined
  }
  interface Events {
    'open-revision-dialog': VersionPlace & { isNew?: boolean; asRevision?: boolean }
    'change-revision-choice': Partial<RevisionChoice>
    'close-revision-dialog': NoParams
    'save-revision-choice': NoParams
    /** The version with all numbers that were settled for it is filed in place of the one before. */
    'file-settled-version': VersionPlace
    'revision-saved': { draftId: Id; markChanges: boolean; isRevision: boolean }
    'revision-not-saved': Refused
    'ask-unname-version': VersionPlace
    'unname-version': VersionPlace
    'version-unnamed': DraftPlace
  }
}

const settingsOf = ({ scripts, ui }: AppDb): { revisionOrder?: RevisionOrder } =>
  scripts?.[ui.draft?.scriptId ?? '']?.settings ?? {}

const trackingBase = ({ topic, ui }: AppDb, draftId: Id) =>
  topic[0] === 'drafts' && topic[1] === draftId ? ui.draft?.trackingBaseId : undefined

const isTracked = ({ db }: EventContext, draftId: Id) =>
  trackingBase(db, draftId) !== undefined || db.draftInfo?.[draftId]?.tracksChanges === true

/** What is offered for a version as things stand. */
function proposalFor(context: EventContext, { snapshotId, draftId }: VersionPlace): RevisionProposal {
  const snapshots = context.read('draft-snapshots', draftId)
  return revisionProposal({
    snapshots,
    snapshot: snapshots.find(({ id }) => id === snapshotId),
    revisionOrder: settingsOf(context.db).revisionOrder,
    tracksChanges: isTracked(context, draftId),
  })
}

const isSameRevision = (a: RevisionProposal, b: RevisionProposal) =>
  a.color === b.color && a.revisionEntryId === b.revisionEntryId

/** The next one, where somebody else has filed meanwhile what was offered here: nobody wants two sets of Salmon. */
function offeredAnew(context: EventContext, choice: RevisionChoice): EffectsMap | undefined {
  const { offered, isNew, isRevision, label, color, description } = choice
  if (!isNew || !isRevision || !offered || !isSameRevision(choice, offered)) return undefined
  const next = proposalFor(context, choice)
  if (isSameRevision(next, offered)) return undefined
  const { translate } = context
  const { markChanges, isFirstBlue } = choice
  const own = { isRevision, markChanges, isFirstBlue, ...(description !== offered.description && { description }) }
  return {
    dbUpdates: setFields(at('ui', 'revisionChoice'), { ...next, ...own, offered: next }),
    dispatch: [
      event('add-toast', {
        kind: 'warn',
        heading: translate('history.new-revision', 'A new revision was added'),
        text: translate('revision.filed-meanwhile', 'Somebody else has filed %1. This one is the next.', [
          label ?? colorLabel(color ?? ''),
        ]),
      }),
    ],
  }
}

const requestKey = 'save-snapshot'

export const events = defineEvents({
  'open-revision-dialog': (context, asked) => {
    const { db, read } = context
    const { snapshotId, draftId, isNew, asRevision } = asked
    // What was filed before says what this version is and can be.
    if (!db.draftSnapshots?.[draftId]) {
      const [again, refused] = [event('open-revision-dialog', asked), event('snapshot-refused')]
      const list = remoteQuery('draft-snapshots', draftId)
      return { remoteFetches: [{ ...list, force: true, onSuccess: again, onFailure: refused }] }
    }
    const snapshots = read('draft-snapshots', draftId)
    const snapshot = snapshots.find(({ id }) => id === snapshotId)
    const offered = proposalFor(context, { snapshotId, draftId })
    const mayLock = isNew && read('current-draft')?.mainDraft && !read('prose-edition?')
    const choice: RevisionChoice = {
      ...offered,
      offered,
      ...(asRevision && { isRevision: true, markChanges: true }),
      snapshotId,
      draftId,
      isNew,
      before: { description: snapshot?.description, revisionColor: snapshot?.revisionColor },
      anyRevision: snapshots.some(({ revisionColor }) => revisionColor),
      tracksChanges: isTracked(context, draftId),
      keepMarks: false,
      ...(mayLock && read('page-locks').times === 0 && { lockPages: true }),
    }
    return {
      dbUpdates: [set(['ui', 'revisionChoice'], choice)],
      dispatch: [event('clear-request-state', { requestKey }), event('open-modal', { modalKey: 'revision' })],
    }
  },
  'change-revision-choice': (_context, changes) => ({
    dbUpdates: setFields(at('ui', 'revisionChoice'), changes),
  }),
  'close-revision-dialog': () => ({
    dbUpdates: [dissoc(['ui'], 'revisionChoice')],
    dispatch: [event('close-modal')],
  }),
  'file-settled-version': ({ db }, { snapshotId }) =>
    db.ui.revisionChoice && {
      dbUpdates: setFields(at('ui', 'revisionChoice'), { snapshotId, isSettled: true }),
      dispatchAfter: [event('save-revision-choice')],
    },
  'save-revision-choice': (context) => {
    const { db, read } = context
    const choice = db.ui.revisionChoice
    if (!choice) return undefined
    const anew = offeredAnew(context, choice)
    if (anew) return anew
    // Numbers that came after the version was filed would stand on none of its pages.
    if (choice.isNew && choice.isRevision && !choice.isSettled && read('current-draft')?.mainDraft)
      return {
        dispatchAfter: [
          event('settle-numbers', choice.lockPages ? { lockPages: true } : {}),
          event('take-snapshot', { next: 'file-settled-version' }),
        ],
      }
    const { draftId, snapshotId, isRevision, color, revisionEntryId, keepMarks, isNew, tracksChanges, before } = choice
    const markChanges = isNew ? choice.markChanges || (isRevision && tracksChanges && !before.description) : false
    const base = trackingBase(db, draftId)
    // The revision before the first blue one is white: it's the version since which changes are marked.
    if (choice.isFirstBlue && isRevision && color === 'blue' && !revisionEntryId && base && base !== snapshotId)
      return {
        dbUpdates: [set(['ui', 'revisionChoice', 'isFirstBlue'], false)],
        backendRequests: [
          {
            request: [
              'save-snapshot',
              { snapshotId: base, draftId, description: 'White Revision', revisionColor: 'white' },
            ],
            requestKey,
            onSuccess: event('save-revision-choice'),
            onFailure: event('revision-not-saved'),
          },
        ],
      }
    return {
      backendRequests: [
        {
          request: [
            'save-snapshot',
            {
              snapshotId,
              draftId,
              description: choice.description ?? 'Saved draft',
              revisionColor: isRevision ? color : undefined,
              revisionEntryId: isRevision ? revisionEntryId : undefined,
              markChanges,
              keepMarks,
            },
          ],
          requestKey,
          onSuccess: event('revision-saved', { draftId, markChanges, isRevision }),
          onFailure: event('revision-not-saved'),
        },
      ],
    }
  },
  'revision-saved': (_context, { draftId, markChanges, isRevision }) => ({
    remoteFetches: [{ ...remoteQuery('draft-snapshots', draftId), force: true }],
    dispatchAfter: [
      event('close-revision-dialog'),
      // The others have heard of a new revision, and follow it from there.
      ...(markChanges ? [event('tracking-base-set', { draftId, isTold: isRevision })] : []),
    ],
  }),
  'revision-not-saved': ({ translate }, { error }) => {
    const text = error?.message ?? translate('history.not-taken', 'Could not add or edit draft')
    return { dispatch: [event('add-toast', { kind: 'error', text })] }
  },
  'ask-unname-version': ({ translate }, place) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('history.unname-question', 'Confirm removal?'),
        info: translate('history.unname-text', 'This will turn into an autosave, accessible in the history tab'),
        okLabel: translate('history.unname-ok', 'Remove name'),
        okEvent: event('unname-version', place),
      }),
    ],
  }),
  'version-unnamed': (_context, { draftId }) => ({
    remoteFetches: [{ ...remoteQuery('draft-snapshots', draftId), force: true }],
    // A revision that was filed too early is in work again, with its marks.
    dispatchAfter: [event('follow-tracking-base')],
  }),
  'unname-version': (_context, { snapshotId, draftId }) => ({
    backendRequests: [
      {
        request: [
          'save-snapshot',
          { snapshotId, draftId, description: undefined, revisionColor: undefined, revisionEntryId: undefined },
        ],
        onSuccess: event('version-unnamed', { draftId }),
        onFailure: event('revision-not-saved'),
      },
    ],
  }),
})
