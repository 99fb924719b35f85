/*
 * Carries out one request to the assistant and writes its steps into the document through a
 * TaskLog. Requests of one task take turns, and each reads the document only when its turn has
 * come, so that the steps before it can be told to the model. A request with checks goes straight
 * to the editors. Otherwise a first step finds out the intent and the part of the text that is
 * meant, and the intent decides whether an answer, a note, comments or an edited copy comes of it.
 */
import { type AiStep, type CheckId, requestText, stepsOf } from '#domain/assistant'
import {
  type Document,
  type Paragraph,
  paragraphPlainText,
  type RichText,
  textsOf,
  wholePlainText,
} from '#domain/document'
import { documentToMarkdown } from '#domain/exchange'
import { assistantAccountId, newId } from '#domain/ids'
import { addNoteOps } from '#domain/notes'
import type { Id, Topic } from '#protocol'
import { writable } from '../access'
import type { Message } from '../adapters/models'
import { carryOut } from '../call'
import { writeComment } from '../comments/new-comment'
import type { Context } from '../context'
import { logger } from '../log'
import { invalid, Refusal } from '../refusal'
import { TurnsByKey } from '../turns'
import { withMarks } from './answering'
import { changeLater, laterOn } from './changes'
import { copyWith, editLines, mustTakeCopy } from './edits'
import { anchorOf, remarksIn } from './feedback'
import { type Intent, intentOf } from './intents'
import { type Ask, keyIn } from './models'
import { notePrompts, writeNote } from './notes'
import { answeredBy, asData, askedBy, asTitle, prompt, system } from './prompts'
import { linesNamedIn, type Read, readFor, textOf } from './reading'
import { isRefusal } from './soundness'
import { TaskLog } from './task-log'
import { titleFor } from './titles'

const log = logger('assistant')

function writtenNote(document: Document, note: Paragraph): string {
  const paragraphs = (note.order ?? []).flatMap((id) => document.paragraphs[id] ?? [])
  const text = documentToMarkdown(document, { paragraphs })
  return `I created a research document labeled ${asTitle(paragraphPlainText(note, 'title'))}: ${asData('note', text)}`
}

const withQuote = (request: string, quote: string | undefined): string =>
  quote ? `${request}\n\n${asData('selection', quote)}` : request

/** What was said and done before, as a model wants to hear it. */
function saidIn(document: Document, step: AiStep): Message[] {
  const { kind, content, text, error, noteId, commentIds, edits } = step
  if (kind === 'request' && content) return [askedBy(withQuote(requestText(document, content, asTitle), step.quote))]
  // An answer that broke off keeps the text shown so far beside its error, so the error is looked
  // at before the text. Otherwise the model would hear half an answer as its own.
  if (error) return []
  if (text) return [answeredBy(text)]
  const note = noteId && document.paragraphs[noteId]
  if (note) return [answeredBy(writtenNote(document, note))]
  if (edits) return [answeredBy(`I edited ${edits.edited} paragraphs in a copy labeled ${asTitle(edits.name)}.`)]
  return commentIds ? [answeredBy(`I wrote ${commentIds.length} comments beside the text.`)] : []
}

export interface TaskWish {
  topic: Topic
  taskId: Id
  /** The step that stands for it. */
  stepId: Id
  request: RichText
  /** The words that it is about. */
  quote?: string
  /** Where that is known; else the model tells. */
  intent?: Intent
  caretId?: Id
  /** These go through the text; the request only names them. */
  checks?: readonly CheckId[]
}

/** One request, and all that is known when its work begins. */
interface Work {
  context: Context
  topic: Topic
  document: Document
  steps: TaskLog
  ask: Ask
  intent: Intent
  question: string
  /** What it is about. */
  read: Read
  /** What was said before, with the request and the text that it is about at the end. */
  messages: readonly Message[]
  isFirst: boolean
}

type CheckWork = Pick<Work, 'context' | 'topic' | 'document' | 'steps' | 'ask'> & { request: RichText }

const answer = ({ steps, ask, messages }: Work) =>
  steps.step('answer', async (show) => {
    const onText = (text: string) => show({ text })
    // The text is shown as it grows and once more when it is complete, since the returned text is
    // the one that has to stay in the step.
    onText(await ask({ system: system(prompt('answer').system), messages, onText }))
  })

const takeDown = ({ context, topic, steps, ask, question, messages, isFirst }: Work, kind: keyof typeof notePrompts) =>
  steps.step('note', async (show) => {
    const { note, title, texts } = await writeNote(ask, notePrompts[kind], question, messages)
    // The note is made for the document as it is by now, not as it was when the work began, and it
    // is written before the step names its id.
    await changeLater(context, topic, (document) => addNoteOps({ document }, note, { texts }))
    if (isFirst) await steps.name(title)
    show({ noteId: note.id })
  })

const comment = ({ context, topic, document, steps, ask, question, read }: Work) =>
  steps.step('comments', async (show) => {
    // The passages have to be found again in these lines, so the model gets their bare words and
    // not the Markdown of `read.text`, which is also cut to a length. What was said before is left
    // out.
    const messages = [askedBy(`${question}\n\n${asData('document', textOf(document, read.ids))}`)]
    const remarks = remarksIn(await ask({ system: system(prompt('feedback').system), messages }))
    const first = read.ids.map((id) => document.paragraphs[id]).find((line) => line && wholePlainText(line).trim())
    if (!first) throw invalid('There is no text here yet.')
    const later = laterOn(context)
    const commentIds = remarks.map(() => newId())
    await carryOut(later, () => {
      const commented = writable('comment')(later, { topic })
      for (const [index, { passage, text }] of remarks.entries()) {
        // Where the passage isn't found, the comment goes to the first line that has words and
        // quotes the passage, as in “Good evening”: too stiff.
        const anchor = anchorOf(document, read.ids, passage)
        // Words that stand nowhere are named in the comment.
        const content = withMarks(anchor ? text : `“${passage}”: ${text}`)
        const paragraphs = [anchor ?? { id: first.id, content: textsOf(first).find(({ text }) => text.trim())! }]
        const said = { id: commentIds[index]!, topic, content, visibility: 'public', info: { paragraphs } } as const
        writeComment(later, said, commented, { author: assistantAccountId })
      }
      return {}
    })
    show({ commentIds })
  })

const edit = ({ context, topic, document, steps, ask, question, read, messages, isFirst }: Work) =>
  steps.step('edits', async (show) => {
    const said = await ask({ system: system(prompt('edit-instructions').system), messages })
    // Where the model declines to phrase an instruction, the words of the request serve as one.
    const instruction = isRefusal(said, question) ? question : said
    const name = await titleFor(ask, 'title-of-edits', question)
    show({ copyName: name })
    const lines = await editLines(ask, document, read.ids, { instruction }, (progress) => show({ progress }))
    // Without an edited line there is no copy: the step ends without `edits`, the task keeps its
    // name, and a later request hears nothing of an outcome.
    if (lines.edited.length === 0) return
    show({ edits: await copyWith(context, topic, name, lines) })
    if (isFirst) await steps.name(name)
  })

/** Has editors go through the whole text, or what the request names of it; they need nobody to tell them what is meant. */
const check = ({ context, topic, document, steps, ask, request }: CheckWork, checks: readonly CheckId[]) =>
  steps.step('edits', async (show) => {
    // This comes before the editors begin, so that a refusal here costs no work of a model.
    mustTakeCopy(context, topic[1]!)
    // Undefined means that the request names no place, and then the whole text is taken. A named
    // place without lines gives an empty list, which stays empty and does not widen to the whole.
    const ids = linesNamedIn(document, request) ?? document.order
    const lines = await editLines(ask, document, ids, { checks }, (progress) => show({ progress }))
    const name = requestText(document, request)
    if (lines.edited.length > 0) show({ edits: await copyWith(context, topic, name, lines) })
  })

function carryOutIntent(work: Work): Promise<unknown> {
  const { intent } = work
  if (intent === 'edits') return edit(work)
  if (intent === 'comments') return comment(work)
  return intent === 'question' ? answer(work) : takeDown(work, intent)
}

/** Does what was asked, one step after the other, and writes down in the document how it goes. */
async function work(context: Context, wish: TaskWish): Promise<void> {
  const { topic, taskId, stepId, request, quote, caretId, checks } = wish
  const { services, accountId } = context
  const steps = new TaskLog(context, topic, taskId)
  await services.drafts.wake(topic[1]!)
  const document = services.drafts.document(topic[1]!)
  const task = document.aiTasks?.[taskId]
  // The request's own step is left out because its words come at the end of the messages as the
  // question, and would be said twice.
  const before = (task ? stepsOf(task) : []).filter(([id]) => id !== stepId)
  const history = before.flatMap(([, step]) => saidIn(document, step))
  const question = withQuote(requestText(document, request, asTitle), quote)
  // `stopTask` builds the same key from the draft and the task, which is how it reaches this work.
  await services.models.carryOut(accountId, keyIn(topic[1]!, taskId), async (ask) => {
    if (checks) return check({ context, topic, document, steps, ask, request }, checks)
    const { intent, read } = await steps.step('read', async (show) => {
      const intent = wish.intent ?? (await intentOf(ask, history, question))
      if (intent === 'edits') mustTakeCopy(context, topic[1]!)
      // For a question or a note a text of 30,000 letters is read whole, as long as the request
      // names no part of it. For edits and comments the scenes that are meant are looked for
      // first.
      const wholeIfShort = intent !== 'edits' && intent !== 'comments'
      const read = await readFor(ask, { document, request, caretId }, { wholeIfShort })
      show({ places: read.places })
      return { intent, read }
    })
    const messages = [...history, askedBy(`${question}\n\n${asData('document', read.text)}`)]
    const isFirst = before.length === 0
    await carryOutIntent({ context, topic, document, steps, ask, intent, question, read, messages, isFirst })
  })
}

/** The next request of a task knows what became of the one before it. */
const turns = new TurnsByKey()

/**
 * Resolves also when the work has failed, so a caller learns the outcome from the document and not
 * from an error.
 */
export async function runTask(context: Context, wish: TaskWish): Promise<void> {
  try {
    await turns.take(wish.taskId, () => work(context, wish))
  } catch (error) {
    // The document says what went wrong with the model. Where it can't be written any more, nobody waits.
    if (!(error instanceof Refusal)) log.error('a task came to nothing', error)
  }
}
