/** A language as its readers call it. */
export const languageName = (code: string): string =>
  new Intl.DisplayNames(undefined, { type: 'language', fallback: 'code' }).of(code) ?? code
