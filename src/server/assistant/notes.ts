import type { Paragraph } from '#domain/document'
import { textToParagraphs } from '#domain/exchange'
import { newNote } from '#domain/notes'
import type { Message } from '../adapters/models'
import { type Ask, OtherAnswer } from './models'
import { prompt, system } from './prompts'
import { isRefusal } from './soundness'
import { titleFor } from './titles'

/** What becomes a note, and the prompt that writes it. */
export const notePrompts = { elicit: 'questionnaire', expert: 'advice', research: 'research' } as const

/** Long texts take their time. */
const patience = 300_000

/** Writes a note. It holds text alone: a picture's address would tell others who opens it. */
export async function writeNote(
  ask: Ask,
  kind: (typeof notePrompts)[keyof typeof notePrompts],
  request: string,
  messages: readonly Message[],
): Promise<{ note: Paragraph; title: string; texts: Paragraph[] }> {
  const title = await titleFor(ask, `title-of-${kind}`, request)
  const text = await ask({ system: system(prompt(kind).system), messages, timeout: patience })
  if (isRefusal(text)) throw new OtherAnswer('The AI model answered something else than a note. Please try again.')
  return {
    title,
    note: newNote({ title: { text: title }, createdAt: Date.now() }),
    texts: textToParagraphs(text, { defaultKind: 'general' }).filter(({ kind }) => kind !== 'image'),
  }
}
