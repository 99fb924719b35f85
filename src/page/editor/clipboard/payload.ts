import type { Paragraph } from '#domain/document'
import type { Topic } from '#page/core'
import { decode, encode } from '#protocol'
import { matches } from '#protocol/shape'
import { paragraphOp } from '#protocol/shapes/operations'

/** What the clipboard holds beside text when whole paragraphs were copied. */
export interface ClipboardPayload {
  /** Where they were copied from. */
  topic: Topic
  paragraphs: readonly Paragraph[]
  /** What the footnotes in them say. */
  footnotes?: readonly Paragraph[]
  /** The end of a line was selected, too: even a single paragraph doesn't run on in the text that it is pasted into. */
  ownLine?: boolean
}

export const payloadType = 'application/velmora'
/** The element of a line whose text alone was copied. */
export const kindType = 'velmora/kind'

/** What the footnotes in a piece of a line say. */
export const footnotesType = 'velmora/footnotes'

/** A piece of a line as its field has it; others get it as it is read. */
const pieceType = 'velmora/piece'

export const writePiece = (data: DataTransfer, html: string, text: string): void =>
  data.setData(pieceType, encode([html, text]))

/** What was copied, for our own fields. */
export function ownCopy(data: DataTransfer): Pick<DataTransfer, 'getData'> {
  try {
    const piece = decode(data.getData(pieceType)) as unknown
    if (!Array.isArray(piece) || !piece.every((part) => typeof part === 'string')) return data
    const [html = '', text = ''] = piece
    return { getData: (type) => (type === 'text/html' ? html : type === 'text/plain' ? text : data.getData(type)) }
  } catch {
    return data
  }
}

export const writePayload = (payload: ClipboardPayload): string => encode(payload)
export const writeFootnotes = (footnotes: readonly Paragraph[]): string => encode(footnotes)

const areParagraphs = (value: unknown): value is readonly Paragraph[] =>
  matches(paragraphOp, ['insert-paragraphs-after', { paragraphs: value }])

export function readFootnotes(text: string): readonly Paragraph[] {
  try {
    const footnotes = text ? decode(text) : []
    return areParagraphs(footnotes) ? footnotes : []
  } catch {
    return []
  }
}

/** Any page can fill this type of the clipboard, so nothing is taken on trust. Nothing when it isn't what it should be. */
export function readPayload(text: string): ClipboardPayload | undefined {
  try {
    const { topic, paragraphs, footnotes = [], ownLine } = decode(text) as Partial<ClipboardPayload>
    const isSound = Array.isArray(topic) && areParagraphs(paragraphs) && areParagraphs(footnotes)
    return isSound && paragraphs.length ? { topic, paragraphs, footnotes, ownLine: ownLine === true } : undefined
  } catch {
    return undefined
  }
}
