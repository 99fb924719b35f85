import type { Document, Paragraph } from '#domain/document'
import type { Id, Time } from '#domain/ids'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of another wording that the assistant wrote: it waits with others of one sitting until somebody keeps it. */
    aiSession?: Id
    /** What was asked for: names of edits and checks, or the writer's own words. */
    aiEdits?: readonly string[]
    aiRequest?: string
    /** Of a sitting about a few words. */
    aiSelection?: SelectedWords
  }
}

/** Selected words of one of a paragraph's texts, named by what stands before and behind them. */
export interface SelectedWords {
  field: string
  before: string
  after: string
}

/** Wordings that the assistant wrote in one sitting. */
export interface AiSession {
  key: Id
  since: Time
}

/** As many letters tell where words stood, once something else in their line has changed. */
const near = 12

/** Where selected words stand in a text by now, without the blanks at their ends; nothing where they can't be found any more. */
export function selectedPart(text: string, { before, after }: SelectedWords): [start: number, end: number] | undefined {
  const isAsIt = text.startsWith(before) && text.endsWith(after) && text.length >= before.length + after.length
  const head = isAsIt ? before : before.slice(-near)
  const place = text.indexOf(head)
  const from = place + head.length
  const to = isAsIt ? text.length - after.length : after ? text.indexOf(after.slice(0, near), from) : text.length
  const words = place < 0 ? '' : text.slice(from, Math.max(from, to))
  const start = from + words.length - words.trimStart().length
  return words.trim() ? [start, start + words.trim().length] : undefined
}

const wordings = ({ paragraphs }: Pick<Document, 'paragraphs'>, { alts = [] }: Paragraph): Paragraph[] =>
  alts.flatMap((id) => paragraphs[id] ?? [])

/** The wordings of a paragraph that people keep, or those of a sitting with the assistant. */
export const alternatesIn = (document: Pick<Document, 'paragraphs'>, paragraph: Paragraph, session?: Id): Id[] =>
  wordings(document, paragraph)
    .filter(({ aiSession }) => aiSession === session)
    .map(({ id }) => id)

/** The words that a sitting is about, where it is not all that the paragraph says. */
export const selectionIn = (
  document: Pick<Document, 'paragraphs'>,
  paragraph: Paragraph,
  session: Id,
): SelectedWords | undefined =>
  wordings(document, paragraph).find(({ aiSession }) => aiSession === session)?.aiSelection

/** The sittings that a paragraph has wordings of, the oldest first. */
export function aiSessions(document: Pick<Document, 'paragraphs'>, paragraph: Paragraph): AiSession[] {
  const found = new Map<Id, Time>()
  for (const { aiSession: key, createdAt = 0 } of wordings(document, paragraph))
    if (key) found.set(key, Math.min(createdAt, found.get(key) ?? createdAt))
  return [...found].map(([key, since]) => ({ key, since })).sort((a, b) => a.since - b.since)
}
