import { type Section, sectionsNamedIn, sectionsOf, taskLabel } from '#domain/assistant'
import { type Document, type Paragraph, paragraphPlainText, type RichText, textsOf } from '#domain/document'
import { documentToMarkdown } from '#domain/exchange'
import type { Id } from '#domain/ids'
import { beatSection } from '#domain/outline'
import { invalid } from '../refusal'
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
  /** The lines of the script that it is about. */
  ids: readonly Id[]
}

interface Asked {
  document: Document
  request: RichText
  /** Where the writer was. */
  caretId?: Id
}

/** Its words alone, line by line. */
export const textOf = ({ paragraphs }: Document, ids: readonly Id[]): string =>
  ids
    .flatMap((id) => textsOf(paragraphs[id] ?? { id, kind: '' }))
    .flatMap(({ text }) => (text.trim() ? text : []))
    .join('\n')

const written = (document: Document, ids: readonly Id[]): string =>
  documentToMarkdown(document, { paragraphs: ids.flatMap((id) => document.paragraphs[id] ?? []) }).trim()

const nameOf = ({ number, name }: Section): string => [number, name].filter(Boolean).join(' ')

const headingsOf = (sections: readonly Section[]): string =>
  sections.map(({ name }, index) => `${index + 1} ${name}`).join('\n')

/** A note or a beat: its title, and all that stands in it. */
function readCard(document: Document, card: Paragraph): Read {
  const title = paragraphPlainText(card, 'title')
  const text = [title, paragraphPlainText(card), written(document, card.order ?? [])].filter(Boolean).join('\n\n')
  return { text, places: [title], ids: [] }
}

/** What stands behind a "/" in a request. The pages of a beat are a part of the script, too. */
function referencesIn({ document, request: { ranges = [] } }: Asked, sections: readonly Section[]) {
  const ids = [...new Set(ranges.flatMap(({ attrs }) => (attrs['container-ref'] as Id | undefined) ?? []))]
  const isSection = (id: Id) => sections.some((each) => each.id === id)
  const cards = ids.flatMap((id) => (isSection(id) ? [] : (document.paragraphs[id] ?? [])))
  const pages = cards.flatMap((card) => {
    const lines = beatSection({ document }, card.id).ids
    return lines.length > 0 ? { id: card.id, number: '', name: paragraphPlainText(card, 'title'), ids: lines } : []
  })
  return { ids, cards, named: [...sections.filter(({ id }) => ids.includes(id)), ...pages] }
}

/** The lines of the script that stand behind a "/" in a request; nothing where it names no place. */
export function linesNamedIn(document: Document, request: RichText): Id[] | undefined {
  const { ids, named } = referencesIn({ document, request }, sectionsOf(document))
  return ids.length > 0 ? named.flatMap((section) => section.ids) : undefined
}

/** All that stands behind a "/" in a request. */
export function readReferences(asked: Asked): string {
  const { named, cards } = referencesIn(asked, sectionsOf(asked.document))
  const texts = [
    ...named.map(({ ids }) => written(asked.document, ids)),
    ...cards.map((card) => readCard(asked.document, card).text),
  ]
  return texts.join('\n\n').slice(0, longest)
}

/** By the headings the model tells which parts are meant; 'all' where that is the whole text. */
async function chosenByModel(ask: Ask, request: string, sections: readonly Section[]): Promise<Section[] | 'all'> {
  const answer = await ask({
    system: system(prompt('choose-scenes').system),
    messages: [askedBy(`${request}\n\n${asData('document', headingsOf(sections))}`)],
  })
  if (/^\W*all\b/i.test(answer)) return 'all'
  const places = new Set((answer.match(/\d+/g) ?? []).map((number) => Number(number) - 1))
  return sections.filter((_, index) => places.has(index)).slice(0, mostChosen)
}

/** Of a text without headings, which has no other parts: as much around a paragraph as a model can read. */
function passageAround({ document, caretId }: Asked): Read {
  const { order } = document
  const lengthOf = (id = '') =>
    textsOf(document.paragraphs[id] ?? { id, kind: '' }).reduce((sum, { text }) => sum + text.length + 2, 0)
  let start = Math.max(0, order.indexOf(caretId ?? ''))
  let end = start + 1
  for (let room = longest - lengthOf(order[start]); room > 0 && (start > 0 || end < order.length); ) {
    if (start > 0) room -= lengthOf(order[--start])
    if (end < order.length) room -= lengthOf(order[end++])
  }
  const ids = order.slice(start, end)
  const isAll = ids.length === order.length
  return { ids, text: written(document, ids), places: isAll ? [] : [`“${taskLabel(textOf(document, ids))}”`] }
}

/**
 * The part of a document that a request is about: what it names behind "/", else the scenes whose numbers it has, else those
 * that the model chooses by the headings, and where it can't, the scene of the caret. A question is about all of the text as
 * long as a model can read that (`wholeIfShort`).
 */
export async function readFor(ask: Ask, asked: Asked, { wholeIfShort }: { wholeIfShort: boolean }): Promise<Read> {
  const { document, request, caretId } = asked
  const sections = sectionsOf(document)
  const { named, cards } = referencesIn(asked, sections)
  const beside = cards.map((card) => readCard(document, card))
  const found = (chosen: readonly Section[], before = ''): Read => {
    const texts = [before, ...chosen.map(({ ids }) => written(document, ids)), ...beside.map(({ text }) => text)]
    return {
      text: texts.filter(Boolean).join('\n\n').slice(0, longest),
      places: [...new Set([...chosen.map(nameOf), ...beside.flatMap(({ places }) => places)])],
      ids: chosen.flatMap(({ ids }) => ids),
    }
  }
  const numbered = named.length > 0 ? named : sectionsNamedIn(request.text, sections)
  if (numbered.length > 0 || (wholeIfShort && cards.length > 0)) return found(numbered)
  const isShort = written(document, document.order).length <= longest
  if (sections.length === 0 || (wholeIfShort && isShort)) return passageAround(asked)
  const chosen = sections.length === 1 ? sections : await chosenByModel(ask, request.text, sections)
  if (chosen === 'all' && !wholeIfShort) {
    if (isShort) return passageAround(asked)
    throw invalid('The whole text is too much at once. Please name the scenes that you mean.')
  }
  const current = sections.find(({ ids }) => ids.includes(caretId ?? '')) ?? sections[0]!
  // Of a text that is too long its headings tell the most.
  const overview = wholeIfShort ? headingsOf(sections) : ''
  return found(chosen === 'all' || chosen.length === 0 ? [current] : chosen, overview)
}
