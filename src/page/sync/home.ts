import type { ParagraphOp } from '#domain/operations'
import { type AppDb, type EffectsMap, type EventContext, event, type Topic } from '#page/core'
import type { Version } from '#protocol'
import { sameTopic, wireOps } from './session'

/** The document in which something was begun that takes its time, such as an upload, as it was then. */
export interface DocumentHome {
  topic: Topic
  baseId: Version
}

export const homeOf = ({ topic, syncSession }: AppDb): DocumentHome | undefined =>
  syncSession?.baseId === undefined ? undefined : { topic, baseId: syncSession.baseId }

export const isHome = ({ db }: Pick<EventContext, 'db'>, { topic }: DocumentHome): boolean =>
  sameTopic(db.topic, topic) && db.document !== undefined

/** Edits that document, also when the window shows another one by now. */
export function editAtHome(context: EventContext, home: DocumentHome, ops: readonly ParagraphOp[]): EffectsMap {
  if (isHome(context, home)) return { docOps: ops }
  const { topic, baseId } = home
  const message = { id: context.newId(), topic, baseId, ops: [wireOps(ops)] }
  return { channelMessages: [{ command: ['ops-message', message], onFailure: event('noop') }] }
}
