import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { Topic } from '#protocol'
import { writable } from '../access'
import { carryOut } from '../call'
import { Context } from '../context'
import { publishChange } from '../sync/publish'

/** The same asker, some time after the answer to the call that began it: their page hears of it as all others do. */
export function laterOn({ services, visitor, from }: Context): Context {
  const { connection: _answered, ...rest } = from
  return new Context(services, visitor, rest)
}

/**
 * Changes a document some time after somebody asked for it: as it is by then, and only if they may still write there.
 * `by`: whose change it is, where it isn't theirs.
 */
export async function changeLater(
  asked: Context,
  topic: Topic,
  change: (document: Document) => readonly ParagraphOp[],
  by?: string,
): Promise<void> {
  const context = laterOn(asked)
  const { services } = context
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
