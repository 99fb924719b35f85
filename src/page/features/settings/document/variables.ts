import type { Translate } from '#page/core'

/** What stands in double braces in headers, footers and on the title page, and is filled in when the page is written. */
export interface PageVariable {
  text: string
  sample: string
  description: string
  color?: string
}

/** Variable, what it looks like, what it is. */
const table: readonly (readonly [text: string, sample: string, description: string, color?: string])[] = [
  ['{{ pg }}', '23.', 'Current page number', 'gray'],
  ['{{ script.title }}', '[[Title]]', 'Script title'],
  ['{{ script.subtitle }}', '[[Subtitle]]', 'Script subtitle'],
  ['{{ revision.revision-color }}', 'Green', 'Revision Color'],
  ['{{ revision.description }}', '[[Revision description]]', 'Description of revision'],
  ['{{ collated-revision }}', 'Blue Rev.', 'Collated revision'],
  ['{{ collated-revision-with-date }}', 'Blue Rev. (01/01/2022)', 'Collated revision with date'],
  ['{{ draft.description }}', '[[Draft description]]', 'Description of this draft'],
  ['{{ current-date }}', 'Jan 01, 2021', 'Date of export', 'yellow'],
  ['{{ last-edit-date }}', 'Jan 01, 2021', 'Date of edits', 'orange'],
  ['{{ snapshot.date }}', 'Jan 01, 2021', 'Date of edits', 'orange'],
  ['{{ revision.date }}', 'Jan 01, 2021', 'Date of revision', 'pink'],
]

export const pageVariables = (translate: Translate): PageVariable[] =>
  table.map(([text, sample, description, color]) => ({
    text,
    sample,
    description: translate(`variable.${description}`, description),
    ...(color && { color }),
  }))

/** On the title page. */
export const titlePageVariables: ReadonlySet<string> = new Set([
  '{{ pg }}',
  '{{ script.title }}',
  '{{ script.subtitle }}',
  '{{ collated-revision-with-date }}',
  '{{ collated-revision }}',
])

/** A text in its pieces: variables as they are written, and what stands between them. */
export function templatePieces(text: string): { text: string; variable: boolean }[] {
  const pieces: { text: string; variable: boolean }[] = []
  let rest = text
  while (rest !== '') {
    const variable = /^\{\{[^{}\n]+\}\}/.exec(rest)?.[0]
    const literal = /^\{+/.exec(rest)?.[0] ?? /^[^{]+/.exec(rest)?.[0] ?? rest
    const piece = variable ?? literal
    pieces.push({ text: piece, variable: variable !== undefined })
    rest = rest.slice(piece.length)
  }
  return pieces
}
