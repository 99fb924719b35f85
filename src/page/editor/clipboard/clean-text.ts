/** Signs between letters that nobody sees: places to break a word, turned directions, halves of a character. */
const invisible = /[\u00ad\u200b\u2060\ufeff\u202a-\u202e\u2066-\u2069]|\p{Surrogate}/gu
const lineBreaks = /\r\n?|\u2028|\u2029|\v|\f/g
const blanks = /[\t\u00a0\u1680\u2000-\u200a\u202f\u205f\u3000]/g
const controls = /[^\P{Cc}\n\t]/gu

/** Pasted text with plain blanks and line breaks, and without what can't be seen. Only in rows of tables tabs count. */
export const cleanText = (text: string, { withTabs = false } = {}): string =>
  text
    .replace(lineBreaks, '\n')
    .replace(blanks, (blank) => (withTabs && blank === '\t' ? blank : ' '))
    .replace(invisible, '')
    .replace(controls, '')
    .normalize('NFC')
