import { setTimeout as after } from 'node:timers/promises'
import type { AiStep } from '#domain/assistant'
import { type Id, newId } from '#domain/ids'
import { keyText } from '#domain/paths'
import type { Topic } from '#protocol'
import type { Context } from '../context'
import { Refusal } from '../refusal'
import { changeLater } from './changes'

/** Milliseconds between two pieces of an answer. */
const oftenEnough = 250

/** Writes into a document what becomes of a task, so that everybody who has it open sees it happen. */
export class TaskLog {
  private text = ''
  private following?: Promise<void> | undefined

  constructor(
    private readonly context: Context,
    private readonly topic: Topic,
    private readonly taskId: Id,
  ) {}

  private write(path: readonly string[], value: unknown): Promise<void> {
    const key = keyText(['aiTasks', this.taskId, ...path])
    return changeLater(this.context, this.topic, () => [['set-fields', { old: {}, new: { [key]: value } }]])
  }

  /** One step, from its beginning to its end; what `work` answers is what is known of it then. */
  async step<T extends Partial<AiStep>>(
    kind: AiStep['kind'],
    work: (say: (text: string) => void) => Promise<T>,
  ): Promise<T> {
    const stepId = newId()
    const step: AiStep = { kind, since: Date.now() }
    await this.write(['steps', stepId], step)
    this.text = ''
    try {
      const result = await work((text) => {
        this.text += text
        this.following ??= this.follow(stepId)
      })
      await this.following
      await this.write(['steps', stepId], { ...step, ...result, until: Date.now() })
      return result
    } catch (error) {
      await this.following
      const message = error instanceof Refusal ? error.message : 'The assistant could not finish this.'
      const text = this.text && { text: this.text }
      await this.write(['steps', stepId], { ...step, ...text, error: message, until: Date.now() })
      throw error
    }
  }

  /** However fast a text grows, only a few times a second somebody hears of it. */
  private async follow(stepId: Id): Promise<void> {
    let told = ''
    try {
      while (told !== this.text) {
        told = this.text
        await this.write(['steps', stepId, 'text'], told)
        await after(oftenEnough)
      }
    } finally {
      this.following = undefined
    }
  }
}
