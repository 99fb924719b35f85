/** "my_first_script.draft.txt" → "My First Script.draft"; a name without "_" was written for people. */
export function titleFromFileName(fileName: string): string {
  const name = fileName.replace(/\.[^.]*$/, '').trim()
  if (!name.includes('_')) return name
  return name
    .split(/[\s_]+/)
    .filter(Boolean)
    .map((word) => word[0]!.toUpperCase() + word.slice(1))
    .join(' ')
}
