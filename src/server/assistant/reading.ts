import { type Section, sectionsNamedIn, sectionsOf } from '#domain/assistant'
import { type Document, type Paragraph, paragraphPlainText, type RichText } from '#domain/document'
import { documentToMarkdown } from '#domain/exchange'
import type { Id } from '#domain/ids'
import type { Ask } from './models'
import { asData, askedBy, prompt, system } from './prompts'

/** Letters of a document that a model gets at once. */
const longest = 40_000
const mostChosen = 10

/** What a request is about. */
export interface Read {
  text: string
  /** The names of its parts; none of them: all of it. */
  places: string[]
}

const written = (document: Document, ids: readonly Id[]): string =>
  documentToMarkdown(document, { paragraphs: ids.flatMap((id) => document.paragraphs[id] ?? []) }).trim()

const nameOf = ({ number, name }: Section): string => [number, name].filter(Boolean).join(' ')

const readSections = (document: Document, sections: readonly Section[]): Read => ({
  text: sections.map(({ ids }) => written(document, ids)).join('\n\n'),
  places: sections.map(nameOf),
})

/** A note or a beat: its title, and all that stands in it. */
function readCard(document: Document, card: Paragraph): Read {
  const title = paragraphPlainText(card, 'title')
  const text = [title, paragraphPlainText(card), written(document, card.order ?? [])].filter(Boolean).join('\n\n')
  return { text, places: [title] }
}

/** What stands behind a "/" in the request. */
function readReferences(document: Document, { ranges = [] }: RichText, sections: readonly Section[]): Read[] {
  const ids = new Set(ranges.flatMap(({ attrs }) => (attrs['container-ref'] as Id | undefined) ?? []))
  return [...ids].flatMap((id) => {
    const section = sections.find((each) => each.id === id)
    const card = document.paragraphs[id]
    if (section) return readSections(document, [section])
    return card ? readCard(document, card) : []
  })
}

async function chosenByModel(ask: Ask, request: string, sections: readonly Section[]): Promise<Section[]> {
  const headings = sections.map(({ name }, index) => `${index + 1} ${name}`).join('\n')
  const answer = await ask({
    system: system(prompt('choose-scenes').system),
    messages: [askedBy(`${request}\n\n${asData('document', headings)}`)],
  })
  const places = new Set((answer.match(/\d+/g) ?? []).map((number) => Number(number) - 1))
  return sections.filter((_, index) => places.has(index)).slice(0, mostChosen)
}

const cut = ({ text, places }: Read): Read => ({ text: text.slice(0, longest), places })

/**
 * The part of a document that a request is about: what it names behind "/", else the scenes whose numbers it has, else all
 * of it. Of a text that is too long for that the model chooses by the headings, and where it can't, the scene of the caret.
 */
export async function readFor(ask: Ask, document: Document, request: RichText, caretId: Id | undefined): Promise<Read> {
  const sections = sectionsOf(document)
  const named = readReferences(document, request, sections)
  if (named.length > 0)
    return cut({ text: named.map(({ text }) => text).join('\n\n'), places: named.flatMap(({ places }) => places) })
  const numbered = sectionsNamedIn(request.text, sections)
  if (numbered.length > 0) return cut(readSections(document, numbered))
  const text = written(document, document.order)
  if (text.length <= longest || sections.length === 0) return cut({ text, places: [] })
  const chosen = await chosenByModel(ask, request.text, sections)
  const current = sections.find(({ ids }) => ids.includes(caretId ?? '')) ?? sections[0]!
  return cut(readSections(document, chosen.length > 0 ? chosen : [current]))
}
