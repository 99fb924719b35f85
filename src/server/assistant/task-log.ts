import { type AiStep, signOfLife, stepsOf } from '#domain/assistant'
import { type Id, newId } from '#domain/ids'
import { keyText } from '#domain/paths'
import type { Topic } from '#protocol'
import type { Context } from '../context'
import { Refusal } from '../refusal'
import type { DraftRow } from '../store/rows'
import { publishChange } from '../sync/publish'
import { changeLater } from './changes'
import { Growing } from './growing'
import { keyIn } from './models'

type Known = Partial<AiStep>

/** Writes into a document what becomes of a task, so that everybody who has it open sees it happen. */
export class TaskLog {
  constructor(
    private readonly context: Context,
    private readonly topic: Topic,
    private readonly taskId: Id,
  ) {}

  private write(path: readonly string[], value: unknown): Promise<void> {
    const key = keyText(['aiTasks', this.taskId, ...path])
    return changeLater(this.context, this.topic, () => [['set-fields', { old: {}, new: { [key]: value } }]])
  }

  /** What the task is called from now on. */
  name(label: string): Promise<void> {
    return this.write(['label'], label)
  }

  /** One step, from its beginning to its end. What `work` shows of it stands in the document. */
  async step<T>(kind: AiStep['kind'], work: (show: (known: Known) => void) => Promise<T>): Promise<T> {
    const stepId = newId()
    const step: AiStep = { kind, since: Date.now() }
    await this.write(['steps', stepId], step)
    let known: Known = {}
    let isOver = false
    const growing = new Growing((told: Known) => this.write(['steps', stepId], { ...step, ...told }))
    const show = (more: Known) => {
      // What was begun beside the rest may still be under way when that comes to nothing.
      if (isOver) return
      known = { ...known, ...more }
      growing.show(known)
    }
    const pulse = setInterval(() => show({ heardAt: Date.now() }), signOfLife)
    const end = async (how: Known) => {
      isOver = true
      clearInterval(pulse)
      await growing.settled()
      await this.write(['steps', stepId], { ...step, ...known, ...how, until: Date.now() })
    }
    try {
      const result = await work(show)
      await end({})
      return result
    } catch (error) {
      await end({ error: error instanceof Refusal ? error.message : 'The assistant could not finish this.' })
      throw error
    }
  }
}

/** Whoever writes in a document may end a task there, also one that a server left behind when it stopped. */
export function stopTask(context: Context, draft: DraftRow, taskId: Id): void {
  const { services, accountId } = context
  const task = services.drafts.document(draft.id).aiTasks?.[taskId]
  if (!task || services.models.stopAnybodys(keyIn(draft.id, taskId))) return
  const left = stepsOf(task).filter(([, { until }]) => until === undefined)
  if (left.length === 0) return
  const ended = { until: Date.now(), error: 'This was stopped.' }
  const steps = left.map(([id, step]) => [keyText(['aiTasks', taskId, 'steps', id]), { ...step, ...ended }])
  publishChange(context, draft, {
    messageId: newId(),
    accountId,
    baseId: services.drafts.version(draft.id),
    ops: [[['set-fields', { old: {}, new: Object.fromEntries(steps) }]]],
  })
}
