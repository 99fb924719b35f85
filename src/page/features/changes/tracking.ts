/*
 * Keeps the open draft in step with the tracking base on the server and remembers who last changed
 * which paragraph. Following fetches the draft's record, copies its base into ui.draft and clears
 * what was gathered against the old one. Operations from here and from others run through one
 * function, which sends an event only when it would alter something. An answer to joining starts a
 * follow if it brings news.
 */
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, type AppEvent, at, defineEvents, event, paramsOf, type System, set, setFields } from '#page/core'
import { sameTopic } from '#page/sync'
import { remoteQuery } from '#protocol'
import type { DraftRecord } from '../drafts'

export const isOpen = ({ topic }: AppDb, draftId: Id) => topic[0] === 'drafts' && topic[1] === draftId

export const events = defineEvents({
  'follow-tracking-base': ({ db }) => {
    const [kind, draftId] = db.topic
    // The record must be a new one from the server: a stored one could name the base that has just
    // been replaced.
    return kind === 'drafts' && draftId
      ? {
          remoteFetches: [
            {
              ...remoteQuery('drafts', draftId),
              force: true,
              noOfflineCache: true,
              onSuccess: event('tracking-base-followed', { draftId }),
              onFailure: event('tracking-base-refused'),
            },
          ],
        }
      : undefined
  },
  'tracking-base-followed': ({ db }, { draftId }) => {
    const draft = db.drafts?.[draftId] as DraftRecord | undefined
    // While the record was on its way the user may have opened something else, or the draft may
    // still be loading; then nothing is taken over.
    if (!isOpen(db, draftId) || !draft || db.ui.loading !== 'done') return undefined
    const { trackingBaseId, changeRecord } = draft
    // Read here because the updates below clear it. The spans travel on in the event, or are
    // dropped if the draft has no base after all.
    const spans = db.ui.revisedLater
    // No base counts as there, since there is nothing to fetch. So the fetch below runs only with
    // a base whose document is missing.
    const isThere = trackingBaseId === undefined || db.snapshots?.[trackingBaseId]?.document !== undefined
    return {
      dbUpdates: [
        ...setFields(at('ui', 'draft'), { trackingBaseId, changeRecord }),
        set(['ui', 'changeAuthors'], undefined),
        set(['ui', 'placedLately'], undefined),
        set(['ui', 'changeList'], undefined),
        set(['ui', 'revisedLater'], undefined),
      ],
      dispatch: trackingBaseId && spans ? [event('mark-revised', { spans })] : [],
      remoteFetches: isThere ? [] : [remoteQuery('snapshots', trackingBaseId!, draftId)],
    }
  },
  'lay-out-deletions': ({ db, read }) => {
    // The base that deletions are laid out from, or a falsy value when they aren't. A new analysis
    // is asked for only when it differs from the last one noted, so repeated calls cost nothing.
    const since = read('deletions-base') && read('tracking-base-id')
    return since === db.ui.deletionsSince
      ? undefined
      : { dbUpdates: [set(['ui', 'deletionsSince'], since)], dispatchAfter: [event('request-analysis', {})] }
  },
  'note-change-authors': ({ db }, { accountId, paragraphIds, placedIds = [] }) => ({
    dbUpdates: [
      ...paragraphIds
        .filter((id) => db.ui.changeAuthors?.[id] !== accountId)
        .map((id) => set(['ui', 'changeAuthors', id], accountId)),
      ...(placedIds.length > 0
        ? [set(['ui', 'placedLately'], new Set([...(db.ui.placedLately ?? []), ...placedIds]))]
        : []),
    ],
  }),
})

/** The paragraphs that operations put somewhere. */
const placedBy = (ops: readonly ParagraphOp[]): Id[] =>
  ops.flatMap(([kind, params]) => {
    if (kind === 'paragraphs/move') return params.ids
    return kind === 'insert-paragraphs-after' ? params.paragraphs.map(({ id }) => id) : []
  })

const writtenBy = (ops: readonly ParagraphOp[]): Id[] =>
  ops.flatMap(([kind, params]) => (kind === 'change-content' ? [params.id] : []))

/** Names whoever changed a paragraph last; once for each, however much is typed. Old ones that were placed may have moved. */
function note({ db, dispatch }: System, accountId: Id | undefined, ops: readonly ParagraphOp[]): void {
  const { ui, snapshots } = db
  const { trackingBaseId } = ui.draft ?? {}
  if (accountId === undefined || trackingBaseId === undefined) return
  const placed = placedBy(ops)
  // A paragraph that is inserted and written to in one batch appears twice here; that does no
  // harm, as both entries set the same account.
  const paragraphIds = [...placed, ...writtenBy(ops)].filter((id) => ui.changeAuthors?.[id] !== accountId)
  const old = snapshots?.[trackingBaseId]?.document?.paragraphs ?? {}
  // Only paragraphs that the base version has can have moved. New ones get an author but aren't
  // noted as placed.
  const placedIds = placed.filter((id) => old[id] && !ui.placedLately?.has(id))
  if (paragraphIds.length + placedIds.length > 0)
    dispatch(event('note-change-authors', { accountId, paragraphIds, placedIds }))
}

export const noteOwnChanges = (system: System, ops: readonly ParagraphOp[]): void => {
  // Operations flagged remote are somebody else's and would otherwise be put under the current
  // account's name.
  const own = ops.filter(([, { remote }]) => !remote)
  if (own.length > 0) note(system, system.db.currentAccount?.id, own)
}

export function noteChangesOfOthers(system: System, arrived: AppEvent): void {
  const edit = paramsOf(arrived, 'remote-ops-message')
  // A message for another topic is passed over, since its paragraphs aren't those of the open
  // draft.
  if (edit && sameTopic(edit.topic, system.db.topic)) note(system, edit.sender, edit.ops.flat())
}

/**
 * The draft may have come from this machine, and the line may have been down: whether changes are marked, since when,
 * and who made them is the server's to say.
 */
export function followJoinedBase({ db, dispatch }: System, arrived: AppEvent): void {
  const answer = (paramsOf(arrived, 'topic-joined') ?? paramsOf(arrived, 'ops-ack'))?.response
  // Only who joins is told who else is there.
  if (!answer || !('participants' in answer) || !sameTopic(answer.topic, db.topic)) return
  const { trackingBaseId, ops } = answer
  // An equal base is still news if operations came along, as their authors aren't known here: 3
  // operations under the same base start a follow, none don't. Without a base on either side
  // operations don't matter.
  const isNews = trackingBaseId !== db.ui.draft?.trackingBaseId || (trackingBaseId !== undefined && ops.length > 0)
  if (isNews) dispatch(event('follow-tracking-base'))
}
