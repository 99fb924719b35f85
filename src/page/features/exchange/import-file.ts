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
