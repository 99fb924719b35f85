import { formatSceneNumber, orderIds, type Paragraph } from '#domain/document'
import { type AppEvent, type EffectsMap, type EventContext, event } from '#page/core'

/** So many numbers are named; more than these nobody would read. */
const named = 8

/** Where pages are locked, people work by the numbers of scenes: none goes without a word. */
export function askForNumbers(
  { db, translate }: Pick<EventContext, 'db' | 'translate'>,
  removed: readonly Paragraph[],
  { okEvent, cancelEvent }: { okEvent: AppEvent; cancelEvent?: AppEvent },
): EffectsMap | undefined {
  if (!db.document?.pageLock?.lockCount) return undefined
  const numbers = removed.flatMap(({ id, kind, sceneNumber }) =>
    kind === 'scene' && sceneNumber && orderIds(db).includes(id) ? formatSceneNumber(sceneNumber) : [],
  )
  if (numbers.length === 0) return undefined
  const list = [...numbers.slice(0, named), ...(numbers.length > named ? ['…'] : [])].join(', ')
  const message =
    numbers.length === 1
      ? translate('editor.delete-number', 'Remove scene number %1 from the script?', [list])
      : translate('editor.delete-numbers', 'Remove scene numbers %1 from the script?', [list])
  return {
    dispatchAfter: [
      event('open-prompt', {
        message,
        info: translate('editor.omit-instead', '“Omit Scene” keeps the number in its place.'),
        okLabel: translate('editor.remove', 'Remove'),
        okEvent,
        ...(cancelEvent && { cancelEvent }),
      }),
    ],
  }
}
