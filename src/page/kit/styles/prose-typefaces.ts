const styles = ['400', '400 italic', '700', '700 italic']

/** Their style sheets, for whom they are installed; the editor for screenplays never asks for them. */
const sheets = import.meta.glob(
  '../../../../node_modules/@fontsource/{inter,pt-serif}/{400,700,400-italic,700-italic}.css',
)

/** Prose is set in letters that differ in width. They are there before the first line is drawn. */
export async function loadProseTypefaces(): Promise<void> {
  await Promise.all(Object.values(sheets).map((load) => load()))
  await Promise.all(styles.map((style) => document.fonts.load(`${style} 16px Inter`)))
}
