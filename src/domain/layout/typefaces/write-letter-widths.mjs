/**
 * Reads how wide the letters of the proportional typefaces are, and writes letter-widths.ts and gothic.ts.
 *
 *   node src/domain/layout/typefaces/write-letter-widths.mjs
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import * as fontkit from 'fontkit'

const require = createRequire(import.meta.url)

/** As settings and style sheets call them → the package that has them. */
const typefaces = { Inter: 'inter' }
const styles = { regular: '400-normal', italic: '400-italic', bold: '700-normal', boldItalic: '700-italic' }

/** Letters whose widths are written down; an accented one that isn't here is as wide as its letter. */
const letterRanges = [
  [0x20, 0x7e],
  [0xa0, 0xff],
  [0x131, 0x131],
  [0x141, 0x142],
  [0x152, 0x153],
  [0x2013, 0x2026],
  [0x20ac, 0x20ac],
  [0x391, 0x3c9],
  [0x410, 0x44f],
]
const letters = letterRanges.flatMap(([first, last]) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index),
)

const filesOf = (name) => join(dirname(require.resolve(`${name}/package.json`)), 'files')

function fontsOf(name, style) {
  const folder = filesOf(`@fontsource/${name}`)
  return ['latin', 'latin-ext', 'greek', 'cyrillic'].flatMap((group) => {
    try {
      return fontkit.create(readFileSync(join(folder, `${name}-${group}-${style}.woff`)))
    } catch {
      return []
    }
  })
}

/** One file holds all weights. */
const gothicFonts = (wght) =>
  ['latin', 'latin-ext'].map((group) =>
    fontkit
      .create(readFileSync(join(filesOf('@fontsource-variable/public-sans'), `public-sans-${group}-wght-normal.woff2`)))
      .getVariation({ wght }),
  )

function widthsOf(fonts, { evenFigures = false } = {}) {
  const widthOf = (letter) => {
    const font = fonts.find((own) => own.hasGlyphForCodePoint(letter))
    if (!font) return 0
    // What stands between figures changes with them.
    const { advanceWidth } = evenFigures
      ? font.layout(String.fromCodePoint(letter), { tnum: true })
      : font.glyphForCodePoint(letter)
    return Math.round((1000 * advanceWidth) / font.unitsPerEm)
  }
  return letters.map(widthOf)
}

/** What the page loads first is small: of the other styles it gets how they differ, which is often not at all. */
const differences = (widths, regular) => widths.map((width, index) => width - regular[index] || '').join(' ')

const tables = Object.entries(typefaces).map(([typeface, name]) => {
  const regular = widthsOf(fontsOf(name, styles.regular))
  const rows = Object.entries(styles).map(([style, file]) => {
    const widths = style === 'regular' ? regular.join(' ') : differences(widthsOf(fontsOf(name, file)), regular)
    return `    ${style}: '${widths}',`
  })
  return `  ${typeface}: {\n${rows.join('\n')}\n  },`
})

writeFileSync(
  new URL('letter-widths.ts', import.meta.url),
  `/** Written by write-letter-widths.mjs. */

export const letterRanges = ${JSON.stringify(letterRanges)} as const

/**
 * Thousandths of the font size, in the order of the ranges; 0 where the typeface lacks the letter. Of the other styles
 * stands by how much they differ from the regular one.
 */
export const letterWidths = {
${tables.join('\n')}
}
`,
)

const gothic = widthsOf(gothicFonts(400), { evenFigures: true })
writeFileSync(
  new URL('gothic.ts', import.meta.url),
  `/** Written by write-letter-widths.mjs. */

import type { LetterWidths } from './letter-width'

/** Public Sans, in which paperwork says what its readers didn't write. On paper it has no italics, and all figures are as wide. */
export const gothic: LetterWidths = {
  regular:
    '${gothic.join(' ')}',
  bold: '${differences(widthsOf(gothicFonts(600), { evenFigures: true }), gothic)}',
}
`,
)
