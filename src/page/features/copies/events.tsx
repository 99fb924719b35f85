/*
 * Handles the making of branch copies, from the first click to the opened draft. A private copy, a
 * copy for one beat and the dialog all end in `create-branch-copy`, which checks the options and
 * passes them to `send-branch-copy`, the one handler here that builds the server request. Its
 * outcome comes back as `branch-copy-created` or `branch-copy-failed`. Handlers change nothing
 * themselves: they return events, requests or state for the caller to carry out.
 */
import { branchCopyScope } from '#domain/copies'
import { type Document, paragraphById, paragraphPlainText } from '#domain/document'
import { type AppEvent, defineEvents, type EventContext, event, flagOpen, formState } from '#page/core'
import { CopyPurpose } from './purpose'
import type { CopyForm } from './types'

/**
 * The dialog's one-time tip uses this key too, so the prompt and the tip share one record of
 * having been explained.
 */
export const explanationKey = 'branch-copy-explanation'
/**
 * Holds the prompt's checkbox. It becomes the lasting done flag only when the prompt is confirmed.
 */
const hideExplanation = 'branch-copy-explained'

const notice = 5_000
const inProgress = 'in-progress'

/** A copy needs a name, and whoever makes one in passing hasn't thought of any. */
function usualName({ read, translate }: EventContext): string {
  // One of the drafts is the main one and isn't counted. With three drafts there are two copies,
  // so the next is "Branch Copy 3"; without a loaded script it is "Branch Copy 1".
  const copies = (read('current-script')?.draftIds.length ?? 1) - 1
  return translate('copies.numbered', 'Branch Copy %1', [copies + 1])
}

/** What was chosen for another kind of copy, and isn't on show any more, cuts nothing out of this one. */
function scopeOf(document: Document, { parts = 'all', focusedBeats, ...options }: CopyForm) {
  // No scope means the whole script, and the request then leaves the field out.
  if (parts === 'all') return undefined
  return branchCopyScope(document, { ...options, parts, ...(parts === 'beat' && focusedBeats && { focusedBeats }) })
}

export const events = defineEvents({
  'create-private-branch-copy': ({ read, translate }, { draftId, explained }) => {
    // `forChosen` without invitees makes the copy private: the request says `everyone: false` with
    // an empty list. `explained` is set once the prompt is confirmed, so it doesn't open again
    // even if its checkbox was left empty.
    if (explained || read('done-flag?', explanationKey))
      return { dispatch: [event('create-branch-copy', { options: { draftId, forChosen: true } })] }
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: translate('copies.private-title', 'You are creating a Branch Copy.'),
          content: <CopyPurpose />,
          toggle: {
            label: translate('copies.explain-no-more', "Don't show this info again"),
            toggleKey: hideExplanation,
          },
          okLabel: translate('copies.create', 'Create Branch Copy'),
          okEvent: event('branch-copy-explained', { draftId }),
        }),
      ],
    }
  },
  'branch-copy-explained': ({ db }, { draftId }) => ({
    dispatch: [
      ...(flagOpen(db, hideExplanation)
        ? ([event('set-done-flag', { key: explanationKey })] satisfies AppEvent[])
        : []),
      event('create-private-branch-copy', { draftId, explained: true }),
    ],
  }),
  'create-beat-branch-copy': ({ db, read }, { beatId }) => {
    const beat = paragraphById(db, beatId)
    const draftId = read('current-script')?.mainDraftId
    if (!beat || draftId === undefined) return undefined
    const name = paragraphPlainText(beat, 'title').trim()
    const options: CopyForm = { draftId, name, forChosen: true, parts: 'beat', focusedBeats: new Set([beatId]) }
    const self = db.currentAccount?.id
    const statuses = read('project-statuses')
    // Before the project's statuses are known, the status is taken to exist; after that it must be
    // among the beat statuses.
    const hasStatus = !statuses || inProgress in statuses.beatStatuses
    // With no known account there is nobody to assign, so the beat passes as already taken care
    // of.
    const isMine = self === undefined || beat.assignees?.includes(self)
    // The status and the assignment come before the copy, so that they can be part of the draft it
    // is made from.
    return {
      dispatch: [
        ...(hasStatus ? ([event('set-beat-status', { beatId, status: inProgress })] satisfies AppEvent[]) : []),
        ...(isMine ? [] : ([event('assign-beat', { beatId, accountId: self })] satisfies AppEvent[])),
        event('create-branch-copy', { options }),
      ],
    }
  },
  'open-branch-copy-dialog': (_context, options) => ({
    dispatch: [
      event('fill-form', { form: 'branch-copy', values: { ...options, permission: 'author' } }),
      event('open-modal', { modalKey: 'branch-copy', onClose: event('clear-form', { form: 'branch-copy' }) }),
    ],
  }),
  'close-branch-copy-dialog': () => ({ dispatch: [event('close-modal')] }),
  'create-branch-copy': ({ db, translate }, params) => {
    // Options given with the event win outright and aren't merged with the form. The dialog passes
    // none and so uses the form.
    const options = params.options ?? formState(db, 'branch-copy')
    const { forChosen, leaveMyselfOut, invitees } = options
    // Such a copy would have no one in it. For "everyone" the check doesn't apply, whatever is
    // left in the other fields.
    if (forChosen && leaveMyselfOut && !invitees?.size) {
      const text = translate('copies.nobody', 'You need to add yourself or invitees to draft')
      return { dispatch: [event('add-toast', { kind: 'warn', text, duration: notice })] }
    }
    const send: AppEvent = event('send-branch-copy', { options })
    // What is on its way to the server belongs to the copy, too.
    return { dispatch: [db.topic[0] === 'drafts' ? event('once-sent', { topic: db.topic, next: send }) : send] }
  },
  'send-branch-copy': (context, { options }) => {
    const { db, newId, translate, read } = context
    const { forChosen = false, message = '', snapshotId, permission } = options
    const draftId = options.draftId ?? read('current-draft-id')
    const invitees = forChosen ? [...(options.invitees ?? [])] : []
    const leaveMyselfOut = forChosen && options.leaveMyselfOut === true
    const scope = db.document && scopeOf(db.document, options)
    if (draftId === undefined) return undefined
    // Without a scope the script counts as visible. The text isn't awaited when the maker stays
    // out of the copy or its script is hidden; a failure sets the wait back to "nowhere".
    const opensText = !leaveMyselfOut && scope?.scriptVisible !== false
    // A blank name gets the numbered one, a message is sent only when someone is invited, and
    // "owner" is never passed on as a permission. The dialog reads the loading state under the
    // same `requestKey`.
    return {
      // Whoever makes a copy for themselves writes in it, however long it takes to come.
      ...(opensText && { awaitText: 'elsewhere' }),
      backendRequests: [
        {
          request: [
            'create-branch-copy',
            {
              id: newId(),
              draftId,
              name: options.name?.trim() || usualName(context),
              invitees,
              everyone: !forChosen,
              leaveMyselfOut,
              includeComments: options.includeComments === true,
              markChanges: options.withoutMarks !== true,
              boardView: flagOpen(db, 'board-open'),
              ...(snapshotId !== undefined && { snapshotId }),
              ...(permission && permission !== 'owner' && { permission }),
              ...(message.trim() && invitees.length > 0 && { message }),
              ...(scope && { scope }),
            },
          ],
          requestKey: 'create-branch-copy',
          workingNotice: translate('copies.preparing', 'Preparing copy...'),
          errorNotice: { text: translate('copies.failed', 'The copy could not be made.') },
          onSuccess: event('branch-copy-created', { leaveMyselfOut }),
          onFailure: event('branch-copy-failed'),
        },
      ],
    }
  },
  'branch-copy-failed': () => ({ awaitText: 'nowhere' }),
  'branch-copy-created': ({ db, translate }, { leaveMyselfOut, response }) => {
    if (!response) return undefined
    // Copies can be made without the dialog, and another modal may be open when the answer comes,
    // so only the copy dialog is closed.
    const isAsking = db.ui.modal?.open && db.ui.modal.modalKey === 'branch-copy'
    const text = translate('copies.sent', 'The copy is on its way to your collaborators.')
    return {
      dispatch: [
        ...(isAsking ? ([event('close-modal')] satisfies AppEvent[]) : []),
        leaveMyselfOut
          ? event('add-toast', { kind: 'success', text, duration: notice })
          : event('switch-topic', { topic: ['drafts', response.draftId] }),
      ],
    }
  },
})
