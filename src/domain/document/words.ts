const word = /[\p{L}\d'’‘-]+[\p{L}\d]|[\p{L}\d]/gu

/** The words of a text. Every word count of the application is the length of this list. */
export const textWords = (text: string): string[] => text.match(word) ?? []

/** Whether a line closes a sentence, blanks behind it or not. */
export const endsSentence = (line: string): boolean => /[.?!]\s*$/.test(line)
