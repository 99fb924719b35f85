/*
 * Checks what ends up on printed pages, at two depths. Tests of the layout stop at the sheets that
 * pagesToPrint returns, where texts still have their places, runs and boxes; tests of the finished
 * file go on to renderPdf and look into its bytes. Small documents are written by hand, wrapped in
 * a request with fixed defaults, laid out, and flattened to strings in reading order for
 * comparison. Many expected values rest on the page format that buildDocumentFormat gives an
 * edition, so other line counts or column widths there move the page ends named here.
 */
import { describe, expect, test } from 'vitest'
import { buildDocumentFormat, type Document, type Paragraph } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { paginate, papers, type Sheet } from '#domain/layout'
import { looks, shadeColor } from './looks'
import { hideChanges } from './printed-version'
import { pagesToPrint, renderOutline, renderPdf } from './render-pdf'
import type { PdfRequest } from './request'
import { readPdf } from './testing/read-pdf'
import { capitals } from './text-runs'

/**
 * The spread is shallow: a test that passes options or settings replaces the whole object. The
 * time and its zone are fixed, so that no result depends on when or where the tests run.
 */
const requestFor = (document: Document, more: Partial<PdfRequest> = {}): PdfRequest => ({
  document,
  edition: 'velmorapro',
  script: { id: '', title: 'Slack Water', writtenBy: 'Ines Borg' },
  settings: {},
  options: {},
  now: Date.UTC(2026, 4, 1),
  timeZone: 'UTC',
  ...more,
})

/**
 * Stops before anything is drawn, so title page, comments and watermark never show up here. The
 * format is built from the same document, so its own format field counts, but the edition is
 * fixed: tests of prose call pagesToPrint themselves.
 */
const print = (document: Document, more: Partial<PdfRequest> = {}) =>
  pagesToPrint(requestFor(document, more), buildDocumentFormat('velmorapro', document))

/**
 * One string for each placed text, from top to bottom and, on one line, from left to right. Runs
 * are joined, so a change of style within a text doesn't split it. toSorted leaves the sheet's own
 * order alone, which other checks rely on.
 */
const textsOf = ({ texts }: Sheet) =>
  texts.toSorted((a, b) => a.y - b.y || a.x - b.x).map(({ runs }) => runs.map(({ text }) => text).join(''))

/**
 * Ids follow the position: the first paragraph is p0, the fifth p4. Tests name paragraphs by these
 * ids, so putting one in between shifts those behind it.
 */
function script(...written: [kind: string, text: string, fields?: Partial<Paragraph>][]): Document {
  // The fields come last and win over what stands before them: a test that needs ranges passes a
  // whole content, which replaces the plain text.
  const list = written.map(
    ([kind, text, fields], index): Paragraph => ({ id: `p${index}`, kind, content: { text }, ...fields }),
  )
  return { order: list.map(({ id }) => id), paragraphs: Object.fromEntries(list.map((item) => [item.id, item])) }
}

const a4 = { page: { paperSize: 'a4', lines: 58 } } as const

describe('printed pages', () => {
  // 61 lines are more than letter paper, 792 points high, takes at 12 points each. The grid then
  // moves them together: (792 - 72 - 24) / (61 + 3) = 10.875 points from one line to the next.
  test.each([
    ['letter', undefined],
    ['letter', { page: { lines: 61 } }],
    ['a4', a4],
  ] as const)('have the lines and the ends of the layout (%s)', (paper, format) => {
    for (const seed of [1, 2, 3]) {
      const document = { ...sampleScript({ pages: 25, seed }), ...(format && { format }) }
      const documentFormat = buildDocumentFormat('velmorapro', document)
      const { paragraphs } = paginate(document, documentFormat)
      // The expected pages come from paginate alone, so the test holds the printed sheets against
      // the layout and not against a list written by hand. The first page is there from the start;
      // each break adds another.
      const expected: string[][] = [[]]
      for (const id of document.order) {
        const { lines, pageBreaks = [] } = paragraphs.get(id)!
        const { caps } = documentFormat.elements[document.paragraphs[id]!.kind]!
        lines.forEach((line, index) => {
          for (const pageBreak of pageBreaks) if (pageBreak.line === index) expected.push([])
          // Capitals are put in as the page is printed, and PageGrid.place cuts blanks at the end,
          // so both have to be done to the layout's lines before they can be compared.
          expected.at(-1)!.push((caps ? capitals(line) : line).trimEnd())
        })
      }
      const pages = print(document, { settings: { page: { header: { right: { text: '' } } } } }).map(
        ({ sheet }) => sheet,
      )
      // These marks are added where a speech is split and belong to no paragraph's lines, so the
      // expected pages don't have them.
      const own = pages.map((sheet) => textsOf(sheet).filter((text) => !/\(MORE\)|\(CONT'D\)/.test(text)))
      expect(own).toEqual(expected)
      for (const { texts } of pages)
        for (const { x, y, runs, size } of texts) {
          // A typewriter letter is 0.6 of its size wide: 12 points make the 7.2 of the grid.
          const width = runs.reduce((length, { text }) => length + text.length, 0) * size * 0.6
          expect(x + width).toBeLessThanOrEqual(papers[paper].width)
          // Even the row below the last text line keeps clear of the edge: with 61 lines on letter
          // paper, row 61 is at 72 + 61 * 10.875 = 735.375, and the limit is 792 - 48 = 744.
          expect(y).toBeLessThan(papers[paper].height - 48)
        }
    }
  })

  test('carry a speech, its scene and the number of the page over', () => {
    const sentence = 'They said it would never rain here.'
    const document = script(
      ['scene', 'INT. HALL'],
      ['action', `${'x'.repeat(60)} `.repeat(44)],
      ['character', 'Anna (V.O.)'],
      ['dialogue', Array(9).fill(sentence).join(' ')],
    )
    const settings = { page: { continuedMarks: true } }
    const [first, second] = print(document, { settings, options: { sceneNumbers: true } })
    // Six of the nine sentences fit on the first page and three go over. (MORE) closes the speech
    // on the line right below the text, (CONTINUED) the scene one line further down, at
    // continuesRow.
    expect(textsOf(first!.sheet).slice(-3)).toEqual([sentence, '(MORE)', '(CONTINUED)'])
    // The order is that of the rows: the page number at -3, the scene's number and CONTINUED: at
    // -2, then the cue, repeated above the rest of the speech. Without the sceneNumbers option the
    // 1 would be missing.
    expect(textsOf(second!.sheet)).toEqual(['2.', '1', 'CONTINUED:', "ANNA (CONT'D)", sentence, sentence, sentence])
  })
})

test('two speeches side by side that no page can hold go on on the next sheet', () => {
  const text = Array.from({ length: 70 }, (_, index) => `Line ${index}.`).join('\n')
  const names = { character: { text: 'Anna' }, rightCharacter: { text: 'Bo' }, rightContent: { text: 'No.' } }
  const sheets = print(script(['dual', text, names], ['action', 'After.'])).map(({ sheet }) => textsOf(sheet))
  expect(sheets[0]!.slice(0, 4)).toEqual(['ANNA', 'BO', 'Line 0.', 'No.'])
  expect(sheets.flat().filter((own) => own.startsWith('Line'))).toHaveLength(70)
  expect(sheets.map((own) => own.at(-1))).toEqual(['Line 52.', 'Line 69.', 'After.'])
})

test('headers that are too long share their line', () => {
  const header = { left: { text: 'Slack Water, '.repeat(6) }, center: { text: 'Second draft of many '.repeat(3) } }
  const [, second] = print(script(['action', 'x '.repeat(3000)]), { settings: { page: { header } } })
  const texts = second!.sheet.texts.slice(0, 3)
  const ends = texts.map(({ x, runs }) => x + 7.2 * runs.map(({ text }) => text).join('').length)
  // The two long cells are cut and end in an ellipsis, while the page number on the right stays
  // whole.
  expect(texts.map(({ runs }) => runs.at(-1)!.text.slice(-1))).toEqual(['…', '…', '.'])
  expect(ends[0]).toBeLessThan(texts[1]!.x)
  expect(ends[1]).toBeLessThan(texts[2]!.x)
})

test('long cues take as many lines as they need, beside each other and with what is added to them', () => {
  const [son, wife] = ["The old lighthouse keeper's son", 'The wife of the ferryman of Low Water']
  const document: Document = {
    ...script(
      ['dual', 'Yes.', { character: { text: son }, rightCharacter: { text: wife }, rightContent: { text: 'No.' } }],
      ['character', wife],
      ['dialogue', 'Never.'],
      ['action', 'Rain.'],
      ['character', wife],
      ['dialogue', 'Never ever.'],
    ),
    format: { elements: { character: { autoContd: true } } },
  }
  const { sheet } = print(document)[0]!
  const heights = [...new Set(sheet.texts.map(({ y }) => y))].sort((a, b) => a - b)
  // Texts of one line have exactly the same y, as it is worked out from the row alone, so
  // comparing for equality is enough to gather them.
  const rows = heights.map((top) => textsOf({ ...sheet, texts: sheet.texts.filter(({ y }) => y === top) }))
  // Each side of a dual speech starts right below its own cue: the left cue takes two lines and
  // the right one three, so Yes. stands beside WATER. In the single column the cue fits on one
  // line, but (CONT'D) no longer does and gets the next.
  expect(rows).toEqual([
    ['THE OLD LIGHTHOUSE', 'THE WIFE OF THE'],
    ["KEEPER'S SON", 'FERRYMAN OF LOW'],
    ['Yes.', 'WATER'],
    ['No.'],
    [wife.toUpperCase()],
    ['Never.'],
    ['Rain.'],
    [wife.toUpperCase()],
    ["(CONT'D)"],
    ['Never ever.'],
  ])
})

describe('what is printed', () => {
  const pageOfAction = `${'x'.repeat(60)} `.repeat(54)
  // The first scene takes pages 1 and 2, the second 3 and 4, and the third begins on page 4 below
  // the end of the second. The inserted action therefore touches pages 3 and 4.
  const document = script(
    ['scene', 'INT. HALL'],
    ['character', 'ANNA'],
    ['dialogue', 'One.'],
    ['action', pageOfAction],
    ['scene', 'EXT. ROAD'],
    ['action', pageOfAction, { ins: true }],
    ['scene', 'INT. BARN'],
    ['character', 'ANNA'],
    ['dialogue', 'Two.'],
  )
  const pageNumbers = (options: PdfRequest['options'], more: Partial<PdfRequest> = {}) =>
    print(document, { options, ...more }).map(({ page }) => page + 1)

  // The name is trimmed and compared in lower case, so " Anna " finds ANNA. A name without scenes
  // gives an empty set, which prints no page, whereas undefined would stand for the whole script.
  // In the selection, the id without a paragraph is dropped.
  test.each<[string, PdfRequest['options'], number[]]>([
    ['everything', {}, [1, 2, 3, 4]],
    ['a range of pages', { area: 'pages', fromPage: 2, toPage: 3 }, [2, 3]],
    ['the scenes of one character', { area: 'sides', character: ' Anna ' }, [1, 2, 4]],
    ['nothing for somebody who never speaks', { area: 'sides', character: 'Bo' }, []],
    ['some scenes', { sceneIds: ['p4'] }, [3, 4]],
    ['pages with changes', { area: 'revisions' }, [3, 4]],
    ['a selection', { area: 'selection', paragraphIds: ['p0', 'gone', 'p2'] }, [1]],
  ])('%s', (_, options, pages) => expect(pageNumbers(options)).toEqual(pages))

  test('pages by what is printed on them, where some came in after they were locked', () => {
    const newPage = { format: { newPage: true } }
    const locked = {
      ...script(
        ['action', 'A', { lockedPage: '1' }],
        ['action', 'B', newPage],
        ['action', 'C', { ...newPage, lockedPage: '2' }],
      ),
      pageLock: { lockCount: 1 },
    }
    // Pages are asked for by their label but reported by their position. Page 1 brings along the
    // one that came in behind it, and the page labelled 2 is the third sheet.
    const pages = (number: number) =>
      print(locked, { options: { area: 'pages', fromPage: number, toPage: number } }).map(({ page }) => page + 1)
    expect([pages(1), pages(2)]).toEqual([[1, 2], [3]])
  })

  test('pages that an earlier version has otherwise, or not at all', () => {
    const baseDocument = script(
      ['scene', 'INT. HALL'],
      ['character', 'ANNA'],
      ['dialogue', 'One.'],
      ['action', 'Short.'],
    )
    // Without its marks the document shows no change by itself, so only the comparison with the
    // earlier version can find these pages. Page 1 lost Short., and the earlier version has no
    // pages 2 to 4.
    expect(
      pageNumbers({ area: 'revisions' }, { document: hideChanges(document, { marks: true }), baseDocument }),
    ).toEqual([1, 2, 3, 4])
    expect(pageNumbers({ area: 'revisions' }, { document: baseDocument, baseDocument })).toEqual([])
  })
})

test('changes since an earlier version have their marks, and pages the revision that changed them', () => {
  const pageOfAction = `${'x'.repeat(60)} `.repeat(54)
  const white = script(['action', pageOfAction], ['action', 'One.'], ['action', pageOfAction])
  // Copies the document and the one paragraph, because the older version is still needed unchanged
  // for the comparison.
  const text = (document: Document, id: string, own: string) => {
    const paragraph = { ...document.paragraphs[id]!, content: { text: own } }
    return { ...document, paragraphs: { ...document.paragraphs, [id]: paragraph } }
  }
  const blue = text(white, 'p1', 'One more.')
  // "Two " takes the place of four letters, so the first line is still 60 characters long and no
  // page end moves. Page 2 then differs only in blue and page 3 only in pink.
  const pages = print(text(blue, 'p2', `Two ${pageOfAction.slice(4)}`), {
    baseDocument: white,
    revisions: [{ color: 'blue', document: blue }],
    issued: [
      { color: 'white', document: white },
      { color: 'blue', document: blue },
    ],
    revision: { color: 'pink' },
    options: { showStars: true, star: '*' },
    settings: { page: { firstPageSkip: 0, header: { left: { text: '{{ collated-revision }}' } } } },
  })
  const marked = pages.map(({ sheet }) => textsOf(sheet).filter((own) => own === '*').length)
  expect(marked).toEqual([0, 1, 1])
  expect(pages.map(({ sheet }) => textsOf(sheet)[0])).toEqual(['1.', 'Blue Rev.', 'Pink Rev.'])
})

test('other wordings follow their paragraph, told apart by a rule', () => {
  const alternate = { id: 'alt', kind: 'action', content: { text: 'Or two.' } }
  const document = script(['action', 'One.', { alts: ['alt'] }], ['action', 'Three.'])
  const paragraphs = { ...document.paragraphs, alt: alternate }
  const [page] = print({ ...document, paragraphs }, { options: { withAlts: true } })
  expect(textsOf(page!.sheet)).toEqual(['One.', 'Or two.', 'Three.'])
  // toMatchObject also compares the length of an array, so there are exactly these two boxes, in
  // this order.
  expect(page!.sheet.boxes).toMatchObject([looks.shade, looks.alternateBar])
})

test('lines stand out for whom the pages are made', () => {
  const document = script(['scene', 'INT. HALL'], ['character', 'Anna'], ['dialogue', 'One.'], ['character', 'BO'])
  const shades = (options: PdfRequest['options']) =>
    print(document, { options: { area: 'sides', character: 'Anna', ...options } }).flatMap(({ sheet }) =>
      sheet.boxes.map(({ fill, height }) => [fill, height]),
    )
  // Two boxes of one line each, 12 points high: Anna's cue and her speech. Bo's cue has none.
  expect(shades({})).toEqual(Array(2).fill([shadeColor, 12]))
  expect(shades({ noHighlights: true })).toEqual([])
  // Colours are kept by the name in lower case. Unlike the shade of sides, they are a background
  // of the runs and not a box, so they are looked for in the texts.
  const [colored] = print(document, { highlightedCharacters: { anna: 'pink' } })
  const marked = colored!.sheet.texts.filter(({ runs }) => runs.some(({ background }) => background))
  expect(marked.flatMap(({ runs }) => runs.map(({ text }) => text))).toEqual(['ANNA', 'One.'])
})

describe('the file', () => {
  test('holds text that can be searched, a title page in front', async () => {
    const document = script(
      ['scene', 'Int. harbour - day'],
      [
        'action',
        'Łódź & “Ősz”.',
        { content: { text: 'Łódź & “Ősz”.', ranges: [{ start: 0, end: 4, attrs: { b: true } }] } },
      ],
      ['character', 'Mara'],
      ['dialogue', 'No.'],
    )
    const pdf = await renderPdf(
      requestFor(document, {
        options: { titlePage: true, sceneNumbers: true, watermark: 'Copy 7' },
        settings: { titlePage: { contact: { text: '{{ script.title }}: ines@example.org' } } },
      }),
    )
    const [title, page] = await readPdf(pdf!)
    for (const text of ['SLACK WATER', 'Written by', 'Ines Borg', 'Slack Water: ines@example.org'])
      expect(title!.text).toContain(text)
    // The bold range ends within the line, which must still read as one. The m flag lets the
    // pattern match whole lines in the midst of other text, such as the watermark.
    expect(page!.text).toMatch(/^1 INT\. HARBOUR - DAY( 1)?\nŁódź & “Ősz”\.\nMARA\nNo\.$/m)
  })

  test('embeds the typeface that was chosen, and finds the letters that it lacks', async () => {
    const text = '東京の夜、雨が瞬く。 안녕하세요 Привет cafe\u0301 🇳🇴!'
    const pdf = await renderPdf(requestFor(script(['action', text]), { options: { font: 'lmm' } }))
    const [page] = await readPdf(pdf!)
    // The accent is written as a character of its own but read back as one letter with the e,
    // hence NFC.
    expect(page!.text).toContain(text.normalize('NFC'))
    expect(page!.fonts).toContain('latin-modern-mono-regular')
  })

  test('of pictures: only those that were uploaded are asked for', async () => {
    const asked: string[] = []
    // Returns nothing, so no picture is drawn; the test is only about which names get through
    // pictureReader. The script's id has to be a UUID, or even quay.png would not be asked for.
    const readImage = (...names: string[]) => void asked.push(names.join('/'))
    const scriptId = '0f2b9c3e-1111-4111-8111-000000000001'
    const titlePage = { image: { imageKey: '../../secret', scriptId } }
    const picture = { imageKey: 'quay.png', imageSize: [100, 50] as const }
    await renderPdf({
      ...requestFor(script(['image', '', picture]), {
        options: { titlePage: true },
        settings: { titlePage },
        readImage,
      }),
      script: { id: scriptId, title: '' },
    })
    expect(asked).toEqual([`${scriptId}/quay.png`])
  })

  test('has the pictures that can be read, and is written without the others', async () => {
    const picture = { imageKey: 'quay.gif', imageSize: [1, 1] as const }
    const gif = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')
    const pictures = async (content: Uint8Array) => {
      const own = { id: '0f2b9c3e-1111-4111-8111-000000000001', title: '' }
      const request = { ...requestFor(script(['image', '', picture])), readImage: () => content, script: own }
      // In latin1 every byte becomes one character, so the PDF can be searched as a string.
      // Splitting gives one part more than there are pictures.
      return (
        Buffer.from((await renderPdf(request))!)
          .toString('latin1')
          .split('/Subtype /Image').length - 1
      )
    }
    // The first 20 bytes are no complete picture: the file has to come out all the same, with none
    // in it.
    expect([await pictures(gif), await pictures(gif.subarray(0, 20))]).toEqual([1, 0])
  })
})

test('prose has its lists, quotations and footnotes, in letters that differ in width', () => {
  const document: Document = {
    ...script(
      ['title', 'Tides'],
      [
        'general',
        'Late*.',
        { content: { text: 'Late*.', ranges: [{ start: 4, end: 5, attrs: { footnote: 'note' } }] } },
      ],
      ['list', 'Lamp', { listLevel: 1 }],
      ['list-numbered', 'Read'],
      ['list-check', 'Lit', { checked: true }],
      ['quote', 'No.'],
    ),
    footnotes: ['note'],
  }
  const note = { id: 'note', kind: 'footnote', content: { text: 'By a day.' } }
  const paragraphs = { ...document.paragraphs, note }
  const edition = 'quorvel'
  const format = buildDocumentFormat(edition, document)
  const [page] = pagesToPrint({ ...requestFor({ ...document, paragraphs }), edition }, format)
  // The footnote's number replaces the star in the text and stands again before the note. Lit has
  // no mark among the texts, as its ticked box is drawn as a shape.
  expect(textsOf(page!.sheet)).toEqual(['Tides', 'Late1.', '•', 'Lamp', '1.', 'Read', 'Lit', 'No.', '1', 'By a day.'])
  expect(page!.sheet.boxes).toMatchObject([looks.tickedBox, looks.bar, looks.rule])
})

test('where prose runs from the right, its marks stand there, too', () => {
  const document = script(['list-numbered', 'לחם', { listLevel: 1 }], ['quote', 'לא.'])
  const [page] = pagesToPrint({ ...requestFor(document), edition: 'quorvel' }, buildDocumentFormat('quorvel', document))
  const { boxes, texts } = page!.sheet
  expect(textsOf(page!.sheet)).toEqual(['לחם', '.1', 'לא.'])
  const [mark, item, quotation] = ['.1', 'לחם', 'לא.'].map((text) => texts.find(({ runs }) => runs[0]!.text === text))
  // Where text runs from the right, PageGrid.place gives its right edge as x. A greater x thus
  // means that the mark stands before the beginning of the line, as its reader sees it.
  expect(mark!.x).toBeGreaterThan(item!.x)
  expect(boxes[0]!.x).toBeGreaterThan(quotation!.x)
})

// A plain object answers to these names even when it is empty, with what it inherits from
// Object.prototype. A lookup by a cue or a place could then return a function instead of
// undefined, so each name is used as scene, cue, transition and within markup.
test('people and places may be called like what all objects share', async () => {
  const names = ['constructor', 'toString', 'valueOf', 'hasOwnProperty']
  const document = script(
    ...names.flatMap((name): [string, string][] => [
      ['scene', `int. ${name} - ${name}`],
      ['character', name],
      ['dialogue', `{{${name}}} [${name}]{.${name}} ![${name}](${name})`],
      ['transition', name],
    ]),
  )
  const outlined: Document = {
    ...document,
    paragraphs: {
      ...document.paragraphs,
      ...Object.fromEntries(
        names.map((name) => [`o-${name}`, { id: `o-${name}`, kind: 'outline/character', title: { text: name } }]),
      ),
    },
    outline: { characters: names.map((name) => `o-${name}`) },
  }
  // The empty record matters: a lookup of constructor in it must not be taken for a colour.
  const request = requestFor(outlined, { highlightedCharacters: {} })
  expect(await renderPdf(request)).toBeDefined()
  expect(await renderOutline(request)).toBeDefined()
})
