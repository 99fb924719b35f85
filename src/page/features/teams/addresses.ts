import { decodeText } from '#domain/exchange'

const separators = /[\s;,]+/

/** The addresses of a list, however they are parted. */
export const splitAddresses = (text: string): string[] => text.split(separators).filter(Boolean)

const cellEnds = /[;,\t]/

/**
 * Files come from address books and tables, with names, headings and quotation marks: only what may be an address stays.
 * One without an "@" may be misspelt, so it is for the server to say.
 */
export const addressesIn = (text: string): string =>
  text
    .split('\n')
    .flatMap((line) => {
      const cells = line.split(cellEnds).map((cell) => /<([^<>]*)>/.exec(cell)?.[1] ?? cell)
      const words = cells.map((cell) => cell.replace(/["']|\bmailto:/gi, '').trim()).filter(Boolean)
      const addresses = words.flatMap((cell) => cell.split(/\s+/).filter((word) => word.includes('@')))
      return addresses.length > 0 ? addresses : words.filter((cell) => /^\S+\.\S+$/.test(cell))
    })
    .join('\n')

/** The addresses of some files, in the files' order. */
export async function readAddressFiles(files: readonly File[]): Promise<string> {
  const texts = await Promise.all(files.map(async (file) => decodeText(new Uint8Array(await file.arrayBuffer()))))
  return addressesIn(texts.filter((text) => text !== undefined).join('\n'))
}
