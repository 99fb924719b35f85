import { type AiTask, requestText, stepsOf } from '#domain/assistant'
import type { Document, RichText } from '#domain/document'
import type { Id, Topic } from '#protocol'
import type { Message } from '../adapters/models'
import type { Context } from '../context'
import { logger } from '../log'
import { Refusal } from '../refusal'
import { answeredBy, asData, askedBy, prompt, system } from './prompts'
import { readFor } from './reading'
import { TaskLog } from './task-log'

const log = logger('assistant')

/** What was said before, as a model wants to hear it. */
const transcript = (document: Document, task: AiTask | undefined): Message[] =>
  (task ? stepsOf(task) : []).flatMap(([, { kind, content, text, error }]) => {
    if (kind === 'request' && content) return askedBy(requestText(document, content))
    return kind === 'answer' && text && !error ? answeredBy(text) : []
  })

export interface TaskWish {
  topic: Topic
  taskId: Id
  request: RichText
  caretId?: Id | undefined
  /** The task as it was before this request. */
  before?: AiTask | undefined
}

/** Does what was asked, one step after the other, and writes down in the document how it goes. */
export async function runTask(context: Context, { topic, taskId, request, caretId, before }: TaskWish): Promise<void> {
  const { services, accountId } = context
  const steps = new TaskLog(context, topic, taskId)
  const document = services.drafts.document(topic[1]!)
  try {
    await services.models.carryOut(accountId, taskId, async (ask) => {
      let about = ''
      await steps.step('read', async () => {
        const { text, places } = await readFor(ask, document, request, caretId)
        about = text
        return { places }
      })
      await steps.step('answer', async (onText) => {
        const question = askedBy(`${requestText(document, request)}\n\n${asData('document', about)}`)
        const messages = [...transcript(document, before), question]
        return { text: await ask({ system: system(prompt('answer').system), messages, onText }) }
      })
    })
  } catch (error) {
    // The document says what went wrong with the model. Where it can't be written any more, nobody waits.
    if (!(error instanceof Refusal)) log.error('a task came to nothing', error)
  }
}
