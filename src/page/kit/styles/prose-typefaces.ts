const styles = ['400', '400 italic', '700', '700 italic']

/**
 * Prose is set in letters that differ in width. They are there before the first line is drawn; the editor for
 * screenplays never asks for them.
 */
export async function loadProseTypefaces(): Promise<void> {
  await import('./prose-typefaces.css')
  await Promise.all(styles.map((style) => document.fonts.load(`${style} 16px Inter`)))
}
