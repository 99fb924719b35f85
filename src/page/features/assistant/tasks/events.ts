/*
 * Sends requests to the assistant's tasks and keeps the little state the panel needs: which
 * session is shown and whether a request is on its way. Research, a closer look at a selection and
 * edits in a copy each put together a command and pass it to 'send-task-command', where the checks
 * and the sending are done. The reply then clears `busy` and, on success, selects the session that
 * the server names.
 */
import { paragraphChecks } from '#domain/assistant'
import { emptyRichText, selectedTexts } from '#domain/document'
import { type AppDb, at, defineEvents, defineSubscriptions, event, set, stable, uiValue } from '#page/core'
import { selectedText } from '#page/editor'
import { isSynced } from '#page/sync'
import type { AiTasksState } from '../types'
import { withName } from '../with-name'

/**
 * Merges into the present state, so setting `busy` leaves the session alone. A key given as
 * undefined remains in the object, and the panel relies on that to tell a new task from a state in
 * which nothing was chosen yet.
 */
const change = ({ ui }: AppDb, changes: AiTasksState) => set(['ui', 'aiTasks'], { ...ui.aiTasks, ...changes })

export const tasksSubscriptions = defineSubscriptions({
  'ai-tasks-ui': () => at('ui', 'aiTasks'),
  'ai-tasks': () =>
    stable((subscribe) => Object.entries(subscribe('ai-task-records') ?? {}).sort(([, a], [, b]) => b.since - a.since)),
})

/**
 * Clearing the session is what makes the next request open a new task instead of going on with the
 * one shown.
 */
export const tasksEvents = defineEvents({
  'new-task': ({ db }) => ({
    dbUpdates: [change(db, { sessionId: undefined })],
    dispatch: [event('focus-element', { id: 'task-request' })],
  }),
  'task-session-selected': ({ db }, { sessionId }) => ({ dbUpdates: [change(db, { sessionId })] }),
  'start-ai-research': ({ db, read }, { subject, quote }) =>
    read('ai-available?')
      ? {
          dbUpdates: [change(db, { sessionId: undefined })],
          dispatch: [
            event('show-right-sidebar-tab', { tab: 'tasks' }),
            event('send-task-command', { command: { text: subject }, intent: 'research', ...(quote && { quote }) }),
          ],
        }
      : undefined,
  'delve-deeper': ({ db, translate }) => {
    // Each selected stretch becomes a line of its own. If nothing but white space is left, no
    // request is made.
    const quote = (selectedText(db)?.parts ?? [])
      .flatMap(selectedTexts)
      .map(({ text }) => text)
      .join('\n')
      .trim()
    const subject = translate('assistant.delve-into', 'Delve deeper into this.')
    return quote ? { dispatch: [event('blur-editor'), event('start-ai-research', { subject, quote })] } : undefined
  },
  'send-task-command': ({ db, read }, wish) => {
    const { sessionId, busy } = db.ui.aiTasks ?? {}
    // A command in the wish comes before what was typed. The empty text at the end lets the blank
    // check below work when there is neither.
    const command = wish.command ?? uiValue(db, 'task-request') ?? emptyRichText
    // This comes before the wait for syncing, and is made again when the event returns from it.
    if (busy || !command.text.trim()) return undefined
    if (!isSynced(db) && read('online?')) return { whenSynced: { event: event('send-task-command', wish) } }
    // Tasks are of a document: another one may be open by now.
    const goesOn = sessionId !== undefined && db.document?.aiTasks?.[sessionId] !== undefined
    // Tells the server where the writer is; left out when no paragraph has the focus.
    const caretId = db.ui.focusState?.paragraphId
    return {
      dbUpdates: [change(db, { busy: true })],
      channelMessages: [
        {
          command: [
            'ai-task-command',
            { ...wish, topic: db.topic, command, ...(goesOn && { sessionId }), ...(caretId && { caretId }) },
          ],
          onSuccess: event('task-command-taken', { keepsRequest: wish.command !== undefined }),
          onFailure: event('task-command-refused', {}),
        },
      ],
    }
  },
  'start-edits-in-copy': ({ db, translate }, { checks, beatId }) => {
    // The request is made of the translated names, as the writer knows them from the dialog: two
    // checks give "first, second".
    const labels = new Map(paragraphChecks.map(({ id, label }) => [id, translate(`assistant.edit-${id}`, label)]))
    const wanted = checks.map((id) => labels.get(id)).join(', ')
    const command = beatId ? withName(`${wanted}: `, beatId) : { text: wanted }
    // The session is cleared so that the edits become a task of their own. As the command is
    // passed along, the reply keeps whatever the writer had typed in the request field.
    return {
      dbUpdates: [change(db, { sessionId: undefined })],
      dispatch: [
        event('close-modal'),
        event('show-right-sidebar-tab', { tab: 'tasks' }),
        event('send-task-command', { command, checks: [...checks] }),
      ],
    }
  },
  'task-command-taken': ({ db }, { response, keepsRequest }) => ({
    dbUpdates: [change(db, { busy: false, sessionId: response?.sessionId })],
    dispatch: keepsRequest ? [] : [event('set-ui-value', { key: 'task-request' })],
  }),
  'task-command-refused': ({ db, translate }, { error }) => ({
    dbUpdates: [change(db, { busy: false })],
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: error?.message ?? translate('assistant.failed', 'The assistant could not be asked. Please try again.'),
        duration: 8000,
      }),
    ],
  }),
  'stop-ai-task': ({ db }, { taskId }) => ({
    channelMessages: [
      { command: ['stop-ai-task', { topic: db.topic, taskId }], onFailure: event('task-command-refused', {}) },
    ],
  }),
  'stop-assistant': (_context, { key }) => ({
    channelMessages: [{ command: ['stop-assistant', { key }], onFailure: event('enter-assistant') }],
  }),
})
