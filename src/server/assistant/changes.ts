import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Topic } from '#protocol'
import { carryOut } from '../call'
import { publishChange } from '../calls/sync'
import { Context } from '../context'
import { writable } from '../rights'

/**
 * Changes a document some time after somebody asked for it: as it is by then, and only if they may still write there.
 * `by`: whose change it is, where it isn't theirs.
 */
export async function changeLater(
  { services, visitor, from }: Context,
  topic: Topic,
  change: (document: Document) => readonly ParagraphOp[],
  by?: string,
): Promise<void> {
  const context = new Context(services, visitor, from)
  await services.drafts.wake(topic[1]!)
  await carryOut(context, () => {
    const { draft } = writable()(context, { topic })
    const ops = change(services.drafts.document(draft.id))
    if (ops.length > 0)
      publishChange(context, draft, {
        messageId: newId(),
        accountId: by ?? context.accountId,
        baseId: services.drafts.version(draft.id),
        ops: [ops],
      })
    return {}
  })
}
