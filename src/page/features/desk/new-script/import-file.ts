/** Endings of the files that the server can read. */
export const importExtensions = ['fountain', 'txt', 'md']

/** ".fountain, .txt or .md" */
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
