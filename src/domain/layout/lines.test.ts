/*
 * Checks how paragraphs are cut into lines, both where characters are counted and where letters
 * have widths of their own. The screenplay format counts characters, while the prose format brings
 * a typeface and goes through the measured path unless a test takes the typeface away. Texts are
 * built to exact lengths, so that one character more or less decides where a line ends.
 */
import { describe, expect, test } from 'vitest'
import { buildDocumentFormat, type Paragraph, type RichText, type TextRange } from '#domain/document'
import type { LayoutFormat } from './layout-format'
import { layoutWidth, lines, partLines } from './lines'

const screenplay: LayoutFormat = buildDocumentFormat('velmorapro', {})
const prose: LayoutFormat = buildDocumentFormat('quorvel', {})
const paragraph = (kind: string, text = '', fields: Partial<Paragraph> = {}): Paragraph => ({
  id: 'p',
  kind,
  content: { text },
  ...fields,
})
const words = (count: number) => Array(count).fill('word').join(' ')

describe('the width of a line', () => {
  // The list loses its indent once per level, 61 - 2 × 3 = 55. In the narrow window the indent of
  // dialogue is taken from the 40 characters, which leaves 30 whatever width the format gives.
  test.each([
    ['that of the kind', paragraph('dialogue'), screenplay, 35],
    ["the paragraph's own", paragraph('dialogue', '', { format: { width: 20 } }), screenplay, 20],
    ['that of the page', paragraph('action'), screenplay, 60],
    ['the whole page for large headings', paragraph('heading-1'), prose, 65],
    ['less for each level of a list', paragraph('list', '', { listLevel: 2 }), prose, 61 - 6],
    ['what a narrow window leaves', paragraph('dialogue'), { ...screenplay, measure: { textWidth: 40 } }, 30],
  ] as const)('is %s', (_, own, format, width) => expect(layoutWidth(own, format)).toBe(width))
})

// With both brackets the first text has 25 characters and just fits; the 26th brings a second
// line.
test('a parenthetical hangs out by its bracket', () => {
  expect(lines(paragraph('parens', `(${'x'.repeat(11)} ${'x'.repeat(11)})`), screenplay)).toHaveLength(1)
  expect(lines(paragraph('parens', `(${'x'.repeat(11)} ${'x'.repeat(12)})`), screenplay)).toHaveLength(2)
})

test('two columns take as many lines as the longer one', () => {
  const [anna, bo] = [{ text: 'Anna' }, { text: 'Bo' }]
  const dual = paragraph('dual', 'One.\nTwo.', {
    character: anna,
    rightCharacter: bo,
    rightContent: { text: words(20) },
  })
  // A column holds 28 characters: five words take 24, a sixth would make 29. The right side thus
  // has a cue and four lines against three lines on the left.
  expect(lines(dual, screenplay)).toEqual(['Bo', ...Array(3).fill(`${words(5)} `), words(5)])
  expect(lines({ ...dual, rightContent: { text: 'No.' } }, screenplay)).toEqual(['Anna', 'One.\n', 'Two.'])
  // Cues have 20 characters, 8 fewer than the text below them, so this name breaks before its
  // fourth word.
  const keeper = { text: "The old lighthouse keeper's son" }
  expect(lines({ ...dual, character: keeper, rightContent: anna }, screenplay).slice(0, 3)).toEqual([
    'The old lighthouse ',
    "keeper's son",
    'One.\n',
  ])
  // Six words are 29 characters, one too many for a column, although the other side is empty.
  expect(lines(paragraph('advert', words(6), { rightContent: { text: '' } }), screenplay)).toHaveLength(2)
})

describe('places in the lines are places in the text', () => {
  const note = (start: number) => ({ start, end: start + 1, attrs: { footnote: 'note' } })

  test('with footnotes, whose labels take their room', () => {
    const text = `${'a'.repeat(30)}* ${'b'.repeat(33)} c`
    const own = paragraph('general', '', { content: { text, ranges: [note(30)] } })
    // Without a typeface each character counts as one, so the text up to the last b fills exactly
    // 65.
    const counted = { ...prose, typeface: undefined }
    expect(lines(own, counted)).toEqual([`${'a'.repeat(30)}* ${'b'.repeat(33)} `, 'c'])
    // The label is one character wider than its mark, which makes 66 and pushes the b's down. The
    // returned lines still hold the single mark.
    const labelled = { ...counted, footnoteLabels: { note: '12' } }
    expect(lines(own, labelled)).toEqual([`${'a'.repeat(30)}* `, `${'b'.repeat(33)} c`])
  })

  test('for a piece of the text', () => {
    const own = paragraph('parens', `(${words(12)})`)
    expect(partLines(own, screenplay, 0, 11)).toEqual(['(word word '])
    // The second piece starts inside the text and gets no first indent, yet no character is lost
    // or doubled at the cut.
    expect([...partLines(own, screenplay, 0, 11), ...partLines(own, screenplay, 11)].join('')).toBe(`(${words(12)})`)
  })
})

describe('letters that differ in width', () => {
  const layOut = (content: RichText, format: Partial<LayoutFormat> = {}) =>
    lines(paragraph('general', '', { content }), { ...prose, ...format })
  const bold = (start: number, end: number): TextRange => ({ start, end, attrs: { b: true } })

  test('fill a line by their own width', () => {
    expect(layOut({ text: 'i'.repeat(140) })).toHaveLength(1)
    // These are only 61 characters, fewer than the 65 of the page, but too wide; the 140 narrow
    // ones above fit.
    expect(layOut({ text: `${'m'.repeat(30)} ${'m'.repeat(30)}` })).toHaveLength(2)
    expect(layOut({ text: 'a\nb' })).toEqual(['a\n', 'b'])
  })

  test('take more room in bold, which cuts no word', () => {
    const text = (count: number) => `${'illi '.repeat(count)}illiilli`
    const full = text(29)
    expect(layOut({ text: full })).toHaveLength(1)
    expect(layOut({ text: full, ranges: [bold(0, full.length)] })).toHaveLength(2)
    const longer = text(30)
    // Bold begins in the middle of the last word. Widths are added up over whole words, so the
    // word moves down undivided.
    expect(layOut({ text: longer, ranges: [bold(longer.length - 4, longer.length)] }).at(-1)).toBe('illiilli')
  })

  test('are wider in a heading, and begin later where the first line stands in', () => {
    const heading = paragraph('heading-1', words(15))
    expect(lines(heading, prose)).toHaveLength(2)
    // With a typeface the indent is in centimetres: 5 / 2.54 × 10 is nearly 20 characters off the
    // first line.
    const indented = { ...prose, elements: { ...prose.elements, general: { firstIndent: 5, width: 65 } } }
    expect(layOut({ text: words(13) }, indented)).toHaveLength(2)
  })
})
