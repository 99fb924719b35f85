import { decodeText, readTitleBlock, type TitleBlock } from '#domain/exchange'

/** Endings of the files that the server can read. */
export const importExtensions = ['fdx', 'fountain', 'txt', 'md']

/** ".fdx, .fountain, .txt or .md" */
export const importChoice = importExtensions
  .map((extension) => `.${extension}`)
  .join(', ')
  .replace(/, (?=[^,]*$)/, ' or ')

export const canImport = (fileName: string): boolean =>
  importExtensions.some((extension) => fileName.toLowerCase().endsWith(`.${extension}`))

/** "my_first_script.draft.txt" → "My First Script.draft" */
export const titleFromFileName = (fileName: string): string =>
  fileName
    .replace(/\.[^.]*$/, '')
    .split(/[\s_]+/)
    .filter(Boolean)
    .map((word) => word[0]!.toUpperCase() + word.slice(1))
    .join(' ')

/** What the first page of a file says. */
async function firstPageOf(file: File): Promise<TitleBlock> {
  if (!file.name.toLowerCase().endsWith('.fdx')) {
    const beginning = new Uint8Array(await file.slice(0, 10_000).arrayBuffer())
    return readTitleBlock(decodeText(beginning, { isCut: true }) ?? '').block
  }
  const { titlePageIn } = await import('#domain/exchange/final-draft')
  return titlePageIn(await file.text())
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
