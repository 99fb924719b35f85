import type { Id, Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'

/** One change, as the server took it: often a single letter. */
interface Change {
  accountId: Id
  time: Time
  ops: readonly ParagraphOp[]
}

/** Whoever thinks for longer begins anew. */
const longestPause = 60_000
/** Two whose changes follow each other so fast write at the same time. */
const together = 2_000

/** The paragraph in which somebody writes on with this; a new paragraph is a step of its own. */
function writtenIn([kind, params]: ParagraphOp): { id?: Id; isNew?: boolean } {
  if (kind === 'change-content' || kind === 'set-fields') return { id: params.id }
  if (kind === 'split') return { id: params.secondParagraph.id, isNew: true }
  const [only, ...others] = kind === 'insert-paragraphs-after' ? params.paragraphs : []
  return others.length === 0 && only ? { id: only.id, isNew: true } : { isNew: true }
}

/** The changes with what somebody wrote in one go, in one paragraph, as one. Each is called as the last of its changes. */
export function writingSteps<C extends Change>(changes: readonly C[]): C[] {
  const steps: { change: C; ops: ParagraphOp[] }[] = []
  let places = new Map<Id, Id | undefined>()
  for (const change of changes) {
    const { accountId, time, ops } = change
    const last = steps.at(-1)
    const pause = last ? time - last.change.time : 0
    const written = ops.map(writtenIn)
    const place = written.at(-1)?.id
    const goesOn = places.has(accountId)
      ? places.get(accountId) === place && pause < longestPause
      : pause < together && place !== undefined
    if (last && goesOn && written.every(({ id, isNew }) => id === place && !isNew)) {
      last.change = change
      last.ops.push(...ops)
    } else {
      steps.push({ change, ops: [...ops] })
      places = new Map()
    }
    places.set(accountId, place)
  }
  return steps.map(({ change, ops }) => ({ ...change, ops }))
}
