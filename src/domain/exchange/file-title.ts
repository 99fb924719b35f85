/** "my_first_script.draft.txt" → "My First Script.draft" */
export const titleFromFileName = (fileName: string): string =>
  fileName
    .replace(/\.[^.]*$/, '')
    .split(/[\s_]+/)
    .filter(Boolean)
    .map((word) => word[0]!.toUpperCase() + word.slice(1))
    .join(' ')
