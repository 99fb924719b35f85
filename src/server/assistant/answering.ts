import { taskLabel } from '#domain/assistant'
import { type Document, joinRichTexts, type RichText, richTextRuns } from '#domain/document'
import { markdownInlineToRichText } from '#domain/exchange'
import { assistantAccountId, newId } from '#domain/ids'
import type { Id, Topic } from '#protocol'
import { draftFor } from '../access'
import type { Message } from '../adapters/models'
import { carryOut } from '../call'
import { commentChanged, tellTyping } from '../comments/comments'
import { writeComment } from '../comments/new-comment'
import type { Context } from '../context'
import { logger } from '../log'
import { notFound, Refusal } from '../refusal'
import type { CommentRow } from '../store/rows'
import type { Store } from '../store/store'
import { TurnsByKey } from '../turns'
import { publicAccount, threadOf } from '../views'
import { laterOn } from './changes'
import { Growing } from './growing'
import { answeredBy, asData, askedBy, asTitle, prompt, system } from './prompts'
import { readFor } from './reading'

const log = logger('assistant')

/** A conversation may be long; what was said last counts. */
const mostMessages = 30
/** Pages forget after a while that somebody is typing. */
const typingAgain = 2500

const calls = ({ ranges = [] }: RichText): boolean => ranges.some(({ attrs }) => attrs.mention === assistantAccountId)

/** What a reviewer hasn't told anybody yet is nothing that a machine repeats. */
const saidIn = (store: Store, { id }: CommentRow): CommentRow[] =>
  store.list('comments', 'parentId = ? AND deletedAt IS NULL AND heldBack = 0 ORDER BY createdAt', id)

/**
 * Whether somebody speaks to the assistant: calls it by its name, answers it, or has a chat with it alone. Where people talk
 * to each other, it hears nothing unless they want it to.
 */
function isForAssistant(store: Store, comment: CommentRow, thread: CommentRow): boolean {
  const { content, info } = comment.data
  if (calls(content)) return true
  if (!thread.data.info.chat || thread === comment) return false
  if (info.replyTo) return store.find('comments', info.replyTo)?.author === assistantAccountId
  const speakers = new Set(saidIn(store, thread).map(({ author }) => author))
  return speakers.size === 2 && speakers.has(assistantAccountId)
}

/** What people wrote, with the names of whom and what they mean. */
const spoken = ({ viewer }: Context, { paragraphs }: Document, content: RichText): string =>
  richTextRuns(content)
    .map(({ text, attrs }) => {
      if (attrs.mention) return `@${publicAccount(viewer, attrs.mention)?.name ?? '?'}`
      const target = paragraphs[String(attrs['container-ref'])]
      return target ? asTitle(taskLabel((target.title ?? target.content)?.text ?? '')) : text
    })
    .join('')

/** What was said until now, as a model wants to hear it: its own words, and those of people with their names. */
function conversation(context: Context, document: Document, thread: CommentRow, last: CommentRow): Message[] {
  const before = [...(thread.data.info.chat ? [] : [thread]), ...saidIn(context.store, thread)]
  return before
    .filter(({ id }) => id !== last.id)
    .slice(-mostMessages)
    .map(({ author, data }) => {
      const words = spoken(context, document, data.content)
      return author === assistantAccountId
        ? answeredBy(words)
        : askedBy(`${publicAccount(context.viewer, author)?.name ?? '?'}: ${words}`)
    })
}

/** Models write with the signs of Markdown; a comment has marks of its own. */
export const withMarks = (text: string): RichText =>
  joinRichTexts(
    '\n',
    text.split('\n').map((line) => markdownInlineToRichText(line.replace(/^#+ +(.+)$/, '**$1**'))),
  )

/** Answers in a thread, word by word. Everybody who reads it sees that somebody is at work. */
async function answer(asked: Context, draftId: Id, thread: CommentRow, comment: CommentRow): Promise<void> {
  const { services, accountId } = asked
  const topic: Topic = ['drafts', draftId]
  const replyId = newId()
  const say = async (text: string) => {
    const context = laterOn(asked)
    const { store } = context
    await carryOut(context, () => {
      const commented = draftFor(store, accountId, draftId, 'author')
      const known = store.find('comments', replyId)
      if (known?.deletedAt) throw notFound()
      const content = withMarks(text)
      if (known) {
        const row = { ...known, data: { ...known.data, content } }
        store.update('comments', replyId, { data: row.data })
        commentChanged(context, row)
        return {}
      }
      const chat = thread.data.info.chat && { chat: true as const }
      const reply = { id: replyId, topic, content, parentId: thread.id, visibility: 'public', ...chat } as const
      // A private thread hides it anyway; by itself it would be the assistant's alone.
      writeComment(context, reply, commented, { author: assistantAccountId, private: 0 })
      return {}
    })
  }
  const type = () => tellTyping(laterOn(asked), thread, assistantAccountId)
  type()
  const typing = setInterval(type, typingAgain)
  const growing = new Growing(say)
  let text = ''
  try {
    await services.drafts.wake(draftId)
    const document = services.drafts.document(draftId)
    await services.models.carryOut(accountId, thread.id, async (ask) => {
      const request = comment.data.content
      const caretId = thread.data.info.paragraphs[0]?.id
      const read = await readFor(ask, { document, request, caretId }, { wholeIfShort: true })
      const question = `${spoken(asked, document, request)}\n\n${asData('document', read.text)}`
      const messages = [...conversation(asked, document, thread, comment), askedBy(question)]
      const onText = (said: string) => {
        text = said
        growing.show(text)
      }
      onText(await ask({ system: system(prompt('conversation').system), messages, onText }))
    })
    await growing.settled()
    await say(text)
  } catch (error) {
    await growing.settled()
    if (!(error instanceof Refusal)) log.error('an answer came to nothing', error)
    const reason = error instanceof Refusal ? error.message : 'The assistant could not finish this.'
    // Where nothing can be said any more, nobody waits.
    await say([text, reason].filter(Boolean).join('\n\n')).catch(() => undefined)
  } finally {
    clearInterval(typing)
    tellTyping(laterOn(asked), thread, assistantAccountId, true)
  }
}

/** The next answer in a thread knows what the one before it said. */
const turns = new TurnsByKey()

/** Has the assistant answer a comment that is meant for it, if whoever wrote it wants an assistant and writes in the draft. */
export function answerIfAsked(context: Context, commentId: string): void {
  const { store, account, accountId } = context
  const comment = store.find('comments', commentId)
  if (!comment || comment.author !== accountId || account.settings.aiTools === false) return
  const thread = threadOf(store, comment)
  if (!isForAssistant(store, comment, thread)) return
  try {
    draftFor(store, accountId, comment.draftId, 'author')
  } catch {
    return
  }
  context.afterwards(() => void turns.take(thread.id, () => answer(context, comment.draftId, thread, comment)))
}
