/** Endings of files that can become a script. */
export const importExtensions = ['fountain', 'txt', 'docx', 'fdx', 'pdf', 'edn']

export const canImport = (fileName: string): boolean =>
  importExtensions.some((extension) => fileName.toLowerCase().endsWith(`.${extension}`))

/** "my_first_script.draft.fdx" → "My First Script.draft" */
export const titleFromFileName = (fileName: string): string =>
  fileName
    .replace(/\.[^.]*$/, '')
    .split(/[\s_]+/)
    .filter(Boolean)
    .map((word) => word[0]!.toUpperCase() + word.slice(1))
    .join(' ')
