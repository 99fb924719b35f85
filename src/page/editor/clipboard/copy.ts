import {
  emptyRichText,
  type Paragraph,
  paragraphById,
  type RichText,
  richTextRuns,
  subRichText,
} from '#domain/document'
import { writeParagraphs } from '#domain/exchange'
import { newId } from '#domain/ids'
import type { AppDb, System } from '#page/core'
import { selectedParts } from '../state/block-selection'
import { kindType, payloadType, writePayload } from './payload'

const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

const htmlTags = { b: 'b', i: 'i', u: 'u', s: 's' } as const

const richTextToHtml = (content: RichText): string =>
  richTextRuns(content)
    .map(({ text, attrs }) =>
      Object.entries(htmlTags).reduce(
        (html, [mark, tag]) => (attrs[mark] ? `<${tag}>${html}</${tag}>` : html),
        escapeHtml(text),
      ),
    )
    .join('')

/** For other programs: a paragraph each, with the marks that they know. */
export const paragraphsToHtml = (paragraphs: readonly Paragraph[]): string =>
  paragraphs.map(({ content = emptyRichText }) => `<p>${richTextToHtml(content)}</p>`).join('')

/** The selected paragraphs; of those at the ends only what is selected, as paragraphs of their own. */
const selectedParagraphs = (db: AppDb): Paragraph[] =>
  selectedParts(db).map(({ paragraph, start, end }) => {
    const content = paragraph.content ?? emptyRichText
    return start === 0 && end === content.text.length
      ? paragraph
      : { id: newId(), kind: paragraph.kind, content: subRichText(content, start, end - start) }
  })

/** The one paragraph whose whole text is cut: it goes with its text. */
function wholeParagraph({ ui, ...db }: AppDb): Paragraph | undefined {
  const paragraph = paragraphById(db, ui.focusState?.paragraphId)
  const length = paragraph?.content?.text.length
  const isWhole = length && ui.focusState?.field === 'content' && ui.focusState.length === length
  return isWhole && paragraph.kind !== 'dual' ? paragraph : undefined
}

/** Writes what is selected over several paragraphs as text, as a page, and as the paragraphs that they are. */
function copySelection(system: System, event: ClipboardEvent, cut: boolean): void {
  const { db } = system
  const { clipboardData, target } = event
  const inText = target instanceof Element && target.closest('.field-text') !== null
  if (!clipboardData || !inText) return
  system.components.fields.flush()
  system.flush()
  const single = cut && !db.ui.blockSelection ? wholeParagraph(system.db) : undefined
  const paragraphs = single ? [single] : selectedParagraphs(system.db)
  if (paragraphs.length === 0) {
    const kind = paragraphById(db, db.ui.focusState?.paragraphId)?.kind
    // The field's own copy clears the clipboard first.
    if (kind) queueMicrotask(() => clipboardData.setData(kindType, kind))
    return
  }
  event.preventDefault()
  event.stopPropagation()
  clipboardData.setData('text/plain', `${writeParagraphs(paragraphs).replace(/^\n+/, '')}\n`)
  clipboardData.setData('text/html', paragraphsToHtml(paragraphs))
  clipboardData.setData(payloadType, writePayload({ topic: db.topic, paragraphs }))
  if (single) system.dispatch(['cut-paragraph', { paragraphId: single.id, orderPath: db.ui.focusState?.orderPath }])
  else if (cut) system.dispatch(['block-replace', { backwards: true }])
}

export function listenToCopies(system: System): void {
  document.addEventListener('copy', (event) => copySelection(system, event, false), true)
  document.addEventListener('cut', (event) => copySelection(system, event, true), true)
}
