/** What Windows' Latin has where others have control characters; five places are empty. */
const windowsSigns = '€\0‚ƒ„…†‡ˆ‰Š‹Œ\0Ž\0\0‘’“”•–—˜™š›œ\0žŸ'

/** Node's own decoder takes "windows-1252" for Latin 1, which has no dashes, quotes and no euro. */
const decodeWindows = (bytes: Uint8Array): string =>
  new TextDecoder('latin1')
    .decode(bytes)
    .replace(/[\x80-\x9f]/g, (sign) => windowsSigns[sign.charCodeAt(0) - 0x80]!.replace('\0', '\uFFFD'))

function decode(bytes: Uint8Array, isCut: boolean): string {
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: isCut })
  } catch {
    return decodeWindows(bytes)
  }
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what tells a picture from a text
const controls = /[\0-\x08\x0e-\x1f\x7f]/g

/** A stray control character comes from an old program; one in a hundred is no text. */
const isText = (text: string) => (text.match(controls)?.length ?? 0) <= text.length / 100

/**
 * The words of a text file, whatever program wrote it: what isn't UTF-8 is nearly always Windows' Latin. Nothing for a
 * file that is no text. `isCut` says that it is only the beginning of one.
 */
export function decodeText(bytes: Uint8Array, { isCut = false } = {}): string | undefined {
  const text = decode(bytes, isCut)
  return isText(text) ? text.replace(controls, '').replace(/\r\n?/g, '\n') : undefined
}

/** Whatever the file is called: other programs give scripts the endings of their own. */
export const isFinalDraft = (text: string): boolean =>
  /^\uFEFF?\s*(?:<\?[^>]*>\s*|<!--(?:(?!-->)[\s\S])*-->\s*)*<FinalDraft[\s>]/.test(text.slice(0, 2000))
