import type { Document } from '#domain/document'
import { type SpokenLine, spokenLines } from '#domain/table-read'
import { type EventContext, scriptSetting } from '#page/core'

/** Milliseconds between two paragraphs, unless somebody wants another pause. */
export const usualPause = 250

const known = new WeakMap<Document, readonly SpokenLine[]>()

/** What can be heard of a document, worked out once. */
export function linesOf(document: Document): readonly SpokenLine[] {
  const lines = known.get(document) ?? spokenLines(document)
  known.set(document, lines)
  return lines
}

/** The writer's own settings for the reading of this script. */
export const readingSettings = ({ read }: EventContext) => read('script-setting', scriptSetting('tableRead')) ?? {}
