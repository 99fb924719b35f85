import type { Id } from '#domain/ids'
import { caretAfter, followSelection, opParagraphIds, type ParagraphOp, type PathOp } from '#domain/operations'
import { type AppDb, defineEvents, dissoc, event, type System, set, type Topic } from '#page/core'
import type { PresencePushes, RemoteOps, RemoteSelection } from '#protocol'
import { sameTopic, syncSettled } from './session'

declare module '#page/core' {
  interface Events {
    participants: PresencePushes['participants']
    'remote-selection-received': PresencePushes['remote-selection-received']
    'send-selection': { topic: Topic; selection: RemoteSelection }
  }
}

const places = ['remoteSelections', 'comingSelections'] as const

/** In a text that has the writer's own unsent work, too; until the server's answer brings the rest of it, it waits. */
function arrived(db: AppDb, accountId: Id, selection: RemoteSelection): PathOp {
  const { inFlight, pending = [] } = db.syncSession ?? {}
  const own = [...(inFlight?.ops ?? []), ...pending].flat()
  const place = syncSettled(db) ? 'remoteSelections' : 'comingSelections'
  return set(['ui', place, accountId], followSelection(own, selection))
}

/** Whoever writes has their caret there. */
export function caretOfWriter(db: AppDb, { sender, ops }: RemoteOps): PathOp[] {
  const { comingSelections, remoteSelections } = db.ui
  const known = sender === undefined ? undefined : (comingSelections?.[sender] ?? remoteSelections?.[sender])
  const caret = known && caretAfter(ops.flat())
  return caret ? [arrived(db, sender!, { ...known, ...caret })] : []
}

/** What others have selected goes along with its text, whoever writes there. */
export function followSelections({ db, store }: System, ops: readonly ParagraphOp[]): void {
  const { ownSelection } = db.ui
  if (!ownSelection && places.every((place) => db.ui[place] === undefined)) return
  const touched = opParagraphIds(ops)
  const isRemote = ops.some(([, { remote }]) => remote)
  const moves = places.flatMap((place) =>
    // What comes with an answer is in the text that the answer leads to.
    isRemote && place === 'comingSelections'
      ? []
      : Object.entries(db.ui[place] ?? {}).flatMap(([accountId, selection]) =>
          touched.has(selection.paragraphId) ? [set(['ui', place, accountId], followSelection(ops, selection))] : [],
        ),
  )
  // Where the writer is after an edit, others see by that.
  if (ownSelection)
    moves.push(
      isRemote
        ? set(['ui', 'ownSelection', 'selection'], followSelection(ops, ownSelection.selection))
        : set(['ui', 'ownSelection'], undefined),
    )
  if (moves.length > 0) store.apply(moves)
}

/** With the server's text come the selections that were made in it. */
export const takeSelections = ({ ui }: AppDb): PathOp[] =>
  ui.comingSelections
    ? [
        ...Object.entries(ui.comingSelections).map(([id, selection]) => set(['ui', 'remoteSelections', id], selection)),
        set(['ui', 'comingSelections'], undefined),
      ]
    : []

/** A selection counts letters: it goes out when the server has them all, and follows its text until then. */
const canSendSelection = (db: AppDb): boolean => db.ui.joined === true && syncSettled(db)

export function sendSelectionAfterEdits(system: System): void {
  const { ownSelection } = system.db.ui
  if (ownSelection && !ownSelection.isTold && canSendSelection(system.db))
    system.process(event('send-selection', ownSelection))
}

/** What was told over a line that had died unnoticed, nobody has heard. */
export const tellSelectionAgain = ({ ui }: AppDb): PathOp[] =>
  ui.ownSelection ? [set(['ui', 'ownSelection', 'isTold'], false)] : []

export const events = defineEvents({
  participants: ({ db }, { topic, participants }) => {
    if (!sameTopic(topic, db.topic)) return undefined
    const isPresent = (id: Id) => participants.some(({ accountId }) => accountId === id)
    const gone = Object.keys(db.ui.remoteSelections ?? {}).filter((id) => !isPresent(id))
    return {
      dbUpdates: [
        set(['ui', 'participants'], participants),
        ...gone.map((accountId) => dissoc(['ui', 'remoteSelections'], accountId)),
      ],
    }
  },
  'remote-selection-received': ({ db }, { topic, accountId, selection }) =>
    sameTopic(topic, db.topic) ? { dbUpdates: [arrived(db, accountId, selection)] } : undefined,
  'send-selection': ({ db }, { topic, selection }) => {
    const isHere = sameTopic(topic, db.topic)
    const isTold = isHere && canSendSelection(db)
    const baseId = db.syncSession?.baseId
    return {
      dbUpdates: [set(['ui', 'ownSelection'], isHere ? { topic, selection, isTold } : undefined)],
      channelMessages: isTold
        ? [{ command: ['selection-broadcast', { topic, selection, ...(baseId !== undefined && { baseId }) }] }]
        : [],
    }
  },
})
