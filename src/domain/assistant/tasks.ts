import { type Document, type RichText, richTextRuns } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { CheckId } from './paragraph-checks'

/** What was changed in a copy of the document, which waits until somebody has looked at it. */
export interface CopyEdits {
  draftId: Id
  name: string
  edited: number
  /** The paragraphs that were looked at. */
  of: number
  /** One of the changed paragraphs. */
  example: { before: string; after: string }
}

/**
 * One thing that was asked or done. `request`: what somebody wants. `read`: which part of the document that is about.
 * `answer`: what the assistant says. `note`: what it wrote down. `comments`: what it said beside the text. `edits`: what it
 * changed in a copy.
 */
export interface AiStep {
  kind: 'request' | 'read' | 'answer' | 'note' | 'comments' | 'edits'
  since: Time
  /** Absent while it is under way. */
  until?: Time
  /** When its server was last at work on it. */
  heardAt?: Time
  content?: RichText
  /** The words that a request is about, where somebody had selected some. */
  quote?: string
  /** Editors that are to go through the whole text. */
  checks?: readonly CheckId[]
  text?: string
  /** Names of scenes and notes that were read; none of them: all of it. */
  places?: readonly string[]
  /** What the copy is called that it works on. */
  copyName?: string
  /** How far it has come. */
  progress?: { done: number; of: number }
  noteId?: Id
  commentIds?: readonly Id[]
  edits?: CopyEdits
  /** Why it came to nothing. */
  error?: string
}

/** A conversation with the assistant. Everybody who writes in the document can read it. */
export interface AiTask {
  label: string
  since: Time
  steps: Readonly<Record<Id, AiStep>>
}

declare module '#domain/document/types' {
  interface Document {
    aiTasks?: Readonly<Record<Id, AiTask>>
  }
}

export const stepsOf = ({ steps }: AiTask): [Id, AiStep][] =>
  Object.entries(steps).sort(([, a], [, b]) => a.since - b.since)

/** A server says this often that it is still at work. */
export const signOfLife = 30_000

/** Where nothing was heard for a while, its server has stopped in the middle. */
export const isRunning = ({ since, until, heardAt = since }: AiStep, now: Time): boolean =>
  until === undefined && now - heardAt < 4 * signOfLife

/**
 * What was asked, with the names of what it refers to; in the text itself a single sign stands for each. A name is short:
 * whole paragraphs of the text have no place among the words of who asks.
 */
export const requestText = (
  { paragraphs }: Document,
  request: RichText,
  named = (name: string): string => `“${name}”`,
): string =>
  richTextRuns(request)
    .map(({ text, attrs }) => {
      const target = paragraphs[String(attrs['container-ref'])]
      return target ? named(taskLabel((target.title ?? target.content)?.text ?? '')) : text
    })
    .join('')

const longestLabel = 40

/** The first words of what was asked. */
export function taskLabel(request: string): string {
  const words = request.replace(/\s+/g, ' ').trim()
  return words.length <= longestLabel ? words : `${words.slice(0, longestLabel).replace(/\s\S*$/, '')} …`
}
