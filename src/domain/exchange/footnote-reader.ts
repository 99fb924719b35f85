import type { Paragraph } from '#domain/document/types'
import { type Id, newId } from '#domain/ids'

const definitions = /^[^\S\n]*\[\^([^[\]\s]+)\]:/gm
const definition = /^\[\^([^[\]\s]+)\]: */

/** The footnotes of a text, which Markdown has as "[^1]" where they belong and as "[^1]: …" behind it. */
export class NamedFootnotes {
  private readonly ids: ReadonlyMap<string, Id>
  private readonly read = new Set<string>()

  constructor(text: string) {
    this.ids = new Map(Array.from(text.matchAll(definitions), ([, name]) => [name!, newId()]))
  }

  /** One that isn't explained anywhere is text. */
  idOf = (name: string): Id | undefined => this.ids.get(name)

  /** What a line explains. A name that stands there once more begins text. */
  explainedBy(line: string): { id: Id; text: string } | undefined {
    const [written, name = ''] = definition.exec(line) ?? []
    const id = this.idOf(name)
    if (written === undefined || !id || this.read.has(name)) return undefined
    this.read.add(name)
    return { id, text: line.slice(written.length) }
  }
}

/** Files bring their footnotes behind their text. */
export const withFootnotesApart = (
  paragraphs: readonly Paragraph[],
): { text: readonly Paragraph[]; footnotes: readonly Paragraph[] } => ({
  text: paragraphs.filter(({ kind }) => kind !== 'footnote'),
  footnotes: paragraphs.filter(({ kind }) => kind === 'footnote'),
})
