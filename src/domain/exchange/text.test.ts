/*
 * Checks that Fountain scripts and prose become paragraphs and that paragraphs become text again.
 * Small fixed cases come first: a text is read, or a list of paragraphs is written, and the result
 * is compared with a literal. The last group draws random paragraph lists with fast-check, writes
 * them and expects the reader to return the same list. There a script takes two ways: text for
 * pasting goes through textToParagraphs, the other export through fountainToParagraphs.
 */
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { newParagraph } from '#domain/document/builders'
import { capsKinds } from '#domain/document/elements'
import { formatSceneNumber, parseSceneNumber } from '#domain/document/scene-number'
import type { ElementFormat, Paragraph, RichText } from '#domain/document/types'
import { fountainToParagraphs } from './fountain-reader'
import { textToParagraphs } from './text-reader'
import { writeParagraphs } from './text-writer'

/**
 * Keeps kind and text and drops ranges and format, so marks such as "@" show that they were read
 * by being absent. Without a default kind, a line that is nothing else comes back as an action.
 */
const kindsOf = (text: string, defaultKind?: string) =>
  textToParagraphs(text, { defaultKind }).map(({ kind, content }) => `${kind}: ${content?.text}`)

describe('reading a script', () => {
  // Each line is read alone and must give exactly one paragraph. Neighbouring cases mark the
  // borders: "INT." opens a scene but "INTERIOR" is a shot, and "Dissolve to:" is a transition
  // while "Fade in:" stays action.
  test.each([
    ['INT. HOUSE - DAY', 'scene: INT. HOUSE - DAY'],
    ['ext. street', 'scene: ext. street'],
    ['I/E CAR', 'scene: I/E CAR'],
    ['EXT/INT. HOUSE', 'scene: EXT/INT. HOUSE'],
    ['12. INT HOUSE', 'scene: 12. INT HOUSE'],
    ['.FLASHBACK', 'scene: FLASHBACK'],
    ['INTERIOR', 'shot: INTERIOR'],
    ['Dissolve to:', 'transition: Dissolve to:'],
    ['> Burn to white.', 'transition: Burn to white.'],
    ['Fade in:', 'action: Fade in:'],
    ['>The End<', 'action: The End'],
    ['!>THE END<', 'action: THE END'],
    ['!BANG', 'action: BANG'],
    ['他走了。', 'action: 他走了。'],
    ['@McAVOY', 'character: McAVOY'],
    ['(He waits.)', 'action: (He waits.)'],
  ])('%s', (line, expected) => expect(kindsOf(line)).toEqual([expected]))

  // toMatchObject ignores fields that aren't listed, but the array must still hold two scenes. The
  // omitted one keeps its number 4.
  test('what stands for an omitted scene is none', () =>
    expect(fountainToParagraphs('.OMITTED #4#\n\nINT. HALL #5#')).toMatchObject([
      { kind: 'scene', omitted: true, sceneNumber: { number: 4 } },
      { kind: 'scene', sceneNumber: { number: 5 } },
    ]))

  // The same form reads differently by position: "(beat)" right behind a cue is a parenthetical,
  // while "(She leaves.)" behind a blank line is action. The scene heading needs no blank line
  // before it.
  test('a speech goes on until a blank line', () =>
    expect(kindsOf('BOB\n(beat)\n\nANNA (O.S.)\nNo.\nNever!\n(then)\nCUT it.\n\n(She leaves.)\nINT. KITCHEN')).toEqual([
      'character: BOB',
      'parens: (beat)',
      'character: ANNA (O.S.)',
      'dialogue: No.',
      'dialogue: Never!',
      'parens: (then)',
      'dialogue: CUT it.',
      'action: (She leaves.)',
      'scene: INT. KITCHEN',
    ]))

  // With no blank line anywhere, the line in capitals has to end the speech above it.
  test('scripts that come without blank lines still have cues', () =>
    expect(kindsOf('BOB\nHello.\nANNA\nHi.')).toEqual([
      'character: BOB',
      'dialogue: Hello.',
      'character: ANNA',
      'dialogue: Hi.',
    ]))

  // "1987." equals its own upper case, so a check for capitals alone would make it a cue and
  // "Nobody knew." its speech.
  test('a year that ends a sentence is nobody’s name', () =>
    expect(textToParagraphs('In the summer of\n1987.\nNobody knew.').map(({ kind }) => kind)).not.toContain(
      'character',
    ))

  // The lines of one speech are joined by a line break into a single content. The empty object in
  // ranges matches whatever range is there, so this proves that "*No.*" gave one range, not which
  // mark it carries.
  test('a cue with "^" makes two speeches one paragraph', () =>
    expect(textToParagraphs('ANNA\n(low)\nGo.\n\nBEN ^\n*No.*\n\nThey stay.')).toMatchObject([
      {
        kind: 'dual',
        character: { text: 'ANNA' },
        content: { text: '(low)\nGo.' },
        rightCharacter: { text: 'BEN' },
        rightContent: { text: 'No.', ranges: [{}] },
      },
      { kind: 'action' },
    ]))
})

// "# " marks what was read as a numbered item. In the first case the numbers stand between
// paragraphs and stay in the text. In the second, 3 goes on from 2 across "And:", so it is still
// an item. In the third, 2 counts on past the nested bullet and the later 1 starts a new list.
test.each([
  [
    '1. Ines\n\nLate.\n\n2. The Gauge\n\nIt fell.\n\n3. The Keys',
    ['1. Ines', 'Late.', '2. The Gauge', 'It fell.', '3. The Keys'],
  ],
  ['1. a\n2. b\n\nAnd:\n\n3. c', ['# a', '# b', 'And:', '3. c']],
  ['1. a\n    - b\n2. c\n\nAnd:\n\n1. d', ['# a', 'b', '# c', 'And:', '# d']],
])('a number counts on while its list does, or is text: %j', (text, expected) =>
  expect(
    textToParagraphs(text, { defaultKind: 'general' }).map(
      ({ kind, content }) => (kind === 'list-numbered' ? '# ' : '') + content?.text,
    ),
  ).toEqual(expected),
)

// Levels follow from being deeper than the item above, not from a fixed width: 3 and 5 spaces give
// 1 and 2, and the outermost level is left undefined. An open box has no checked value instead of
// false. With 'general' as default, "INT. HOUSE" is plain text, and the backslash keeps "- h" from
// being a bullet.
test('reading prose', () =>
  expect(
    textToParagraphs('# **One**\n\n- a\n   - b\n     - c\n1. d\n- [x] e\n[] f\n> g\n\nINT. HOUSE\n\\- h\n\n* * *', {
      defaultKind: 'general',
    }).map(({ kind, content, listLevel, checked }) => [kind, content?.text, listLevel, checked]),
  ).toEqual([
    ['heading-1', 'One', undefined, undefined],
    ['list', 'a', undefined, undefined],
    ['list', 'b', 1, undefined],
    ['list', 'c', 2, undefined],
    ['list-numbered', 'd', undefined, undefined],
    ['list-check', 'e', undefined, true],
    ['list-check', 'f', undefined, undefined],
    ['quote', 'g', undefined, undefined],
    ['general', 'INT. HOUSE', undefined, undefined],
    ['general', '- h', undefined, undefined],
    ['general', '* * *', undefined, undefined],
  ]))

// A picture splits the paragraph around it. Its path is looked up in images, and inches become 72
// units each, so 2in by 1in gives [144, 72].
test('pictures stand by themselves, in the size that they have', () =>
  expect(
    textToParagraphs('See ![a cat](x/cat.png){width="2in" height="1in"} there ![](data:abc)', {
      images: { 'x/cat.png': 'y' },
    }),
  ).toMatchObject([
    { kind: 'action', content: { text: 'See' } },
    { kind: 'image', content: { text: 'a cat' }, imageSource: 'y', imageSize: [144, 72] },
    { kind: 'action', content: { text: 'there' } },
    { kind: 'image', content: { text: '' } },
  ]))

// The id "q" is looked up in quotations. The tag turns into quotation marks with a "*" behind them
// at offset 10, and the range from 10 to 11 makes that sign a footnote.
test('quotations keep their source as a footnote', () => {
  const source = '00000000-0000-4000-8000-000000000001'
  const [paragraph] = textToParagraphs('So <quotation id="q">it is</quotation>.', {
    defaultKind: 'general',
    quotations: { q: source },
  })
  expect(paragraph?.content).toEqual({
    text: 'So “it is”*.',
    ranges: [{ start: 10, end: 11, attrs: { footnote: source } }],
  })
})

const paragraph = (kind: string, text: string, fields: Partial<Paragraph> = {}) =>
  newParagraph(kind, { content: { text }, ...fields })

// Marks appear where the words alone would be read as something else: "Later" needs "." to be a
// scene and "Fade out." needs ">", while "Cut to:" is known by its ending. A new page becomes
// "===", which the act gets without asking for it.
test('a script as text', () =>
  expect(
    writeParagraphs([
      paragraph('scene', 'Int. House', { sceneNumber: parseSceneNumber('12A') }),
      paragraph('scene', 'Later', { format: { newPage: true } }),
      paragraph('action', 'THE END', { format: { align: 'center' } }),
      paragraph('character', 'Bob'),
      paragraph('parens', '(beat)'),
      paragraph('dialogue', 'No.'),
      paragraph('transition', 'Cut to:'),
      paragraph('transition', 'Fade out.'),
      paragraph('start-act', 'Act 2'),
    ]),
  ).toBe(`
INT. HOUSE #12A#

===

.LATER

>THE END<

BOB
(beat)
No.

CUT TO:

> FADE OUT.

===

>_ACT 2_<`))

// Numbers are counted while writing: the nested item starts at 1, the outer list goes on with 2
// behind it, and the bullet ends the count, so "d" is 1 again. Text that looks like an item gets a
// backslash to stay text.
test('prose as text', () =>
  expect(
    writeParagraphs([
      paragraph('heading-2', 'Two'),
      paragraph('list-numbered', 'a'),
      paragraph('list-numbered', 'b', { listLevel: 1 }),
      paragraph('list-numbered', 'a too'),
      paragraph('list', 'c'),
      paragraph('list-numbered', 'd'),
      paragraph('list-check', 'e'),
      paragraph('general', '1. f'),
    ]),
  ).toBe('\n## Two\n\n1. a\n    1. b\n2. a too\n- c\n1. d\n- [] e\n\n1\\. f'))

describe('what is exported comes back the same', () => {
  // Pieces that mean something in Fountain or Markdown, mixed with plain words, so that joined
  // texts often look like markup that they are not.
  const word = fc.constantFrom(
    ...[
      'a',
      'He',
      'BOB',
      'TO:',
      'INT.',
      'est',
      'FADE OUT.',
      '(beat)',
      '(',
      'x)',
      '!',
      '@b',
      '>',
      '<',
      '<i>',
      '.',
      '...',
      '5.',
      '#',
      '#7#',
      '中文',
      '-',
      '*',
      '_',
      '===',
      '[x]',
      '![a](b)',
      'ß',
      '~',
      '\\',
    ],
  )
  // Single spaces between words and none at the ends, so trimming can't change a text.
  const text = fc.array(word, { minLength: 1, maxLength: 4 }).map((words) => words.join(' '))
  // A mark covers the whole text or is absent; texts with a backslash are drawn without one.
  const marked = fc
    .tuple(text, fc.constantFrom({}, { b: true as const }, { i: true as const }, { u: true as const }))
    .map(
      ([text, attrs]): RichText =>
        Object.keys(attrs).length && !text.includes('\\')
          ? { text, ranges: [{ start: 0, end: text.length, attrs }] }
          : { text },
    )
  // Listing undefined twice gives two draws in five no format.
  const format = fc.constantFrom<ElementFormat | undefined>(
    undefined,
    undefined,
    { newPage: true },
    { align: 'center' },
    { align: 'center', newPage: true },
  )

  // Yields a list of one paragraph, so that single paragraphs and whole speeches can be flattened
  // alike in script.
  const one = (kind: string, content: fc.Arbitrary<RichText>, formats: typeof format = fc.constant(undefined)) =>
    fc.tuple(content, formats).map(([content, format]) => [newParagraph(kind, { content, ...(format && { format }) })])
  const plain = text.map((text): RichText => ({ text }))
  // Inner brackets are removed, leaving one outer pair: "(beat) x)" becomes "(beat x)".
  const speech = fc.array(
    fc.oneof(
      one('dialogue', marked, format),
      one(
        'parens',
        text.map((text) => ({ text: `(${text.replace(/[()]/g, '')})` })),
      ),
    ),
    { minLength: 1, maxLength: 3 },
  )
  // Two lines are joined without their ranges, whose offsets would no longer fit the second line;
  // a single line keeps its marks.
  const lines = fc
    .array(marked, { minLength: 1, maxLength: 2 })
    .map(([first, second]): RichText => (second ? { text: `${first!.text}\n${second.text}` } : first!))

  const heading = fc.tuple(plain, fc.constantFrom('', '12A', 'A7', 'two'), format).map(([content, number, format]) => [
    newParagraph('scene', {
      content,
      ...(number && { sceneNumber: parseSceneNumber(number) }),
      ...(format && { format }),
    }),
  ])
  // Dialogue and parentheticals are drawn only behind a cue, because without one "(He waits.)"
  // reads as action. A cue may also stand alone.
  const script = fc
    .array(
      fc.oneof(
        heading,
        one('action', marked, format),
        one('character', plain, format),
        fc.tuple(one('character', plain), speech).map(([cue, lines]) => [...cue, ...lines.flat()]),
        fc
          .record({ character: plain, content: lines, rightCharacter: plain, rightContent: lines })
          .map((fields) => [newParagraph('dual', fields)]),
        one('transition', plain),
        one('shot', fc.constantFrom({ text: 'Close on: Bob' }, { text: 'THE DOOR' })),
        one('start-act', plain),
        one('end-act', plain),
      ),
      { maxLength: 6 },
    )
    .map((blocks) => blocks.flat())

  // Brings both sides to a form that can be compared. Ids are dropped, and kinds written in
  // capitals are compared in upper case and without ranges, since "Bob" comes back as "BOB" and
  // "ß" as "SS". Scene numbers are compared as formatted text.
  const shown = ({ id, kind, content, sceneNumber, ...fields }: Paragraph) => ({
    ...fields,
    kind,
    content: capsKinds.has(kind) ? content?.text.toUpperCase() : content,
    ...(kind === 'dual' && {
      character: fields.character?.text.toUpperCase(),
      rightCharacter: fields.rightCharacter?.text.toUpperCase(),
    }),
    ...(sceneNumber && { sceneNumber: formatSceneNumber(sceneNumber) }),
  })

  // The fixed seed draws the same 1000 scripts on each run. The second argument of expect shows
  // the written text when a case fails.
  test('a script', () =>
    fc.assert(
      fc.property(script, (paragraphs) => {
        const written = writeParagraphs(paragraphs)
        const copied = writeParagraphs(paragraphs, { forPasting: true })
        expect(textToParagraphs(copied).map(shown), copied).toEqual(paragraphs.map(shown))
        expect(fountainToParagraphs(written).map(shown), written).toEqual(paragraphs.map(shown))
      }),
      { numRuns: 1000, seed: 1 },
    ))

  const inProse = (kind: string, fields: Partial<Paragraph> = {}) =>
    marked.map((content) => newParagraph(kind, { content, ...fields }))
  // Drawn apart from the rest, so that there is at most one title and it stands first.
  const title = fc.option(inProse('title'), { nil: undefined })
  // Nested items may come without an outer item above them, so their level has to survive by
  // itself.
  const prose = fc.array(
    fc.oneof(
      inProse('general'),
      text.map((text) => newParagraph('heading-2', { content: { text } })),
      inProse('quote'),
      inProse('list'),
      inProse('list-numbered', { listLevel: 2 }),
      inProse('list-check', { listLevel: 1 }),
      inProse('list-check', { checked: true }),
    ),
    { maxLength: 6 },
  )

  test('prose', () =>
    fc.assert(
      fc.property(title, prose, (title, rest) => {
        const paragraphs = title ? [title, ...rest] : rest
        const written = writeParagraphs(paragraphs)
        const read = textToParagraphs(written, { defaultKind: 'general', isDocument: true })
        expect(read.map(shown), written).toEqual(paragraphs.map(shown))
      }),
      { numRuns: 1000, seed: 1 },
    ))
})
