/*
 * Checks the element tables and what is built on them: menu entries, shortcut keys, the kind that
 * Enter starts and the format of a document, along with titles, word counts, colours and title
 * case. Expected values are written out as literals, so a changed row in a table shows up here as
 * a failing test. Kinds without a row, such as `my-kind`, run through several tests to pin what a
 * writer's own elements get.
 */
import { describe, expect, test } from 'vitest'
import { paletteColor } from './colors'
import { buildDocumentFormat, documentEdition } from './document-format'
import { elementTables, proseElementTable } from './element-tables'
import { capsKinds, elementList, elementShortcuts, nextElement } from './elements'
import { documentTitle } from './title'
import { titleCase } from './title-case'
import { textWords } from './words'

test('a menu entry has only what its kind has', () => {
  expect(elementList(['dual', 'action', 'my-kind'])).toEqual([
    { kind: 'dual', label: 'Dual Dialogue', shortLabel: 'Dual' },
    { kind: 'action', label: 'Action', digit: 2, letter: 'a' },
    { kind: 'my-kind' },
  ])
  // A set spreads in insertion order, so this also pins the order of the rows in the screenplay
  // table.
  expect([...capsKinds]).toEqual(['scene', 'character', 'shot', 'transition', 'start-act', 'end-act'])
})

// `undefined` picks the default television kinds, which is why the act kinds have keys here. The
// writer's `e` is laid over the built-in letters and takes nothing away, so `d` and `e` both
// choose dialogue.
test("a writer's own shortcuts win over the built-in ones", () => {
  const { digits, letters } = elementShortcuts(undefined, { letters: { e: 'dialogue' } })
  expect(digits['9']).toBe('end-act')
  expect(letters).toMatchObject({ e: 'dialogue', n: 'start-act', d: 'dialogue' })
  expect(letters['9']).toBeUndefined()
})

test('Enter always has a kind to start', () => {
  for (const kind of [...Object.keys(elementTables), 'my-kind']) {
    expect(elementTables[nextElement(kind, 'velmorapro')]).toBeDefined()
    // Kinds such as `list` start themselves in either edition, so only `image` is asked under its
    // own name. Its table entry is `general`, which a screenplay turns into `action`; `my-kind`
    // has no entry and gets `action` as the fallback.
    expect(proseElementTable).not.toHaveProperty(nextElement(kind === 'image' ? kind : 'my-kind', 'velmorapro'))
    expect(elementTables[nextElement(kind, 'quorvel')]).toBeDefined()
  }
  expect(nextElement('dialogue', 'velmorapro')).toBe('character')
  expect(nextElement('dialogue', 'velmorapro', { dialogue: 'action' })).toBe('action')
  expect(nextElement('image', 'quorvel')).toBe('general')
})

describe('the format of a document', () => {
  test('gives every element what it lacks from the page', () => {
    const { page, elements } = buildDocumentFormat('velmorapro', {})
    expect(page).toEqual({ lines: 54, width: 60, align: 'left', marginLeft: 15 })
    expect(elements.action).toMatchObject({ width: 60, align: 'left', label: 'Action' })
    expect(elements.dialogue).toMatchObject({ width: 35, align: 'left' })
    expect(elements.transition).toMatchObject({ width: 56, align: 'right' })
  })

  test('of prose has wider pages and no screenplay elements', () => {
    const { page, elements } = buildDocumentFormat('quorvel', {})
    expect(page).toMatchObject({ width: 65, marginLeft: 10 })
    expect(elements.general?.width).toBe(65)
    expect(elements.scene).toBeUndefined()
  })

  test("follows the document's settings and the writer's own elements", () => {
    const { elements, breakMidSentence } = buildDocumentFormat('velmorapro', {
      format: { page: { width: 70 }, elements: { scene: { bold: true } }, breakMidSentence: true },
      customElements: { lyrics: { bold: true } },
    })
    // Action has no width of its own and follows the page to 70, while character stays at 38.
    expect(elements.action?.width).toBe(70)
    expect(elements.character?.width).toBe(38)
    // Settings for an element are laid over its built-in format: bold is added, capitals and
    // spacing stay.
    expect(elements.scene).toMatchObject({ bold: true, caps: true, spaceBefore: 1 })
    expect(elements.lyrics).toMatchObject({ bold: true, spaceBefore: 1, indent: 0, keep: true, caps: false })
    expect(breakMidSentence).toBe(true)
  })

  test('one paragraph of prose makes it a prose document, an image does not', () => {
    // Each kind doubles as the paragraph's id, so a kind can be given only once per call.
    const edition = (...kinds: string[]) =>
      documentEdition({
        order: kinds,
        paragraphs: Object.fromEntries(kinds.map((kind) => [kind, { id: kind, kind }])),
      })
    expect(edition('scene', 'image')).toBe('velmorapro')
    expect(edition('scene', 'heading-1')).toBe('quorvel')
  })
})

// A title of blanks counts as none. In the last row the subtitle repeats the owner's title, and
// the name says it once.
test.each([
  [{ title: 'Pilot', subtitle: 'Draft 2' }, {}, 'Pilot – Draft 2'],
  [{ title: 'Pilot', subtitle: 'Draft 2' }, { withSubtitle: false }, 'Pilot'],
  [{ title: ' ' }, {}, 'Untitled'],
  [{ ownerTitle: 'Pilot', settings: { schedule: true } } as const, {}, 'Schedule of Pilot'],
  [{ ownerTitle: 'Pilot', settings: { schedule: true } } as const, { showOwner: false }, 'Schedule'],
  [{ subtitle: 'Pilot', ownerTitle: 'Pilot', settings: { schedule: true } } as const, {}, 'Schedule of Pilot'],
])('%j with %j is called %s', (item, options, title) => expect(documentTitle(item, options)).toBe(title))

test('words are counted as people count them', () => {
  // An apostrophe or hyphen inside a word holds it together, one at the end falls away, and the
  // degree sign splits `n°5` in two.
  expect(textWords("Don't panic – it's a X-ray, n°5. Über 2'")).toEqual([
    "Don't",
    'panic',
    "it's",
    'a',
    'X-ray',
    'n',
    '5',
    'Über',
    '2',
  ])
  expect(textWords('')).toEqual([])
})

test('the palette is the published one, the accent that of the edition', () => {
  expect(
    ['lime', 'orange', 'yellow', 'green', 'red', 'blue', 'teal', 'gray'].map((name) => paletteColor(name)),
  ).toEqual(['#94d82d', '#ff922b', '#fcc419', '#51cf66', '#ff6b6b', '#339af0', '#20c997', '#adb5bd'])
  expect(paletteColor('purple')).toBe(paletteColor('violet'))
  // In the second edition the accent equals the yellow of the list above.
  expect([paletteColor('primary'), paletteColor('primary', 50, 'quorvel')]).toEqual(['#4C1BB8', '#fcc419'])
  expect(paletteColor('no such colour')).toBeUndefined()
})

// Small words such as `la` go lower only in the middle: `Le` opens a name and `Les` closes one.
// The last row spells É as a letter plus a combining accent, after which the G must not count as
// the start of a word.
test.each([
  ["VOITURE D'ANNA", "Voiture d'Anna"],
  ['CUISINE DE LA VIEILLE MAISON', 'Cuisine de la Vieille Maison'],
  ['LE GARDIEN', 'Le Gardien'],
  ["O'BRIEN'S BAR", "O'Brien's Bar"],
  ['UNCLE LES', 'Uncle Les'],
  ['E\u0301GLISE', 'E\u0301glise'],
])('%s stands in lists as %s', (text, name) => expect(titleCase(text)).toBe(name))
