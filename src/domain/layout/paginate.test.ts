/*
 * Hand-written scripts go through `paginate`, and the tests compare the breaks, numbers and counts
 * that come back with figures worked out by hand. Small builders turn tuples into documents whose
 * ids follow their order, so an expectation can name a paragraph by its place. The later tests
 * draw random edits, lay out each state both with the earlier result as `previous` and from
 * nothing, and ask for equal answers. Since two equal layouts could share a mistake, a separate
 * count of lines also looks over the pages of the edited documents. The random runs have fixed
 * seeds.
 */
import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import {
  buildDocumentFormat,
  type Document,
  type Edition,
  type ElementKind,
  formatSceneNumber,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import type { Id } from '#domain/ids'
import { applyOps, type ParagraphOp } from '#domain/operations'
import type { DocumentAnalysis } from './analysis'
import { elementFormatOf, type LayoutFormat } from './layout-format'
import { paginate } from './paginate'

/**
 * `fields` is spread last over the built paragraph, so it can replace the id, kind or content as
 * well as add to them.
 */
type Written = [kind: ElementKind, text: string, fields?: Partial<Paragraph>]

/**
 * Ids are given by place: the third tuple becomes `p2`. Putting a tuple in front therefore renames
 * all behind it, and expectations have to follow.
 */
function script(...written: Written[]): Document {
  const list = written.map(
    ([kind, text, fields], index): Paragraph => ({ id: `p${index}`, kind, content: { text }, ...fields }),
  )
  return { order: list.map(({ id }) => id), paragraphs: Object.fromEntries(list.map((item) => [item.id, item])) }
}

/**
 * `format` is laid over the built one at its top level only. Whoever passes `elements` or `page`
 * replaces the whole of it and has to spread the old one in.
 */
const pagesOf = (document: Document, format: Partial<LayoutFormat> = {}, previous?: DocumentAnalysis) =>
  paginate(document, { ...buildDocumentFormat('velmorapro', document), ...format }, { previous })

/** A sentence that fills so many lines of dialogue. */
const sentence = (lines: number) =>
  `${Array(lines * 7 - 1)
    .fill('word')
    .join(' ')} end.`
/**
 * The same tuple is repeated, not copied; `script` still makes a paragraph with its own id of
 * each.
 */
const times = (count: number, ...written: Written) => Array.from({ length: count }, () => written)
/** As many lines of action as asked for; without the space before, since only the first one has none. */
const filled = (count: number): Written => ['action', Array(count).fill('x'.repeat(60)).join(' ')]

/**
 * Gives undefined both for a paragraph that isn't in the analysis and for one without a break.
 */
const firstBreak = (analysis: DocumentAnalysis, id: Id) => analysis.paragraphs.get(id)?.pageBreaks?.[0]

describe('a page', () => {
  // The last case counts the blank lines too: 1 for the empty action, 26 times a blank and a line,
  // and 1 for the dialogue make 54.
  test('of exactly 54 lines is one page, of one more two', () => {
    expect(pagesOf(script(filled(54))).lastPage).toBe(0)
    expect(pagesOf(script(filled(55))).lastPage).toBe(1)
    expect(pagesOf(script(['action', ''], ...times(26, 'action', 'One.'), ['dialogue', 'Two.'])).lastPage).toBe(0)
  })

  // The first paragraph leaves room for the headings but not for what they stand above. With 51
  // lines filled, a blank, the heading and another blank end the page at 54. With 49, a blank, the
  // heading, a blank, the cue and the aside take the last five.
  test.each<[string, Written[], Id]>([
    ['a heading', [filled(51), ['scene', 'INT. HALL'], ['action', 'One.']], 'p1'],
    ['a cue', [filled(51), ['character', 'ANNA'], ['dialogue', sentence(4)]], 'p1'],
    [
      'a heading, a cue and an aside',
      [filled(49), ['scene', 'INT. HALL'], ['character', 'ANNA'], ['parens', '(low)'], ['dialogue', 'No.']],
      'p1',
    ],
  ])('never ends with %s', (_, written, moved) => {
    const analysis = pagesOf(script(...written))
    expect(firstBreak(analysis, moved)).toMatchObject({ splitOffset: 0, line: 0 })
    expect(analysis.pageStarts).toEqual(['p0', moved])
  })

  // The 54 lines hold no end of a sentence, and with the heading and the blank between them they
  // need 56, so no page could take both. `fitsWithHeadings` then fails and the text is cut in
  // mid-sentence: 10 lines, 2 for the heading and its blank and 1 more blank leave 41 of it on the
  // first page.
  test('never ends with a heading above a sentence that fills a page', () => {
    const analysis = pagesOf(script(filled(10), ['scene', 'INT. HALL'], filled(54)))
    expect(analysis.pageStarts).toEqual(['p0', 'p2'])
    expect(firstBreak(analysis, 'p2')?.line).toBe(54 - 10 - 2 - 1)
  })

  // Eighty headings in a row fit on no page together, so `mustMoveOn` doesn't push them on. Each
  // takes three lines with its space: the 24 lines left hold eight, `p1` to `p8`. A full page
  // holds 18, since the one at the top goes without its space: 1 + 17 × 3 = 52. On the last page
  // the action and its blank bring that to exactly 54.
  test('is not left half empty for headings that fill more than the next one', () => {
    const analysis = pagesOf(script(filled(30), ...times(80, 'shot', 'CLOSE'), ['action', 'One.']))
    expect(firstBreak(analysis, 'p1')).toBeUndefined()
    expect(analysis.pageStarts).toEqual(['p0', 'p9', 'p27', 'p45', 'p63'])
  })
})

describe('a paragraph over the end of a page', () => {
  test('is cut behind a sentence, a speech goes on under its cue', () => {
    // A line of dialogue holds seven words of five characters, blanks included. After 47 lines, a
    // blank and the cue, five lines are left for a text of eight; the first sentence takes three
    // and the other two stay empty.
    const text = `${sentence(3)} ${sentence(5)}`
    const analysis = pagesOf(script(filled(47), ['character', 'Anna (V.O.)'], ['dialogue', text], ['action', 'One.']))
    // The speaker comes back in lower case and without the `(V.O.)`. `splitOffset` is 104, the
    // length of the sentence without the blank behind it, while the three lines before the cut
    // hold 105 characters.
    expect(firstBreak(analysis, 'p2')).toMatchObject({
      splitOffset: sentence(3).length,
      line: 3,
      linesLeft: 2,
      speaker: 'anna',
      page: 0,
      nextPage: 1,
      nextPageNumber: { number: 1, increment: true },
    })
    // Joined lines have to give back the text to the character, since offsets are found by adding
    // up their lengths.
    expect(analysis.paragraphs.get('p2')?.lines.join('')).toBe(text)
  })

  // The cue takes one line of the first page, which leaves 53. With nothing repeated the next page
  // gives all its 54 lines to the speech, so it breaks at 107. Where the cue is repeated, the
  // second break comes at 106.
  test('takes the whole next page where the cue isn’t repeated', () => {
    const document = script(['character', 'ANNA'], ['dialogue', sentence(140)])
    const { elements } = buildDocumentFormat('velmorapro', document)
    const format = { elements: { ...elements, character: { ...elements.character, noContinuation: true } } }
    const { pageBreaks = [] } = pagesOf(document, format).paragraphs.get('p1')!
    expect(pageBreaks.map(({ line, speaker }) => [line, speaker])).toEqual([
      [53, undefined],
      [107, undefined],
    ])
  })

  // Of 54 lines, 50 and a blank leave three, and 52 and a blank leave one. The expected number is
  // how many lines stay: 0 moves the paragraph on whole. In the fourth case three lines would fit
  // and end a sentence, but `End.` would stand alone on the next page.
  test.each<[string, number, string, Partial<LayoutFormat>, number]>([
    ['moves on where no sentence ends', 50, sentence(6), {}, 0],
    ['is cut anywhere when the document says so', 50, sentence(6), { breakMidSentence: true }, 3],
    ['leaves two lines on either page', 50, `${sentence(2)} ${sentence(2)}`, {}, 2],
    ['never leaves a single one', 50, `${sentence(3)} End.`, {}, 0],
    ['has four lines at least', 52, `${sentence(1)} ${sentence(2)}`, {}, 0],
  ])('%s', (_, before, text, format, line) => {
    const document = script(filled(before), ['dialogue', text, { format: { spaceBefore: 1 } }])
    expect(firstBreak(pagesOf(document, format), 'p1')?.line).toBe(line)
  })

  // Two more lines above cost only one line of the answer, 4 against 3. With 48 above, five of the
  // six lines would fit, and `fittingText` gives one back so that the next page doesn't begin with
  // the last line alone. With 52 above a single line would fit, and the paragraph moves on.
  test.each([
    [48, 4],
    [50, 3],
    [52, 0],
  ])('of prose is cut anywhere, but no single line stands alone (%i before)', (before, line) => {
    const format = { ...buildDocumentFormat('quorvel', {}), elements: {} }
    const text = Array(6).fill('m'.repeat(35)).join(' ')
    const document = script(['general', Array(before).fill('m'.repeat(35)).join(' ')], ['general', text])
    expect(firstBreak(paginate(document, format), 'p1')?.line).toBe(line)
  })

  test('keeps the character that ends the page, be it a blank or not', () => {
    const text = 'so-'.repeat(20 * 60)
    const { lines, pageBreaks = [] } = pagesOf(script(['action', text])).paragraphs.get('p0')!
    expect(lines.join('')).toBe(text)
    expect(pageBreaks.map(({ splitOffset, line }) => [splitOffset, line])).toEqual([[54 * 60 - 1, 54]])
  })

  test('that fills several pages leaves room for the cue on each', () => {
    const { pageBreaks = [] } = pagesOf(script(['character', 'ANNA'], ['dialogue', sentence(140)])).paragraphs.get(
      'p1',
    )!
    expect(pageBreaks.map(({ line }) => line)).toEqual([53, 106])
  })
})

describe('locked pages', () => {
  // Everything goes through one call of `script`, so the paragraph of page 3 has the last id,
  // whatever was put between.
  const locked = (...more: Written[]): Document => ({
    ...script(filled(40), ['action', 'Two.', { lockedPage: '2' }], ...more, ['action', 'Three.', { lockedPage: '3' }]),
    pageLock: { lockCount: 1 },
  })

  test('begin with their paragraph, and pages that came in between get letters', () => {
    // `Two.` and sixty paragraphs of a blank and a line need three pages, as one page takes 27 of
    // them: 1 + 26 × 2 = 53. The lock on page 3 keeps its number, so the two pages in between
    // become 2A and 2B.
    const analysis = pagesOf(locked(...times(60, 'action', 'New.')))
    // The first page is left out because no break leads to it.
    const numbers = analysis.pageStarts
      .slice(1)
      .map((id) => formatSceneNumber(firstBreak(analysis, id)!.nextPageNumber))
    expect(numbers).toEqual(['2', '2A', '2B', '3'])
  })

  // The paragraphs keep their `lockedPage`; without a `lockCount` it has no effect, and the 44
  // lines share one page.
  test('count for nothing once they are set free', () =>
    expect(pagesOf({ ...locked(), pageLock: {} }).lastPage).toBe(0))
})

describe('the script read from the top', () => {
  test('counts the heading that a beat brought along when somebody has written there', () => {
    // Both versions have the same ids and differ in one text alone. The empty heading gets no
    // number; once written, it does.
    const scripts = ['', 'INT. PIER'].map((text) =>
      script(['scene', text, { beatId: 'beat', beatHeading: true }], ['scene', 'EXT. ROAD']),
    )
    const numbers = scripts.map((document) => Object.keys(pagesOf(document).sceneNumbers))
    expect(numbers).toEqual([['p1'], ['p0', 'p1']])
    const unwritten = pagesOf(scripts[0]!)
    // Writing the heading has to change the numbers even when the earlier result is handed over,
    // so an answer kept from the unwritten version would show here.
    expect(paginate(scripts[1]!, buildDocumentFormat('velmorapro', scripts[1]!), { previous: unwritten })).toEqual(
      pagesOf(scripts[1]!),
    )
  })

  test('knows scenes, speakers and who takes up a speech again', () => {
    const document = script(
      ['scene', 'INT. HALL - DAY', { beatId: 'beat' }],
      ['character', 'Anna'],
      ['dialogue', 'One.'],
      ['action', 'She waits.'],
      ['character', 'ANNA (V.O.)'],
      ['dialogue', 'Two.'],
      ['scene', 'EXT. ROAD', { sceneNumber: { number: 7 } }],
      ['character', 'ANNA'],
    )
    const { paragraphs, nodes, rootNodes, characters, sceneNumbers, idsByKind } = pagesOf(document)
    // `p4` goes on because Anna spoke before in the same scene, whatever the case or the extension
    // of her cue. `p7` doesn't, as a new scene lies between.
    expect(['p1', 'p4', 'p7'].map((id) => paragraphs.get(id)?.continuing)).toEqual([undefined, true, undefined])
    expect(paragraphs.get('p5')).toMatchObject({ speaker: 'anna', sceneId: 'p0', nodeId: 'p0', beatId: 'beat' })
    expect(characters).toEqual({ anna: { sceneIds: ['p0', 'p6'], lines: 2, cues: 3 } })
    expect(rootNodes).toEqual(['beat'])
    // The second scene names no beat and still belongs to the one before it. The 13 units are nine
    // for the first scene, spaces included, and four for the second.
    expect(nodes.beat).toMatchObject({ kind: 'beat', childIds: ['p0', 'p6'], lineUnits: 13 })
    expect(nodes.p6).toMatchObject({ kind: 'scene', paragraphIds: ['p6', 'p7'], page: 0 })
    expect(sceneNumbers).toMatchObject({ p0: { suffix: [-1, 0] }, p6: { number: 7 } })
    expect(idsByKind.scene).toEqual(['p0', 'p6'])
  })

  // The left side is the paragraph's own content, 40 characters over two lines. Dual dialogue adds
  // to the lines of both speakers but not to their cues.
  test('counts what is said in dual dialogue for whoever says it', () => {
    const text = (own: string) => ({ text: own })
    const sides = { character: text('ANNA'), rightCharacter: text('Ben (V.O.)'), rightContent: text('No.') }
    const { characters } = pagesOf(script(['scene', 'INT. HALL'], ['dual', 'word '.repeat(8), sides]))
    expect(characters).toEqual({
      anna: { sceneIds: ['p0'], lines: 2, cues: 0 },
      ben: { sceneIds: ['p0'], lines: 1, cues: 0 },
    })
  })

  // A cue that already says so, with a straight or a curly apostrophe and in either case, isn't
  // marked again.
  test.each([
    ['ANNA', true],
    ["ANNA (V.O.) (CONT'D)", undefined],
    ['ANNA (cont’d)', undefined],
  ])('marks a cue that goes on speaking only once: %s', (cue, continuing) => {
    const document = script(['character', 'ANNA'], ['dialogue', 'One.'], ['action', 'She waits.'], ['character', cue])
    expect(pagesOf(document).paragraphs.get('p3')?.continuing).toBe(continuing)
  })

  test('nests headings and counts lists', () => {
    const document = script(
      ['heading-1', 'A'],
      ['heading-2', 'B'],
      ['list-numbered', ''],
      ['list-numbered', '', { listLevel: 1 }],
      ['list-numbered', ''],
      ['general', ''],
      ['list-numbered', ''],
      ['list-check', '', { checked: true }],
      ['list-check', ''],
      ['heading-2', 'C'],
      ['list-numbered', ''],
      ['list', '', { listLevel: 1 }],
      ['list-numbered', ''],
    )
    const { paragraphs, nodes, checklist } = paginate(document, buildDocumentFormat('quorvel', document))
    expect(nodes.p0?.childIds).toEqual(['p1', 'p9'])
    // A nested item counts by itself and doesn't stop the outer list, so `p4` and `p12` are 2. The
    // plain paragraph between `p4` and `p6` starts the count again.
    const numbers = ['p2', 'p3', 'p4', 'p6', 'p10', 'p12'].map((id) => paragraphs.get(id)?.listNumber)
    expect(numbers).toEqual([1, 1, 2, 1, 1, 2])
    expect(checklist).toEqual({ items: 2, checked: 1 })
  })
})

describe('the length of a scene', () => {
  const scene: Written = ['scene', 'INT. HALL']
  // A page is 54 units on any paper. A full A4 page of 58 lines also counts as 1, which is why the
  // divisor stays the same.
  const lengths = (document: Document) => {
    const { nodes, totals } = pagesOf(document)
    return { scenes: Object.values(nodes).map(({ lineUnits }) => lineUnits / 54), script: totals.lineUnits / 54 }
  }

  test.each([{ lines: 54 }, { lines: 58, paperSize: 'a4' }] as const)(
    'is the paper that it takes, blank lines and the foot of pages included: %j',
    (page) => {
      // The second scene begins the third page, since there is no room left on the second.
      const long = [scene, ...times(page.lines - 2, 'action', 'One.')]
      // With 54 lines, the first scene fills 53 on its first page and 51 on its second. The three
      // left can't take a blank, a heading, a blank and a line, and they count for the scene that
      // ends there: two pages. The second scene has a heading, a blank and 79 lines, 81 or one and
      // a half pages.
      const document = { ...script(...long, scene, filled(1.5 * page.lines - 2)), format: { page } }
      expect(lengths(document)).toEqual({ scenes: [2, 1.5], script: 3.5 })
    },
  )

  test('is not that of the page which a new act leaves empty', () => {
    // The act begins a page, and the empty rest of the one before belongs to nobody. The scenes
    // have three and four lines, and the act's own line counts with the scene before it.
    const document = script(scene, ['action', 'One.'], ['start-act', 'Act 2'], scene, ['action', 'Two.'])
    expect(lengths(document)).toEqual({ scenes: [4 / 54, 4 / 54], script: 8 / 54 })
  })
})

/**
 * What is wrong with the pages for somebody who counts their lines: more on one than it holds, a heading at its foot, or
 * room left that the next paragraph would have had. With footnotes it takes more than counting.
 */
function faultsOf(document: Document, { paragraphs, pageNotes }: DocumentAnalysis, format: LayoutFormat): string[] {
  if (Object.keys(pageNotes).length > 0) return []
  const rows = paragraphsOfOrder({ document }).map((paragraph) => {
    const own = elementFormatOf(paragraph, format)
    const { lineHeight = 1, fontScale = 1, paddingTop = 0, paddingBottom = 0, spaceBefore = 0, keep, newPage } = own
    const { lines, pageBreaks = [] } = paragraphs.get(paragraph.id)!
    // Padding belongs to the ends of the paragraph and not to each piece: the top one goes with
    // its first line, the bottom one with its last.
    const heightOf = (from: number, to: number) =>
      (to - from) * lineHeight * fontScale + (from === 0 ? paddingTop : 0) + (to === lines.length ? paddingBottom : 0)
    // A number left over from a lock that was lifted doesn't ask for a page, so both have to be
    // there.
    const isLocked = document.pageLock?.lockCount && paragraph.lockedPage
    return {
      ...{ id: paragraph.id, pageBreaks, spaceBefore, heightOf, count: lines.length },
      ...{ height: heightOf(0, lines.length), isHeading: keep === false, newPage, isLocked },
    }
  })
  const faults: string[] = []
  const page = format.page.lines + 1e-6
  let left = page
  rows.forEach(({ id, pageBreaks, spaceBefore, heightOf, count, height, newPage, isLocked }, index) => {
    // The search starts at the row itself. For plain text it finds that row and `others` is empty;
    // for a heading `others` runs to the first text below it, or to the end where there is none.
    const text = rows.findIndex(({ isHeading }, at) => at >= index && !isHeading)
    const others = rows.slice(index + 1, text < 0 ? undefined : text + 1)
    const withText = others.reduce((sum, other) => sum + other.spaceBefore + other.height, height)
    const before = rows[index - 1]
    // A locked page begins with the heading above its first line.
    const asksForPage = newPage || isLocked || others.some((other) => other.isLocked)
    let space = before ? spaceBefore : 0
    let line = 0
    for (const { line: end, linesLeft, speaker } of pageBreaks) {
      if (end > 0) left -= space + heightOf(line, end)
      else if (!asksForPage) {
        if (space + withText <= left) faults.push(`${id} had room on the page before`)
        // The break lies between a heading and what follows it, which is wrong only if the two
        // could have shared a page.
        if (before?.isHeading && before.height + space + height <= page) faults.push(`${before.id} stands alone`)
      }
      // `linesLeft` is compared before `left` is set for the next page. The looser limit allows
      // for the 1e-6 in `page` and for sums of fractions.
      if (left < 0 || Math.abs(linesLeft - left) > 1e-3)
        faults.push(`${left} lines are left before line ${end} of ${id}`)
      // A repeated cue takes the first line of the new page.
      left = page - (speaker ? 1 : 0)
      line = end
      space = 0
    }
    left -= space + heightOf(line, count)
    if (left < 0 && height <= page) faults.push(`${id} is longer than its page`)
    // Text higher than a page may go below zero here; without this the excess would be charged to
    // the paragraphs behind it.
    left = Math.max(0, left)
  })
  return faults
}

describe('given an earlier result', () => {
  // Comparing in document order shows which paragraph differs. `known` adds the ids in the map, so
  // that entries left behind by deleted paragraphs count as a difference too.
  const plain = ({ paragraphs, ...analysis }: DocumentAnalysis, { order }: Document) => ({
    ...analysis,
    paragraphs: order.map((id) => paragraphs.get(id)),
    known: new Set([...paragraphs].map(([id]) => id)),
  })

  type Edit = (document: Document, at: number, pick: number) => Document

  // A place behind the end gives the document back unchanged, so edits can be drawn without
  // looking at its length. Otherwise one paragraph is new and the others stay the same objects.
  const change = (document: Document, at: number, fields: (old: Paragraph) => Partial<Paragraph>): Document => {
    const id = document.order[at]
    const old = id ? document.paragraphs[id] : undefined
    return old
      ? { ...document, paragraphs: { ...document.paragraphs, [old.id]: { ...old, ...fields(old) } } }
      : document
  }
  const kinds: Record<Edition, ElementKind[]> = {
    velmorapro: ['scene', 'action', 'character', 'parens', 'dialogue', 'dual', 'start-act', 'shot'],
    quorvel: ['general', 'heading-1', 'heading-2', 'list-numbered', 'list-check', 'quote', 'title'],
  }
  const longName = 'THE WIFE OF THE FERRYMAN OF LOW WATER'
  const texts = [
    '',
    'Yes.',
    'INT. HALL - DAY',
    'ANNA',
    longName,
    sentence(3),
    `${sentence(2)} ${sentence(9)}`,
    sentence(70),
  ]
  // The random runs pick an edit by its place in this list. Adding or moving one changes what the
  // fixed seed plays.
  const editsIn = (edition: Edition): Edit[] => [
    (document, at, pick) =>
      change(document, at, ({ content }) => ({ content: { text: `${content?.text} ${texts[pick % texts.length]}` } })),
    (document, at, pick) => change(document, at, () => ({ content: { text: texts[pick % texts.length]! } })),
    (document, at, pick) => change(document, at, () => ({ kind: kinds[edition][pick % kinds[edition].length]! })),
    (document, at, pick) => change(document, at, () => ({ format: { spaceBefore: pick % 3 } })),
    (document, at, pick) => {
      // With seven ids at most, later edits often rewrite a note that is already referred to.
      const id = `note ${pick % 7}`
      const note: Paragraph = { id, kind: 'footnote', content: { text: texts[pick % texts.length]! } }
      const marked = change(document, at, ({ content }) => ({
        content: { text: `*${content?.text}`, ranges: [{ start: 0, end: 1, attrs: { footnote: id } }] },
      }))
      // The list of footnotes is replaced, not extended: marks of earlier notes can stay in the
      // text while their notes are no longer listed.
      return { ...marked, footnotes: [id], paragraphs: { ...marked.paragraphs, [id]: note } }
    },
    (document, at, pick) => change(document, at, () => ({ lockedPage: pick % 3 ? undefined : String(pick) })),
    (document, at, pick) => change(document, at, () => ({ beatId: pick % 2 ? undefined : `beat ${at}` })),
    (document, at, pick) => {
      const added: Paragraph = { id: `new ${document.order.length} ${pick}`, kind: 'action', content: { text: 'New.' } }
      // Deleting takes an id out of `order` but leaves its paragraph, so the same length and
      // `pick` can give an id that is still there.
      if (document.paragraphs[added.id]) return document
      const order = document.order.toSpliced(at, 0, added.id)
      return { ...document, order, paragraphs: { ...document.paragraphs, [added.id]: added } }
    },
    (document, at, pick) => ({ ...document, order: document.order.toSpliced(at, pick % 5) }),
    (document, at, pick) => {
      const moved = document.order.slice(at, at + 1 + (pick % 4))
      const rest = document.order.filter((id) => !moved.includes(id))
      // The remainder is taken of the length plus one, which allows the end as a target and avoids
      // dividing by zero when everything was moved.
      return { ...document, order: rest.toSpliced(pick % (rest.length + 1), 0, ...moved) }
    },
    (document, _at, pick) => ({ ...document, pageLock: { lockCount: pick % 2 } }),
    (document, _at, pick) => ({ ...document, format: { page: { lines: 50 + (pick % 2) } } }),
    (document) => ({ ...document, format: { elements: { character: { autoContd: true } } } }),
    // Whoever is renamed here speaks twice in a scene.
    (document, at) => {
      const cues = document.order.flatMap((id, index) =>
        index >= at && document.paragraphs[id]?.kind === 'character' ? index : [],
      )
      return cues
        .slice(0, 2)
        .reduce((next, cue) => change(next, cue, () => ({ content: { text: longName } })), document)
    },
  ]

  test.each<Edition>(['velmorapro', 'quorvel'])(
    'the result is the one from nothing, after any edits, and no page is too full or ends too early (%s)',
    (edition) => {
      const edits = editsIn(edition)
      const edit = fc.record({ edit: fc.nat(edits.length - 1), at: fc.nat(400), pick: fc.nat(50) })
      // One or two edits come between layouts, so `previous` may be more than a single change
      // behind.
      const history = fc.array(fc.array(edit, { minLength: 1, maxLength: 2 }), { minLength: 1, maxLength: 12 })
      fc.assert(
        fc.property(fc.nat(5), history, (seed, steps) => {
          let document = sampleScript({ pages: 6, seed })
          if (edition === 'quorvel')
            for (const at of document.order.keys())
              document = change(document, at, ({ kind }) => ({ kind: kind === 'scene' ? 'heading-1' : 'general' }))
          let analysis = paginate(document, buildDocumentFormat(edition, document))
          for (const step of steps) {
            for (const { edit, at, pick } of step)
              document = edits[edit]!(document, at % (document.order.length + 1), pick)
            const format = buildDocumentFormat(edition, document)
            // Each result is the `previous` of the next step, so a mistake that is carried along
            // can still show several steps later.
            analysis = paginate(document, format, { previous: analysis })
            expect(plain(analysis, document)).toEqual(plain(paginate(document, format), document))
            expect(faultsOf(document, analysis, format)).toEqual([])
          }
        }),
        { numRuns: 60, seed: 1 },
      )
    },
  )

  test('of a long script, too, whichever of its versions was laid out before', () => {
    const versions = [sampleScript({ pages: 40, seed: 2 })]
    expect(versions[0]!.order.length).toBeGreaterThan(500)
    const edit = fc.record({ from: fc.nat(30), at: fc.nat(800), text: fc.constantFrom('x', 'Ben', 'word '.repeat(60)) })
    // `versions` and `analysis` outlive a single run. What a run is compared with depends on those
    // before it, so a failing example may not fail by itself.
    let analysis = pagesOf(versions[0]!)
    fc.assert(
      fc.property(fc.array(edit, { minLength: 1, maxLength: 4 }), fc.nat(30), (edits, shown) => {
        for (const { from, at, text } of edits) {
          const document = versions[from % versions.length]!
          const id = document.order[at % document.order.length]!
          const op: ParagraphOp = ['change-content', { id, textOps: [{ pos: 0, insert: text }] }]
          versions.push(applyOps({ document }, [op]).document!)
        }
        // One of the last three versions is laid out, and versions branch from any earlier one, so
        // the given result may come from a later or a quite different text.
        const document = versions.at(-1 - (shown % Math.min(3, versions.length)))!
        analysis = pagesOf(document, {}, analysis)
        expect(plain(analysis, document)).toEqual(plain(pagesOf(document), document))
      }),
      { numRuns: 40, seed: 1 },
    )
  })

  test('whatever did not change is the same object', () => {
    const document = sampleScript({ pages: 20 })
    const before = pagesOf(document)
    // The added word must not change the number of lines, or the pages behind it would shift and
    // more than this paragraph would differ.
    const edited = change(document, 40, ({ content }) => ({ content: { text: `${content?.text} again` } }))
    const after = pagesOf(edited, {}, before)
    const differing = document.order.filter((id) => before.paragraphs.get(id) !== after.paragraphs.get(id))
    expect(differing).toEqual([document.order[40]])
    // Setting `paragraphs` and `totals` to 0 on both sides leaves them out of the comparison;
    // `nodes` must even be the identical object.
    expect({ ...after, paragraphs: 0, totals: 0 }).toEqual({ ...before, paragraphs: 0, totals: 0 })
    expect(after.nodes).toBe(before.nodes)
  })
})
