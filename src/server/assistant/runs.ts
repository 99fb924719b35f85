import { type AiRun, type AiRunKind, isUnderWay } from '#domain/assistant'
import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import type { Id, Topic } from '#protocol'
import type { Context } from '../context'
import { logger } from '../log'
import { invalid, Refusal } from '../refusal'
import type { DraftRow } from '../store/rows'
import { publishChange } from '../sync/publish'
import { changeLater } from './changes'
import { type Ask, keyIn } from './models'

const log = logger('assistant')

/** What comes of one piece, for the document as it is by then; nothing when the model answered something else. */
type Result = ((document: Document) => readonly ParagraphOp[]) | undefined

export interface Piece {
  name: string
  /** `document`: as it is when the piece's turn comes. */
  work: (ask: Ask, document: Document, runId: Id) => Promise<Result>
}

const record = (kind: AiRunKind, run: AiRun): ParagraphOp => [
  'set-fields',
  { old: {}, new: { [keyText(['aiRuns', kind])]: run } },
]

/** A model that answers something else once may do better the next time. */
const tries = 2

async function goThrough(context: Context, topic: Topic, kind: AiRunKind, begun: AiRun, pieces: readonly Piece[]) {
  let run = begun
  const { drafts } = context.services
  const went = (change: Partial<AiRun>) => {
    run = { ...run, ...change, latest: Date.now() }
    return record(kind, run)
  }
  let error: string | undefined
  try {
    await context.services.models.carryOut(begun.accountId, keyIn(topic[1]!, begun.id), async (ask) => {
      for (const { name, work } of pieces) {
        await drafts.wake(topic[1]!)
        const document = drafts.document(topic[1]!)
        let result: Result
        for (let count = 0; count < tries && !result; count++) result = await work(ask, document, run.id)
        await changeLater(context, topic, (document) => [
          ...(result?.(document) ?? []),
          went({ done: run.done + 1, ...(!result && { missed: [...(run.missed ?? []), name] }) }),
        ])
      }
    })
  } catch (reason) {
    if (!(reason instanceof Refusal)) log.error('a run came to nothing', reason)
    error = reason instanceof Refusal ? reason.message : 'The assistant could not finish this.'
  }
  try {
    await changeLater(context, topic, () => [went({ until: Date.now(), ...(error && { error }) })])
  } catch (reason) {
    // Who may not write there any more needn't know.
    if (!(reason instanceof Refusal)) log.error('the end of a run could not be told', reason)
  }
}

interface Begun {
  topic: Topic
  draft: DraftRow
  kind: AiRunKind
  pieces: readonly Piece[]
}

/** Has the assistant go through a document, one piece after the other. Two of a kind would do the same work twice. */
export function startRun(context: Context, { topic, draft, kind, pieces }: Begun): { runId: Id } {
  const { services, accountId } = context
  services.models.demand(accountId)
  const now = Date.now()
  const last = services.drafts.document(draft.id).aiRuns?.[kind]
  if (last && isUnderWay(last, now) && services.models.isAt(last.accountId, keyIn(draft.id, last.id)))
    throw invalid('The assistant is still busy with this.')
  const run: AiRun = { id: newId(), accountId, since: now, latest: now, done: 0, total: pieces.length }
  publishChange(context, draft, {
    messageId: newId(),
    accountId,
    baseId: services.drafts.version(draft.id),
    ops: [[record(kind, run)]],
  })
  context.afterwards(() => void goThrough(context, topic, kind, run, pieces))
  return { runId: run.id }
}

/** Whoever writes in a document may end what goes on there, also what a server left behind when it stopped. */
export function stopRun(context: Context, { draft, kind }: Pick<Begun, 'draft' | 'kind'>): void {
  const { services, accountId } = context
  const run = services.drafts.document(draft.id).aiRuns?.[kind]
  if (!run || run.until !== undefined || services.models.stop(run.accountId, keyIn(draft.id, run.id))) return
  publishChange(context, draft, {
    messageId: newId(),
    accountId,
    baseId: services.drafts.version(draft.id),
    ops: [[record(kind, { ...run, until: Date.now(), error: 'This was stopped.' })]],
  })
}
