import {
  emptyRichText,
  footnoteIdsOf,
  hasColumns,
  hasSelectedText,
  kindOfText,
  newParagraph,
  type Paragraph,
  paragraphById,
  richTextOf,
  selectedTexts,
  subRichText,
  wholePlainText,
} from '#domain/document'
import { pieceToPlainText, writeParagraphs } from '#domain/exchange'
import { type Id, newId } from '#domain/ids'
import { citationText, withCitations } from '#domain/notes'
import { type AppDb, event, type System } from '#page/core'
import { scriptImageUrl } from '#page/kit'
import { selectedParts } from '../state/block-selection'
import { paragraphsToHtml, wordsToHtml } from './html'
import { footnotesType, kindType, payloadType, writeFootnotes, writePayload, writePiece } from './payload'

/**
 * The selected paragraphs; of those at the ends only what is selected, as paragraphs of their own. An end behind or in
 * front of a text has nothing of it.
 */
function selectedParagraphs(db: AppDb): Paragraph[] {
  const parts = selectedParts(db)
  const touched = parts.filter((part) => hasSelectedText(part) || !wholePlainText(part.paragraph).trim())
  return (touched.length > 0 ? touched : parts).map((part) => {
    const { kind } = part.paragraph
    return part.isWhole ? part.paragraph : { id: newId(), kind, content: selectedTexts(part)[0]! }
  })
}

/** The one paragraph whose whole text is cut: it goes with its text. A footnote stays, since its number does. */
function wholeParagraph({ ui, ...db }: AppDb): Paragraph | undefined {
  const paragraph = paragraphById(db, ui.focusState?.paragraphId)
  const length = paragraph?.content?.text.length
  const isWhole = length && ui.focusState?.field === 'content' && ui.focusState.length === length
  return isWhole && paragraph.kind !== 'footnote' && !hasColumns(paragraph) ? paragraph : undefined
}

/** Pictures lie with their script, and the copy may go into another. */
function withPictureSource({ ui }: AppDb, paragraph: Paragraph): Paragraph {
  const { imageKey } = paragraph
  const scriptId = ui.draft?.scriptId
  return imageKey && scriptId ? { ...paragraph, imageSource: scriptImageUrl(undefined, scriptId, imageKey) } : paragraph
}

/** Other programs can't fetch what only the script's writers may see: they get it as it is drawn. */
function drawnPicture(id: Id): string | undefined {
  const image = document.getElementById(`p${id}`)?.querySelector('img')
  if (!image?.complete || !image.naturalWidth) return undefined
  const canvas = document.createElement('canvas')
  canvas.width = Math.min(image.naturalWidth, Math.ceil(image.width * devicePixelRatio))
  canvas.height = Math.round((canvas.width * image.naturalHeight) / image.naturalWidth)
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL()
}

const picturesIn = (paragraphs: readonly Paragraph[]): Record<Id, string> =>
  Object.fromEntries(
    paragraphs.flatMap(({ id, imageSource }) => {
      const picture = imageSource && (drawnPicture(id) ?? new URL(imageSource, location.href).href)
      return picture ? [[id, picture]] : []
    }),
  )

/** With what is known of the sources that they cite: nobody else has these. */
const asRead = ({ document }: AppDb, paragraph: Paragraph): Paragraph =>
  document ? withCitations(document, paragraph) : paragraph

const footnotesIn = (db: AppDb, paragraphs: readonly Paragraph[]): Paragraph[] =>
  [...new Set(paragraphs.flatMap(footnoteIdsOf))].flatMap((id) => {
    const footnote = paragraphById(db, id)
    return footnote ? asRead(db, footnote) : []
  })

function plainText({ document }: AppDb, paragraphs: readonly Paragraph[], footnotes: readonly Paragraph[]): string {
  const footnoteNumbers = Object.fromEntries(footnotes.map(({ id }, index) => [id, index + 1]))
  const context = { forPasting: true, footnoteNumbers, ...(document && { paragraphs: document.paragraphs }) } as const
  const texts = [paragraphs, footnotes].map((part) => writeParagraphs(part, context).replace(/^\n+/, ''))
  return `${texts.filter((text) => text).join('\n\n')}\n`
}

/** Writes what is selected over several paragraphs as text, as a page, and as the paragraphs that they are. */
function copySelection(system: System, clipboardEvent: ClipboardEvent, cut: boolean): void {
  const { db } = system
  const { clipboardData, target } = clipboardEvent
  const inText = target instanceof Element && target.closest('.field-text') !== null
  if (!clipboardData || !inText) return
  system.components.fields.flush()
  system.flush()
  const single = cut && !db.ui.blockSelection ? wholeParagraph(system.db) : undefined
  const selected = single ? [single] : selectedParagraphs(system.db)
  if (selected.length === 0) return
  const paragraphs = selected.map((each) => withPictureSource(db, asRead(db, each)))
  const footnotes = footnotesIn(system.db, paragraphs)
  clipboardEvent.preventDefault()
  clipboardEvent.stopPropagation()
  clipboardData.setData('text/plain', plainText(system.db, paragraphs, footnotes))
  clipboardData.setData('text/html', paragraphsToHtml(paragraphs, { footnotes, pictures: picturesIn(paragraphs) }))
  clipboardData.setData(
    payloadType,
    writePayload({
      topic: db.topic,
      paragraphs,
      footnotes,
      ...(!single && { ownLine: true }),
    }),
  )
  if (single)
    system.dispatch(event('cut-paragraph', { paragraphId: single.id, orderPath: db.ui.focusState?.orderPath }))
  else if (cut) system.dispatch(event('block-replace', { backwards: true, force: true }))
}

/**
 * Numbers of footnotes and what cites a source aren't in the text that shows them: others get them written out, with what
 * the footnotes say below.
 */
function writeObjects(db: AppDb, line: Paragraph, data: DataTransfer): void {
  const { field, offset = 0, length } = db.ui.focusState ?? {}
  const text = richTextOf(line, field)
  const content = text && offset !== 'end' ? subRichText(text, offset, length) : emptyRichText
  const { document } = db
  if (!document || !content.ranges?.some(({ attrs }) => attrs.footnote || attrs.citation)) return
  const page = new DOMParser().parseFromString(data.getData('text/html'), 'text/html')
  for (const cited of page.querySelectorAll<HTMLElement>('.cited[data-target]')) {
    const sign = newParagraph('general', { content: citationText({ sourceId: cited.dataset['target']! }) })
    cited.innerHTML = wordsToHtml(withCitations(document, sign).content!)
  }
  writePiece(data, page.body.innerHTML, page.body.textContent || data.getData('text/plain'))
  const piece = asRead(db, newParagraph('general', { content }))
  const footnotes = footnotesIn(db, [piece])
  data.setData('text/plain', pieceToPlainText(document, [piece]))
  data.setData('text/html', paragraphsToHtml([piece], { footnotes }))
}

/** A piece of a line says what that line is. The field's own copy has cleared and filled the clipboard by then. */
function nameElement({ db }: System, { clipboardData, target }: ClipboardEvent): void {
  const { paragraphId, field = '' } = db.ui.focusState ?? {}
  const line = paragraphById(db, paragraphId)
  if (!line || !(target instanceof Element && target.closest('.field-text'))) return
  if (!clipboardData) return
  writeObjects(db, line, clipboardData)
  clipboardData.setData(kindType, kindOfText(line, field))
  const footnotes = footnotesIn(db, [line])
  if (footnotes.length) clipboardData.setData(footnotesType, writeFootnotes(footnotes))
}

export function listenToCopies(system: System): void {
  for (const type of ['copy', 'cut'] as const) document.addEventListener(type, (event) => nameElement(system, event))
  document.addEventListener('copy', (event) => copySelection(system, event, false), true)
  document.addEventListener('cut', (event) => copySelection(system, event, true), true)
}
