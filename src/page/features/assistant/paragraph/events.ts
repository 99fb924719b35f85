/*
 * Handles AI edits of a single paragraph, from the request over its answer or refusal to a stop,
 * and the ways of choosing checks. `ui.aiEdit` holds the one edit that is under way; its request
 * id tells whether an arriving answer still counts. The choosing events change no state
 * themselves: they open a dialog or a palette, or pass the choice on to the events that start the
 * work.
 */
import { paragraphChecks, styleGuide, styleGuideTitle } from '#domain/assistant'
import { type AppDb, defineEvents, event, set, uiValue } from '#page/core'
import { isSynced } from '#page/sync'
import type { AiEditState } from '../types'

export const instructionId = 'alts-ai-edit-input'

/**
 * An answer may come after its edit was stopped, or after a newer one began. The stored id is then
 * gone or different, and the answer is dropped.
 */
const isCurrent = ({ ui }: AppDb, { requestId }: AiEditState): boolean => ui.aiEdit?.requestId === requestId
const ended = set(['ui', 'aiEdit'], undefined)

/**
 * 'enter-assistant' does nothing on purpose: it is named as the failure event of stop commands, so
 * a stop that fails brings up no message.
 */
export const events = defineEvents({
  'enter-assistant': () => undefined,
  'generate-ai-alternate': (context, wish) => {
    const { db, read } = context
    // One edit at a time, whichever session it belongs to: a second request is ignored, not
    // queued.
    if (db.ui.aiEdit) return undefined
    // Online but with changes not yet synced, the same event is handed back to run once they are.
    // It then starts from the top, so the check for a running edit is made again. Offline there is
    // no such wait.
    if (!isSynced(db) && read('online?')) return { whenSynced: { event: event('generate-ai-alternate', wish) } }
    const { paragraphId, sessionKey, presetId, baseAlternateId, checks } = wish
    // The same object goes into the state and into both reply events, which is what lets
    // `isCurrent` match them.
    const edit = { paragraphId, sessionKey, requestId: context.newId() }
    // Typed words count only when the wish names nothing else. With a preset chosen and "shorter"
    // still in the field, the preset is sent and "shorter" is not.
    const instruction = presetId || baseAlternateId || checks ? undefined : uiValue(db, 'ai-edit-instruction')
    // Selected words belong to the session they were taken for; those of another session are left
    // out, and the command then names no selection.
    const selection = db.ui.aiSelection?.sessionKey === sessionKey ? db.ui.aiSelection.words : undefined
    return {
      dbUpdates: [set(['ui', 'aiEdit'], edit)],
      channelMessages: [
        {
          command: [
            'generate-ai-alternate',
            { ...wish, topic: db.topic, ...(instruction && { instruction }), ...(selection && { selection }) },
          ],
          onSuccess: event('ai-alternate-made', { edit }),
          onFailure: event('ai-alternate-refused', { edit }),
        },
      ],
    }
  },
  'ai-alternate-made': ({ db, translate }, { edit, response }) => {
    // A reply without an alternate is no error: it brings a short note and leaves the instruction
    // in the field. With an alternate, the value is set to nothing, ready for the next
    // instruction.
    if (!isCurrent(db, edit)) return undefined
    const text = translate('assistant.nothing-to-improve', 'Nothing to improve here.')
    return {
      dbUpdates: [ended],
      dispatch: response?.alternateId
        ? [event('set-ui-value', { key: 'ai-edit-instruction' })]
        : [event('add-toast', { text, icon: 'phosphor/check', bubble: true, duration: 3000 })],
    }
  },
  'ai-alternate-refused': ({ db, translate }, { edit, error }) => {
    // Who stopped it knows.
    if (!isCurrent(db, edit)) return undefined
    const text = error?.message ?? translate('assistant.failed', 'The assistant could not be asked. Please try again.')
    return { dbUpdates: [ended], dispatch: [event('add-toast', { kind: 'error', text, duration: 8000 })] }
  },
  'stop-ai-edit': ({ db }) => {
    // The edit is ended here at once, without waiting for the server, so a late answer no longer
    // passes `isCurrent`. With no edit under way the result is undefined and no command goes out.
    const { aiEdit } = db.ui
    return (
      aiEdit && {
        dbUpdates: [ended],
        channelMessages: [
          { command: ['stop-assistant', { key: aiEdit.sessionKey }], onFailure: event('enter-assistant') },
        ],
      }
    )
  },
  'choose-ai-checks': (_context, info) => ({ dispatch: [event('open-modal', { modalKey: 'choose-editor', info })] }),
  'choose-ai-prompt': ({ db: { document }, read, translate }, { mode }) => {
    const beatId = read('focused-beat-id')
    const isLive = mode === 'live'
    // The style guide check is offered only when the document has a guide, since choosing an item
    // here starts the work directly, with no step in between for creating one.
    const offered = paragraphChecks.filter(
      ({ id }) => id !== 'custom-style-guide' || (document && styleGuide(document)),
    )
    return {
      dispatch: [
        event('open-palette', {
          level: {
            title: isLive
              ? translate('assistant.live-edit', 'AI Edit - Live')
              : translate('assistant.ai-edit', 'AI Edit'),
            placeholder: translate('assistant.choose-prompt', 'Select prompt...'),
            items: offered.map(({ id, label, icon }) => ({
              label: translate(`assistant.edit-${id}`, label),
              icon,
              events: [event(isLive ? 'start-ai-edits' : 'start-edits-in-copy', { checks: [id], beatId })],
            })),
          },
        }),
      ],
    }
  },
  'create-style-guide': () => ({
    dispatch: [event('close-modal'), event('add-note', { title: styleGuideTitle })],
  }),
  'run-ai-checks': (_context, wish) => ({
    dispatch: [event('close-modal'), event('generate-ai-alternate', wish)],
  }),
})
