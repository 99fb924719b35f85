import type { Id } from '#domain/ids'
import { dissoc, type ParagraphOp, set } from '#domain/operations'
import { defineEvents, type Topic } from '#page/core'
import type { PresencePushes, RemoteSelection } from '#protocol'
import { sameTopic } from './session'

declare module '#page/core' {
  interface Events {
    participants: PresencePushes['participants']
    'remote-selection-received': PresencePushes['remote-selection-received']
    /** A collaborator's caret goes along with what they type. */
    'follow-remote-edit': { sender: Id; ops: readonly ParagraphOp[] }
    'send-selection': { topic: Topic; selection: RemoteSelection }
  }
}

/** Where the last change of a text ends. */
function caretAfter(ops: readonly ParagraphOp[]): Pick<RemoteSelection, 'paragraphId' | 'offset'> | undefined {
  for (const [kind, params] of ops.toReversed()) {
    if (kind === 'split') return { paragraphId: params.secondParagraph.id, offset: 0 }
    const last = kind === 'change-content' ? params.textOps.at(-1) : undefined
    if (kind === 'change-content' && last)
      return { paragraphId: params.id, offset: last.pos + ('insert' in last ? last.insert.length : 0) }
  }
  return undefined
}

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
    sameTopic(topic, db.topic) ? { dbUpdates: [set(['ui', 'remoteSelections', accountId], selection)] } : undefined,
  'follow-remote-edit': ({ db }, { sender, ops }) => {
    const caret = caretAfter(ops)
    const selection = db.ui.remoteSelections?.[sender]
    return caret && selection
      ? { dbUpdates: [set(['ui', 'remoteSelections', sender], { ...selection, ...caret, length: 0 })] }
      : undefined
  },
  'send-selection': ({ db }, { topic, selection }) =>
    db.ui.joined && sameTopic(topic, db.topic)
      ? { channelMessages: [{ command: ['selection-broadcast', { topic, selection }] }] }
      : undefined,
})
