import { DOMParser as PieceParser } from 'prosemirror-model'
import type { EditorView } from 'prosemirror-view'
import {
  joinRichTexts,
  type OrderPath,
  type Paragraph,
  type RichText,
  richText,
  richTextRuns,
  textsOf,
} from '#domain/document'
import { copyFootnotes } from '#domain/edits'
import { joinHardLines } from '#domain/exchange'
import type { Id } from '#domain/ids'
import { event, type System } from '#page/core'
import { marksOf } from '../fields/content'
import { isNoteOrder } from '../state/elements'
import { cleanText } from './clean-text'
import { readCopiedPage } from './copied-page'
import { withMarksOf, wordsOfPage } from './marked-text'
import type { Markdown } from './page-to-markdown'
import {
  type ClipboardPayload,
  footnotesType,
  kindType,
  ownCopy,
  payloadType,
  readFootnotes,
  readPayload,
} from './payload'

export interface PastePlace {
  paragraphId: Id
  orderPath: OrderPath
  field: string
}

type Copy = Pick<DataTransfer, 'getData'>

const address = /https?:\/\/[^\s<>"]+/g
/** The sentence's own signs behind an address are no part of it; a bracket is, when it was opened there. */
const withoutEnding = (link: string): string => {
  const [ending] = /(?<![.,;:!?'»”’])[.,;:!?'»”’]+$|\)$(?<!\([^()]*\))/.exec(link) ?? []
  return ending ? withoutEnding(link.slice(0, -ending.length)) : link
}
const isAddress = (text: string) => /^https?:\/\/\S+$/.test(text)

/** Text in place of what is selected; the addresses in it become links. */
function insertText({ state, dispatch }: EditorView, { text, ranges = [] }: RichText): void {
  const { from } = state.selection
  const tr = state.tr.insertText(text)
  const links = [...text.matchAll(address)].map(({ 0: run, index }) => {
    const link = withoutEnding(run)
    return { start: index, end: index + link.length, attrs: { link } }
  })
  for (const { start, end, attrs } of [...links, ...ranges])
    for (const mark of marksOf(state.schema, attrs)) tr.addMark(from + start, from + end, mark)
  dispatch(tr.scrollIntoView())
}

/**
 * A piece of a line of ours, as the field wrote it to the clipboard. Its page has all that stands in it: colours, people,
 * tags, footnotes of this document, and each blank.
 */
function readPiece(data: Copy, isKnown = (_id: Id) => false): HTMLElement | undefined {
  const html = data.getData('text/html').replace(/^[\s\S]*<!--StartFragment-->|<!--EndFragment-->[\s\S]*$/g, '')
  if (data.getData(payloadType) || !/\bparagraph-fragment\b|\bdata-target=/.test(html)) return undefined
  const page = readCopiedPage(html)
  for (const number of page.querySelectorAll<HTMLElement>('.footnote'))
    if (!isKnown(number.dataset['target'] ?? '')) number.remove()
  for (const cited of page.querySelectorAll<HTMLElement>('.cited'))
    if (!isKnown(cited.dataset['target'] ?? '')) cited.replaceWith(...cited.childNodes)
  for (const words of page.querySelectorAll<HTMLElement>('.paragraph-highlight[data-id]'))
    if (!isKnown(words.dataset['id'] ?? '')) words.removeAttribute('data-id')
  return page
}

function insertPiece({ state, dispatch }: EditorView, piece: HTMLElement): void {
  const slice = PieceParser.fromSchema(state.schema).parseSlice(piece, { preserveWhitespace: 'full' })
  dispatch(state.tr.replaceSelection(slice).scrollIntoView())
}

const blocks = 'p, li, h1, h2, h3, h4, h5, h6, div, td, blockquote'

/** The text of a page that comes without any other. */
function linesOfPage(page: HTMLElement): string {
  const copy = page.cloneNode(true) as HTMLElement
  const texts = copy.ownerDocument.createTreeWalker(copy, NodeFilter.SHOW_TEXT)
  for (let text = texts.nextNode(); text; text = texts.nextNode()) text.nodeValue = text.nodeValue!.replace(/\s+/g, ' ')
  for (const end of copy.querySelectorAll(`br, ${blocks}`)) end.after('\n')
  return cleanText(copy.textContent)
    .replace(/(?<! ) *\n[ \n]*/g, '\n')
    .trim()
}

/** Only prose needs the converter. It is there before the first paste is, or that paste waits for it. */
const loadConverter = () => import('./page-to-markdown')
export const prepareForPages = ({ db }: System) =>
  void (db.appId === 'quorvel' && loadConverter().catch(() => undefined))

interface Copied {
  /** As plain text, with whole paragraphs in its lines. */
  text: string
  page: HTMLElement | undefined
}

/** What another program has put on the clipboard. Pages say themselves where a paragraph ends, other text may not. */
function readCopied(data: Copy): Copied {
  const text = cleanText(data.getData('text/plain')).replace(/^\n+|\n+$/g, '')
  const html = data.getData('text/html')
  const page = html ? readCopiedPage(html) : undefined
  if (!text.trim() && page?.textContent.trim()) return { text: linesOfPage(page), page }
  const hasParagraphs = page !== undefined && page.querySelectorAll(blocks).length > 1
  return { text: hasParagraphs ? text : joinHardLines(text), page }
}

/** Several novels in one paragraph: nobody writes so, and no browser lays it out. */
const mostInParagraph = 1_000_000

const longestLine = (text: string) =>
  text.split('\n').reduce((longest, line) => (line.length > longest.length ? line : longest), '')

/**
 * What a paste does in a text that isn't made of paragraphs, such as a comment, a name or what happens in a beat: it
 * goes on in that text, in one line where there is only one. Answers whether it was seen to.
 */
export function pasteIntoText(view: EditorView, { clipboardData }: ClipboardEvent, hasLines = true): boolean {
  if (!clipboardData) return false
  const data = ownCopy(clipboardData)
  const piece = readPiece(data)
  if (piece && (hasLines || !piece.textContent.includes('\n'))) {
    insertPiece(view, piece)
    return true
  }
  const { text, page } = readCopied(data)
  if (!text.trim()) return false
  const lines = hasLines ? text : text.replace(/(?<!\s)\s*\n\s*/g, ' ')
  insertText(view, page ? withMarksOf(wordsOfPage(page), [{ text: lines }])[0]! : { text: lines })
  return true
}

/** Paragraphs as one, for a footnote. It has none of its own. */
function wordsInLine(paragraphs: readonly Paragraph[]): RichText {
  const texts = paragraphs.flatMap(textsOf).map((text) =>
    joinRichTexts(
      '',
      richTextRuns(text).flatMap(({ text: words, attrs }) =>
        attrs.footnote ? [] : richText(words.replaceAll('\n', ' '), [{ start: 0, end: words.length, attrs }]),
      ),
    ),
  )
  return joinRichTexts(
    ' ',
    texts.filter(({ text }) => text.trim()),
  )
}

/** What a paste does in a field of the document. Answers whether it was seen to. */
export function pasteIntoField(
  system: System,
  place: PastePlace,
  view: EditorView,
  clipboardEvent: ClipboardEvent,
): boolean {
  if (!clipboardEvent.clipboardData) return false
  const data = ownCopy(clipboardEvent.clipboardData)
  system.components.fields.flush()
  const { db } = system
  const own = data.getData(payloadType)
  const payload = own ? readPayload(own) : undefined
  const kind = data.getData(kindType) || undefined
  const { from, to, empty } = view.state.selection
  const target = { ...place, offset: from, length: to - from, kind }
  const paste = (pasted: (Partial<Markdown> & { marks?: RichText }) | Omit<ClipboardPayload, 'topic'>) =>
    system.dispatch(event('paste-paragraphs', { ...target, ...pasted, ...(payload && { topic: payload.topic }) }))

  // Only a column has lines within its text, and only texts of one line go into it.
  const isColumn = place.field !== 'content' || db.document?.paragraphs[place.paragraphId]?.kind === 'dual'
  const inFootnote = place.orderPath.at(-1) === 'footnotes' && !db.ui.blockSelection
  if (payload) {
    const [only, second] = payload.paragraphs
    if (inFootnote) insertText(view, wordsInLine(payload.paragraphs))
    else if (isColumn && only?.content && !second && !db.ui.blockSelection) insertText(view, only.content)
    else paste(payload)
    return true
  }
  const { text, page } = readCopied(data)
  if (own) {
    const notice = text.trim()
      ? system.translate('editor.damaged-clipboard', 'What was copied is damaged. Its text was pasted.')
      : system.translate('editor.lost-clipboard', "What was copied is damaged and can't be pasted.")
    system.dispatch(event('add-toast', { kind: 'warn', text: notice, duration: 4000 }))
  }
  if (!text.trim()) return own !== ''
  const severalLines = text.includes('\n')
  if ((isColumn ? text : longestLine(text)).length > mostInParagraph) {
    const notice = system.translate(
      'editor.paste-too-long',
      'This text has no paragraphs and is too long for a single one. Nothing was pasted.',
    )
    system.dispatch(event('add-toast', { kind: 'error', text: notice, duration: 8000 }))
    return true
  }
  if (inFootnote && severalLines) return pasteIntoText(view, clipboardEvent, false)
  const marks = page && wordsOfPage(page)
  if (db.ui.blockSelection || (severalLines && !(kind && isColumn))) {
    const inProse = db.appId === 'quorvel' || isNoteOrder(db, place.orderPath)
    if (inProse && page && severalLines)
      void loadConverter().then(
        ({ pageToMarkdown }) => paste({ ...pageToMarkdown(page), marks }),
        () => paste({ text, marks }),
      )
    else paste({ text, marks })
    return true
  }
  if (!empty && isAddress(text.trim())) {
    system.dispatch(event('toggle-inline-format', { link: text.trim() }))
    return true
  }
  const { paragraphId, orderPath } = place
  const isNewLine = view.state.doc.content.size === 0
  const footnotes = readFootnotes(data.getData(footnotesType))
  const isThere = (id: Id) => db.document?.paragraphs[id] !== undefined || footnotes.some((each) => each.id === id)
  const piece = readPiece(data, isThere)
  if (piece) {
    const numbers = [...piece.querySelectorAll<HTMLElement>('.footnote')]
    const { copies, ops } = copyFootnotes(
      db,
      numbers.map(({ dataset }) => dataset['target']!),
      footnotes,
    )
    for (const { dataset } of numbers) dataset['target'] = copies[dataset['target']!]?.id ?? dataset['target']
    if (ops.length) system.dispatch(event('add-copied-footnotes', { ops }))
    insertPiece(view, piece)
  } else insertText(view, marks ? withMarksOf(marks, [{ text }])[0]! : { text })
  if (kind && isNewLine) system.dispatch(event('adopt-kind', { paragraphId, orderPath, kind }))
  return true
}
