import { cueParts, type Document, mainOrder, paragraphPlainText, previousId } from '#domain/document'
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { type AppDb, type AppEvent, defineEvents, event } from '#page/core'

declare module '#page/core' {
  interface Events {
    /** Shall the script say by itself that a character goes on speaking? Asked once the writer rests. */
    'ask-contd': { cueId: Id; seen?: Document }
  }
}

const rest = 1200

const settingKey = keyText(['format', 'elements', 'character', 'autoContd'])

const choose = (automatic: boolean): AppEvent =>
  event('set-fields', { old: { [settingKey]: undefined }, new: { [settingKey]: automatic } })

const speakerAt = (db: AppDb, id: Id): string | undefined => {
  const paragraph = db.document?.paragraphs[id]
  return paragraph?.kind === 'character' ? cueParts(paragraphPlainText(paragraph)).name : undefined
}

/** Whether a cue takes up again what its character was saying in the scene. */
function goesOnSpeaking(db: AppDb, cueId: Id): boolean {
  const speaker = speakerAt(db, cueId)
  if (!speaker) return false
  let id = previousId(db, mainOrder, cueId)
  while (id && !['character', 'scene', 'dual'].includes(db.document!.paragraphs[id]!.kind))
    id = previousId(db, mainOrder, id)
  return id !== undefined && speakerAt(db, id) === speaker
}

export const events = defineEvents({
  'ask-contd': ({ db, translate }, { cueId, seen }) => {
    const { document, ui } = db
    const isAnswered = document?.format?.elements?.['character']?.autoContd !== undefined
    // A name that was just picked from the suggestions may not be in the document yet, so the first look is a later one.
    if (!document || isAnswered || (seen && !goesOnSpeaking(db, cueId))) return undefined
    if (document !== seen || ui.modal?.open)
      return { dispatch: [{ event: event('ask-contd', { cueId, seen: document }), delayMs: rest }] }
    return {
      dispatch: [
        event('add-toast', {
          heading: translate('editor.ask-contd', "Do you want to add CONT'D automatically in this script?"),
          text: translate(
            'editor.ask-contd-info',
            'We can add this indicator when a character speaks in subsequent dialogue. You can change this anytime in document settings. When in doubt, choose No.',
          ),
          otherAnswer: { label: translate('ui.no', 'No'), event: choose(false) },
          action: { label: translate('ui.yes', 'Yes'), event: choose(true) },
        }),
      ],
    }
  },
})
