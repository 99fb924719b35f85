import { decodeText, isFinalDraft, readTitleBlock, type TitleBlock, titleFromFileName } from '#domain/exchange'
import type { Translate } from '#page/core'

/** Endings of the files that the server can read. */
export const importExtensions = ['fdx', 'fountain', 'txt', 'md', 'docx', 'pdf', 'zip']

/** ".fdx, .fountain, .txt or .md" */
export const importChoice = importExtensions
  .map((extension) => `.${extension}`)
  .join(', ')
  .replace(/, (?=[^,]*$)/, ' or ')

export const canImport = (fileName: string): boolean =>
  importExtensions.some((extension) => fileName.toLowerCase().endsWith(`.${extension}`))

/** No script comes near it, and the server takes nothing larger. */
const largestFile = 20 * 1024 * 1024

export const isTooLarge = ({ size }: File): boolean => size > largestFile
export const tooLargeText = (translate: Translate): string =>
  translate('import.too-large', 'This file is too large: files can have up to 20 MB.')

/** Only the server can open these. */
export const isForServer = (fileName: string): boolean => /\.(?:docx|pdf|zip)$/i.test(fileName)

/** What the first page of a file says. */
async function firstPageOf(file: File): Promise<TitleBlock> {
  if (isForServer(file.name) || isTooLarge(file)) return {}
  const beginning = decodeText(new Uint8Array(await file.slice(0, 10_000).arrayBuffer()), { isCut: true }) ?? ''
  const isFountain = /\.fountain$/i.test(file.name)
  if (!isFinalDraft(beginning)) return readTitleBlock(beginning, { isFountain }).block
  const reader = await import('#domain/exchange/final-draft').catch(() => undefined)
  return reader?.titlePageIn(decodeText(new Uint8Array(await file.arrayBuffer())) ?? '') ?? {}
}

/** Title and writer as the file itself has them; without any, its name says what it is called. */
export async function aboutFile(file: File): Promise<{ title: string; writtenBy?: string }> {
  const { title, author } = await firstPageOf(file)
  const line = (text: string) => text.replaceAll('\n', ' ')
  return {
    title: title ? line(title.text) : titleFromFileName(file.name),
    ...(author && { writtenBy: line(author.text) }),
  }
}
