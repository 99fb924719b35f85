import { newParagraph } from '#domain/document/builders'
import { childOrder, paragraphsOfOrder } from '#domain/document/queries'
import type { Document, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { beatStarts, newBeat, readBoard } from '#domain/outline'
import { documentToMarkdown, notesSectionToMarkdown, type TextOptions, type TextSection } from './document-text'
import { fountainToParagraphs } from './fountain-reader'
import { noteParagraphs } from './note-paragraphs'
import { outlineToMarkdown } from './outline-text'
import { writeParagraphs } from './text-writer'

// What a Fountain file holds beside its pages has a place of its own here: "[[…]]" is a note, "/* … */" is stashed text,
// "# …" and "= …" are acts and beats. It leaves the same way.

interface Plan {
  act?: string
  titles: string[]
  synopsis: string[]
}

const asidePattern = /\[\[([\s\S]*?)\]\]|\/\*([\s\S]*?)\*\/|^(#{1,6})\s+(.*)$|^=(?!=)\s*(.*)$/gm

class AsideReader {
  private readonly added: Paragraph[] = []
  private readonly notes: Id[] = []
  private readonly stash: Id[] = []
  private readonly beats: Id[] = []
  private readonly paragraphs: Paragraph[]
  private readonly hasParts: boolean
  /** What was said about a scene that hasn't begun yet. */
  private plan: Plan = { titles: [], synopsis: [] }

  constructor(private readonly document: Document) {
    this.paragraphs = paragraphsOfOrder({ document })
    this.hasParts = this.paragraphs.some(({ aside }) => aside !== undefined && /^##/m.test(aside))
  }

  /** The first level names acts where there is another one below it, or where it says so. */
  private isAct(depth: number, title: string): boolean {
    return depth === 1 && (this.hasParts || /^act\b/i.test(title))
  }

  read(): Document {
    const order = this.paragraphs.map(({ aside, ...paragraph }, index): Paragraph => {
      const previous = this.paragraphs[index - 1]?.id ?? ''
      for (const match of aside?.matchAll(asidePattern) ?? []) this.addAside(match, paragraph.id, previous)
      return paragraph.kind === 'scene' ? this.withBeat(paragraph) : (paragraph as Paragraph)
    })
    this.endPlan()
    const { notes, stash, beats } = this
    return {
      ...this.document,
      paragraphs: Object.fromEntries([...order, ...this.added].map((paragraph) => [paragraph.id, paragraph])),
      ...(notes.length > 0 && { notes }),
      ...(stash.length > 0 && { stash }),
      ...(beats.length > 0 && { outline: { ...this.document.outline, beats } }),
    }
  }

  private addAside([, note, cut, depth, title, synopsis]: RegExpMatchArray, id: Id, previousId: Id): void {
    if (note !== undefined) {
      const [own, ...inner] = noteParagraphs(note, id)
      this.added.push(own!, ...inner)
      this.notes.push(own!.id)
    } else if (cut !== undefined) {
      const inner = fountainToParagraphs(cut.trim())
      const item = newParagraph('stash-item', { previousId, beatIds: [], order: inner.map((own) => own.id) })
      this.added.push(item, ...inner)
      this.stash.push(item.id)
    } else if (title !== undefined) {
      if (!this.isAct(depth!.length, title)) this.plan.titles.push(title.trim())
      else {
        if (this.plan.act) this.endPlan()
        this.plan.act = title.trim()
      }
    } else if (synopsis?.trim()) this.plan.synopsis.push(synopsis.trim())
  }

  private addBeat(fallback = ''): Paragraph | undefined {
    const { act, titles, synopsis } = this.plan
    if (!act && titles.length + synopsis.length === 0) return undefined
    this.plan = { titles: [], synopsis: [] }
    const beat = newBeat({
      title: { text: titles.join(' / ') || fallback },
      content: { text: synopsis.join('\n') },
      ...(act && { act }),
    })
    this.added.push(beat)
    this.beats.push(beat.id)
    return beat
  }

  private withBeat(heading: Paragraph): Paragraph {
    const beat = this.addBeat(heading.content?.text)
    return beat ? { ...heading, beatId: beat.id } : heading
  }

  /** Nothing of the script tells it: it lies in the inbox. */
  private endPlan(): void {
    this.addBeat(this.plan.act)
  }
}

/** A document read from a Fountain file, with what stood beside its pages at the places that it has here. */
export const withAsidesInPlace = (document: Document): Document => new AsideReader(document).read()

const withoutEnd = (text: string, end: string, replacement: string) => text.replaceAll(end, replacement).trim()

function noteText(document: Document, note: Paragraph): string {
  const inner = paragraphsOfOrder({ document }, childOrder(note.id)).flatMap(({ content }) => content?.text || [])
  return `[[${withoutEnd(inner.join('\n') || (note.title?.text ?? ''), ']]', ']')}]]`
}

const stashedText = (document: Document, item: Paragraph) =>
  `/*\n${withoutEnd(writeParagraphs(paragraphsOfOrder({ document }, childOrder(item.id))), '*/', '*')}\n*/`

function beatText({ title, content }: Paragraph, act: string | undefined, heading: Paragraph): string[] {
  const name = title?.text.trim()
  const lines = content?.text.split('\n').filter((line) => line.trim()) ?? []
  const isNamed = name && name.toUpperCase() !== heading.content?.text.trim().toUpperCase()
  return [act && `# ${act}`, isNamed && `## ${name}`, ...lines.map((line) => `= ${line.trim()}`)].filter(
    (line) => typeof line === 'string',
  )
}

/**
 * A script as a Fountain file. Of the sections that are wanted, what belongs to a place in the script stands there; the
 * rest follows behind the script.
 */
export function documentToFountain(
  document: Document,
  sections: readonly TextSection[],
  { paragraphs = paragraphsOfOrder({ document }), ...options }: TextOptions = {},
): string {
  const asides = new Map<Id, string[]>()
  const ids = paragraphs.map(({ id }) => id)
  const add = (id: Id | undefined, ...texts: string[]) => id && asides.set(id, [...(asides.get(id) ?? []), ...texts])
  const behind: string[] = []

  if (sections.includes('outline')) {
    const { acts, inbox } = readBoard({ document })
    const names = new Map(acts.map(({ name, beats }) => [beats[0], name]))
    for (const [beatId, id] of beatStarts({ document }))
      add(id, ...beatText(document.paragraphs[beatId]!, names.get(beatId), document.paragraphs[id]!))
    const both = ['title', 'description'] as const
    const choice = { characters: both, storylines: both, locations: both }
    behind.push(outlineToMarkdown(document, { choice }))
    const waiting = paragraphsOfOrder({ document }, undefined, inbox)
    if (waiting.length > 0) behind.push(notesSectionToMarkdown(document, 'Beats', waiting))
  }
  const place = (order: 'notes' | 'stash', title: string, put: (container: Paragraph) => boolean) => {
    if (!sections.includes(order)) return
    const others = paragraphsOfOrder({ document }, ['document', order]).filter((container) => !put(container))
    if (others.length > 0) behind.push(notesSectionToMarkdown(document, title, others))
  }
  place('notes', 'Notes', (note) => {
    const isHere = note.cardId !== undefined && ids.includes(note.cardId)
    if (isHere) add(note.cardId, noteText(document, note))
    return isHere
  })
  place('stash', 'Stash', (item) => {
    const next = item.previousId === '' ? ids[0] : ids[ids.indexOf(item.previousId ?? '-') + 1]
    const isHere = next !== undefined && (item.previousId === '' || ids.includes(item.previousId ?? '-'))
    if (isHere) add(next, stashedText(document, item))
    return isHere
  })
  const written = paragraphs.map((paragraph) => {
    const own = [paragraph.aside, ...(asides.get(paragraph.id) ?? [])].filter(Boolean)
    return own.length > 0 ? { ...paragraph, aside: own.join('\n') } : paragraph
  })
  return [documentToMarkdown(document, { ...options, paragraphs: written }), ...behind]
    .filter((text, index) => index === 0 || text.trim())
    .join('\n\n---\n\n')
}
