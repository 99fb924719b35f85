/*
 * Holds the state and events behind sending papers to people. Preparing one is a chain:
 * 'create-distribution' or 'schedule-export-distribute' leads to 'distribute-paper', which
 * remembers the paper and asks for a snapshot; 'write-distribution' sends both to the backend, and
 * 'distribution-written' opens the result. Letters in progress are kept by distribution id, in
 * memory and in storage, until sending or deleting drops them. A second chain starts in followDays
 * when an edit may have cost the schedule a day: it fetches the distributions anew and warns if
 * somebody holds a paper of such a day.
 */
import type { ParagraphOp } from '#domain/operations'
import {
  type AppDb,
  at,
  defineEvents,
  defineSubscriptions,
  type EffectsMap,
  type EventContext,
  event,
  flagOpen,
  type System,
  set,
  stable,
} from '#page/core'
import type { DataRequest, RequestKey } from '#page/sync'
import { type DistributionKind, remoteQuery } from '#protocol'
import { paperFileName } from '../reports'
import { namesOf } from './names'
import { originOf, papersWithoutDay } from './origin'
import type { DistributionSettings } from './types'

/**
 * Used for writing to storage and for reading `storedValues`; if the two differed, kept letters
 * wouldn't be found again.
 */
const keptAs = 'unsent-letters'
const mostMail = 20

/** Those who are asked for one by one are busy one by one. */
export const sendAgainKey = (emails: readonly string[]): RequestKey => `send-distribution-again ${emails.join()}`

type AllMail = NonNullable<AppDb['env']['unsentMail']>

/**
 * Memory goes before storage, which counts only until the first write has put all letters into
 * `unsentMail`. An empty object there is still a value, so letters that were sent don't come back
 * from storage.
 */
const mailOf = (env: AppDb['env']): AllMail =>
  env.unsentMail ?? (env.storedValues?.[keptAs] as AllMail | undefined) ?? {}

/** They outlast the dialog and the page: whoever looks something up goes on where they were. */
function keepMail(mail: AllMail): EffectsMap {
  // The entries at the end stay. As 'write-mail' puts the edited letter last, a 21st pushes out
  // the one left untouched the longest. This relies on keys keeping the order of insertion, which
  // JavaScript doesn't grant to ids that look like whole numbers.
  const kept = Object.fromEntries(Object.entries(mail).slice(-mostMail))
  // Both places get the same shortened set, so that a new page starts with what this one had.
  return { dbUpdates: [set(['env', 'unsentMail'], kept)], storage: { current: { [keptAs]: kept } } }
}

export const subscriptions = defineSubscriptions({
  'draft-distributions': (draftId) => remoteQuery('draft-distributions', draftId),
  'distribution-links': (distributionId) => remoteQuery('distribution-links', distributionId),
  'papers-without-day': () =>
    stable((subscribe) => {
      const draftId = subscribe('current-draft-id')
      const schedule = subscribe('document')
      const index = subscribe('schedule-index')
      const sent = draftId === undefined ? undefined : subscribe('draft-distributions', draftId)?.distributions
      // A day can be called gone only when the schedule, its index and the sent distributions are
      // all here; until then the list is empty.
      return schedule && index && sent ? papersWithoutDay(schedule, index, sent) : []
    }),
  'open-distribution-id': () => at('ui', 'distribution', 'openId'),
  'own-group-id': () => at('ui', 'distribution', 'groupId'),
  'unsent-mail': (distributionId) => (subscribe) => mailOf(subscribe('env'))[distributionId],
  'distribution-settings': () => (subscribe) => subscribe('current-script')?.settings.distribution,
})

/** Ticked in the notice, and then done with it. */
const hideNotice = 'hide-distribution-notice'
/**
 * Outlasts the prompt: 'schedule-export-open-in-app' sets it if the box was ticked, and
 * 'schedule-export-distribute' then skips the prompt.
 */
const noticeKey = 'distribution-in-app'

/**
 * Laid down for a script without distribution settings, so that a change inside `pdfSettings` has
 * an object to go into.
 */
const usualSettings: DistributionSettings = { enabled: false, pdfSettings: {} }

/** Each by itself: somebody else may be at the others. */
function changeSettings({ read }: EventContext, changes: object, ...inside: string[]): EffectsMap | undefined {
  // Without an open script there is nothing to change, and callers get undefined, which they may
  // return or spread.
  const scriptId = read('current-script-id')
  if (scriptId === undefined) return undefined
  const place = ['distribution', ...inside]
  const known = read('distribution-settings')
  // Makes a path and a value of each change. Only the watermark also carries the text known so
  // far: 'B' in place of 'A' gives [['distribution', 'pdfSettings', 'watermark'], 'B', 'A'].
  const own = Object.entries(changes).map(([key, value]) =>
    key === 'watermark'
      ? ([[...place, key], value, known?.pdfSettings.watermark ?? ''] as const)
      : ([[...place, key], value] as const),
  )
  // Has to come before the others, whose paths lie inside the object that it sets.
  const first = known ? [] : [[['distribution'], usualSettings] as const]
  return { dispatch: [event('update-script-settings', { scriptId, changes: [...first, ...own] })] }
}

/** A day can be lost by its own deletion, because that of another one is taken back, or with the dates of all of them. */
const takesDay = ([kind, params]: ParagraphOp): boolean =>
  (kind === 'remove-paragraphs-after' && params.paragraphs.some((each) => each.kind === 'schedule/day')) ||
  (kind === 'set-fields' && Object.keys(params.new).some((field) => /(startDate|shootingWeekdays)$/.test(field)))

/** Whoever takes a day away learns who has a paper of it. */
export function followDays({ db, dispatch }: System, ops: readonly ParagraphOp[]): void {
  // Only a first sieve: a moved start date passes it even if no day is lost. Whether a paper has
  // really lost its day is worked out after the fetch. Changes marked as remote are passed over,
  // so colleagues don't all get the same warning.
  if (db.document?.kind === 'schedule' && ops.some((op) => !op[1].remote && takesDay(op)))
    dispatch(event('look-for-papers-without-day'))
}

export const events = defineEvents({
  'enable-distribution': (context) => changeSettings(context, { enabled: true }),
  'update-distribution-pdf-settings': (context, { changes }) => changeSettings(context, changes, 'pdfSettings'),
  'select-distribution-group': (context, { groupId }) => ({
    ...changeSettings(context, { lastGroupId: groupId }),
    dbUpdates: [set(['ui', 'distribution', 'groupId'], groupId)],
  }),
  'create-distribution-group': ({ newId }, { projectId, name }) => {
    // The id is made here and not taken from a reply, so the new group can be selected in the same
    // step.
    const id = newId()
    return {
      dispatch: [
        event('change-distribution-groups', {
          request: ['create-distribution-group', { id, projectId, name }],
        }),
        event('select-distribution-group', { groupId: id }),
      ],
    }
  },
  'open-distributions': (_context, { distributionId }) => ({
    dbUpdates: [set(['ui', 'distribution'], { openId: distributionId })],
    dispatchAfter: [event('reload-distributions'), event('open-modal', { modalKey: 'distribution' })],
  }),
  'select-distribution': (_context, { distributionId }) => ({
    dbUpdates: [set(['ui', 'distribution', 'openId'], distributionId)],
    remoteFetches: [{ ...remoteQuery('distribution-links', distributionId), force: true }],
  }),
  'reload-distributions': ({ read }) => {
    // Both ids come from the state, so an event that opens another distribution must have stored
    // its id before this runs. A missing id just leaves out its fetch.
    const draftId = read('current-draft-id')
    const openId = read('open-distribution-id')
    return {
      remoteFetches: [
        ...(draftId === undefined ? [] : [{ ...remoteQuery('draft-distributions', draftId), force: true }]),
        ...(openId === undefined ? [] : [{ ...remoteQuery('distribution-links', openId), force: true }]),
      ],
    }
  },
  'look-for-papers-without-day': ({ read }) => {
    const draftId = read('current-draft-id')
    const told = event('tell-of-papers-without-day')
    // The warning waits for a forced fetch, because the list at hand may lack what colleagues have
    // sent since. If the fetch fails, 'tell-of-papers-without-day' isn't dispatched from here.
    return draftId === undefined
      ? undefined
      : { remoteFetches: [{ ...remoteQuery('draft-distributions', draftId), force: true, onSuccess: told }] }
  },
  'tell-of-papers-without-day': (context) => {
    const { read, translate } = context
    const papers = read('papers-without-day')
    // Counts people and not papers: somebody with papers of two lost days is one person. Papers
    // that nobody holds add none, and at zero there is no toast.
    const people = new Set(papers.flatMap(({ heldBy = [] }) => heldBy)).size
    if (people === 0) return undefined
    const names = namesOf(context, papers)
    const text = [
      people === 1
        ? translate('distribution.day-gone-one', '1 person has a paper of a day that is gone: %1.', [names])
        : translate('distribution.day-gone', '%1 people have a paper of a day that is gone: %2.', [people, names]),
      translate('distribution.day-gone-hint', 'The next distribution tells those who get it.'),
    ].join(' ')
    return { dispatch: [event('add-toast', { kind: 'warn', text, duration: 20_000 })] }
  },
  'create-distribution': (context) => ({
    dispatch: [event('distribute-paper', { paper: { kind: 'script', title: paperFileName(context) } })],
  }),
  'distribute-paper': (_context, { paper }) => ({
    dbUpdates: [set(['ui', 'distribution', 'paper'], paper)],
    dispatchAfter: [
      ...(paper.kind === 'script' ? [event('settle-numbers', {})] : []),
      event('take-snapshot', { fallbackName: paper.title, next: 'write-distribution' }),
    ],
  }),
  'write-distribution': ({ db, read, translate }, { draftId, snapshotId }) => {
    // The snapshot step hands on only the ids, so the paper is read back from where
    // 'distribute-paper' put it. Without one there is nothing to send.
    const { paper } = db.ui.distribution ?? {}
    if (!paper) return undefined
    // `day` takes in the remaining fields of the paper, such as those from `originOf`, and passes
    // them on unchanged.
    const { kind, title, report, ...day } = paper
    // Only a script is sent with the PDF settings; for other kinds the field is left out
    // altogether.
    const style = kind === 'script' ? read('distribution-settings')?.pdfSettings : undefined
    const details = {
      ...day,
      ...(report && { report }),
      ...(style && { style }),
    }
    const params = { draftId, snapshotId, kind, title, ...details }
    const text = translate(
      'distribution.not-prepared',
      'Error preparing distribution. Please try again or contact support.',
    )
    // The dialog watches this request key to show that a distribution is being prepared, so the
    // two have to be changed together.
    return {
      backendRequests: [
        {
          request: ['create-distribution', params],
          requestKey: 'create-distribution',
          onSuccess: event('distribution-written', {}),
          errorNotice: { text },
        },
      ],
    }
  },
  'distribution-written': (_context, { response }) => response && { dispatch: [event('open-distributions', response)] },
  'write-mail': ({ db }, { distributionId, changes }) => {
    // Taking the letter out and adding it again moves it to the end, which `keepMail` needs to
    // tell old from new: with a, b and c kept, a change to a gives b, c, a. Fields that aren't
    // among the changes keep their text.
    const { [distributionId]: mail, ...others } = mailOf(db.env)
    return keepMail({ ...others, [distributionId]: { ...mail, ...changes } })
  },
  'distribution-sent': ({ db }, { distributionId }) => {
    // Runs after a deletion as well. If no letter was kept for the distribution, the others simply
    // stay as they are.
    const { [distributionId]: _sent, ...others } = mailOf(db.env)
    return { ...keepMail(others), dispatch: [event('reload-distributions')] }
  },
  'send-distribution': (_context, params) => ({
    backendRequests: [
      {
        request: ['send-distribution', params],
        requestKey: 'send-distribution',
        onSuccess: event('distribution-sent', { distributionId: params.distributionId }),
        notifyError: true,
      },
    ],
  }),
  'delete-distribution': (_context, { distributionId }) => ({
    dbUpdates: [set(['ui', 'distribution', 'openId'], undefined)],
    backendRequests: [
      {
        request: ['delete-distribution', { distributionId }],
        requestKey: 'delete-distribution',
        // What was written for it goes, too.
        onSuccess: event('distribution-sent', { distributionId }),
        notifyError: true,
      },
    ],
  }),
  'send-distribution-again': (_context, params) => ({
    backendRequests: [
      {
        request: ['send-distribution-again', params],
        requestKey: sendAgainKey(params.emails),
        onSuccess: event('reload-distributions'),
        notifyError: true,
      },
    ],
  }),
  'schedule-export-distribute': (context) => {
    const { db, read, registry, translate } = context
    const chosen = read('schedule-export')
    const boardId = read('current-board-id')
    const paper = chosen && registry('schedulePapers')[chosen.kind]
    // `paper` is set only if `chosen` is, so the assertion holds whenever the call is made.
    const choice = paper?.choice(read, chosen!)
    // All four are needed: an export being chosen, a paper registered for its kind, a valid choice
    // for it, and an open board. If one is missing, the event has no effect.
    if (!chosen || !paper || !choice || boardId === undefined) return undefined
    const { dayId } = chosen
    if (!db.env.desktop) {
      // Tells the desktop app which paper to open: a kind 'k' with the day 'd1' gives 'k.d1', and
      // without a day just 'k'.
      const place = { boardId, paper: [chosen.kind, dayId].filter(Boolean).join('.') }
      if (read('done-flag?', noticeKey)) return { dispatch: [event('schedule-export-open-in-app', place)] }
      return {
        dispatchAfter: [
          event('open-prompt', {
            above: true,
            message: translate('distribution.title', 'Distribution'),
            info: translate('distribution.desktop', 'Distribution is only available in the desktop app.'),
            severity: 'warn',
            toggle: {
              label: translate('distribution.no-more', "Don't show this again"),
              toggleKey: hideNotice,
            },
            okLabel: translate('distribution.open-app', 'Open in app'),
            okEvent: event('schedule-export-open-in-app', place),
          }),
        ],
      }
    }
    // The paper is put together in full before either event is dispatched, so closing the export
    // first takes nothing away from it.
    return {
      dispatch: [
        event('schedule-export-close'),
        event('distribute-paper', {
          paper: {
            kind: chosen.kind as DistributionKind,
            title: paperFileName(context, paper.title, paper.label?.(read, chosen)),
            ...originOf(db.document!, read('schedule-index')!, boardId, dayId),
            report: { kind: chosen.kind, boardId, ...choice },
          },
        }),
      ],
    }
  },
  'schedule-export-open-in-app': ({ db }, place) => ({
    dispatch: [
      ...(flagOpen(db, hideNotice) ? [event('set-done-flag', { key: noticeKey })] : []),
      event('open-in-desktop-app', { topic: db.topic, extra: place }),
    ],
  }),
  'change-distribution-groups': (_context, { request }) => ({
    backendRequests: [{ request, notifyError: true } as DataRequest],
  }),
})
