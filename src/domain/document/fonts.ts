/** Typefaces that a script can be shown in, by the names that settings keep. */
export const scriptFonts = ['soehne-mono', 'Inter', 'ptserif'] as const

/** Zoom level → font size of the page in px. Level 1 is 16 px, each level a third of 4 px more. */
export const zoomFontSizes: Readonly<Record<string, number>> = {
  '-5': 8,
  '-4': 9.3333333,
  '-3': 10.6666666,
  '-2': 12,
  '-1': 13.3333333,
  '0': 14.6666666,
  '1': 16,
  '2': 17.3333333,
  '3': 18.6666666,
  '4': 20,
  '5': 21.3333333,
  '6': 22.6666666,
  '7': 24,
  '8': 25.3333333,
}
