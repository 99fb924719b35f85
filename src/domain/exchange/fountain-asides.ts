import { newParagraph } from '#domain/document/builders'
import { speechKinds } from '#domain/document/elements'
import { wholePlainText } from '#domain/document/paragraph'
import { childOrder, paragraphsOfOrder } from '#domain/document/queries'
import type { Document, Paragraph } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { titleFromText } from '#domain/notes/title'
import { beatStarts, namedBeginnings, newBeat, readBoard } from '#domain/outline'
import { documentToMarkdown, type TextOptions, type TextSection } from './document-text'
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

/** Each of them is closed. */
const asidePattern =
  /\[\[([\s\S]*?)(?:\]\]|(?![\s\S]))|\/\*([\s\S]*?)(?:\*\/|(?![\s\S]))|^(#{1,6})\s+(.*)$|^=(?!=)\s*(.*)$/gm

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
      // No scene follows that several sections could be about.
      const isBehind = index === this.paragraphs.length - 1 && paragraph.kind !== 'scene'
      for (const match of aside?.matchAll(asidePattern) ?? []) {
        if (isBehind && match[4] !== undefined && this.tellsBeat()) this.endPlan()
        this.addAside(match, paragraph.id, previous)
      }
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

  private add(paragraphs: readonly Paragraph[]): void {
    for (const paragraph of paragraphs) this.added.push(paragraph)
  }

  private addAside([, note, cut, depth, title, synopsis]: RegExpMatchArray, id: Id, previousId: Id): void {
    if (note !== undefined) {
      const noted = noteParagraphs(note, id)
      this.add(noted)
      this.notes.push(noted[0]!.id)
    } else if (cut !== undefined) {
      const inner = fountainToParagraphs(cut.trim())
      const item = newParagraph('stash-item', { previousId, beatIds: [], order: inner.map((own) => own.id) })
      this.add([item, ...inner])
      this.stash.push(item.id)
    } else if (title !== undefined) {
      if (!this.isAct(depth!.length, title)) this.plan.titles.push(title.trim())
      else {
        if (this.plan.act) this.endPlan()
        this.plan.act = title.trim()
      }
    } else if (synopsis?.trim()) this.plan.synopsis.push(synopsis.trim())
  }

  private tellsBeat(): boolean {
    return this.plan.titles.length + this.plan.synopsis.length > 0
  }

  private addBeat(fallback = ''): Paragraph | undefined {
    const { act, titles, synopsis } = this.plan
    if (!act && !this.tellsBeat()) return undefined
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

/** A plan without pages is that of a script yet to be written: each beat has its place there, and its act. */
function planned(document: Document): Document {
  const beats = paragraphsOfOrder({ document }, ['document', 'outline', 'beats'])
  const [line, ...others] = paragraphsOfOrder({ document })
  if (!line || others.length > 0 || wholePlainText(line) || line.imageSource || beats.length === 0) return document
  const scenes = beats.map(({ id }, index) => {
    const heading = newParagraph('scene', { beatId: id, beatHeading: true })
    return index === 0 ? { ...heading, id: line.id } : heading
  })
  return {
    ...document,
    paragraphs: { ...document.paragraphs, ...Object.fromEntries(scenes.map((scene) => [scene.id, scene])) },
    order: scenes.map(({ id }) => id),
  }
}

/** A document read from a Fountain file, with what stood beside its pages at the places that it has here. */
export const withAsidesInPlace = (document: Document): Document => planned(new AsideReader(document).read())

const withoutEnd = (text: string, end: string, replacement: string) => text.replaceAll(end, replacement).trim()

/** A long note that nobody has named is called by its first words. */
function noteText(document: Document, note: Paragraph): string {
  const inner = paragraphsOfOrder({ document }, childOrder(note.id)).flatMap(({ content }) => content?.text || [])
  const title = note.title?.text ?? ''
  const isNamed = title && title !== titleFromText(inner.join('\n'))
  return `[[${withoutEnd([...(isNamed ? [title] : []), ...inner].join('\n'), ']]', ']').replace(/\n{2,}/g, '\n')}]]`
}

const cutText = (text: string) => `/*\n${withoutEnd(text, '*/', '*')}\n*/`

const stashedText = (document: Document, item: Paragraph) =>
  cutText(writeParagraphs(paragraphsOfOrder({ document }, childOrder(item.id))))

function beatText({ title, content }: Paragraph, act: string | undefined, heading = ''): string[] {
  const name = title?.text.trim()
  const lines = content?.text.split('\n').filter((line) => line.trim()) ?? []
  const isNamed = name && name.toUpperCase() !== heading.trim().toUpperCase()
  return [act && `# ${act}`, isNamed && `## ${name}`, ...lines.map((line) => `= ${line.trim()}`)].filter(
    (line) => typeof line === 'string',
  )
}

/**
 * A script as a Fountain file. Of the sections that are wanted, what belongs to a place in the script stands there; the
 * rest follows behind the script, in signs that keep it out of the pages.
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
    const names = namedBeginnings(acts)
    for (const [beatId, id] of beatStarts({ document }))
      add(id, ...beatText(document.paragraphs[beatId]!, names.get(beatId), document.paragraphs[id]!.content?.text))
    const both = ['title', 'description'] as const
    const choice = { characters: both, storylines: both, locations: both }
    const elements = outlineToMarkdown(document, { choice }).trim()
    if (elements) behind.push(cutText(elements))
    for (const beat of paragraphsOfOrder({ document }, undefined, inbox))
      behind.push(beatText(beat, beat.act, beat.act).join('\n\n'))
  }
  const place = (
    order: 'notes' | 'stash',
    textOf: (document: Document, container: Paragraph) => string,
    placeOf: (container: Paragraph) => Id | undefined,
  ) => {
    if (!sections.includes(order)) return
    for (const container of paragraphsOfOrder({ document }, ['document', order])) {
      const id = placeOf(container)
      if (id) add(id, textOf(document, container))
      else behind.push(textOf(document, container))
    }
  }
  place('notes', noteText, ({ cardId }) => ids.find((id) => id === cardId))
  place('stash', stashedText, ({ previousId }) => {
    if (previousId === '') return ids[0]
    const index = ids.indexOf(previousId ?? '-')
    return index < 0 ? undefined : ids[index + 1]
  })
  const written = paragraphs.map((paragraph) => {
    const own = [paragraph.aside, ...(asides.get(paragraph.id) ?? [])].filter(Boolean)
    // Some programs print a section that stands right above another line.
    return own.length > 0
      ? { ...paragraph, aside: own.join(speechKinds.has(paragraph.kind) ? '\n' : '\n\n') }
      : paragraph
  })
  return [documentToMarkdown(document, { ...options, paragraphs: written }), ...behind]
    .filter((text, index) => index === 0 || text.trim())
    .join('\n\n')
}
