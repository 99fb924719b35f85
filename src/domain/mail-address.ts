/** An address as its mailbox reads it: without blanks around it, and without signs that nobody sees. */
export const plainMailAddress = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/\p{Default_Ignorable_Code_Point}/gu, '')
    .trim()

/**
 * One "@", a dot behind it, and no sign by which a mail program would read something else than the whole as the address,
 * such as in "x<other@example.org>", or another address than people do.
 */
export const isMailAddress = (text: string | undefined): text is string =>
  text !== undefined &&
  text === plainMailAddress(text) &&
  /^[^\s\p{C}@,;:<>()[\]\\"]+@[^\s\p{C}@,;:<>()[\]\\".。]+(?:\.[^\s\p{C}@,;:<>()[\]\\".。]+)+$/u.test(text)

/** Letters that may only look like those of somebody's address: others than Latin ones among these. */
export const strangeLettersIn = (address: string): string[] =>
  /\p{Script=Latin}/u.test(address) ? [...new Set(address.match(/(?!\p{Script=Latin})\p{L}/gu))] : []
