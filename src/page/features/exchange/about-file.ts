import { decodeText, isFinalDraft, readTitleBlock, type TitleBlock, titleFromFileName } from '#domain/exchange'
import { isForServer, isTooLarge } from './import-file'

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
