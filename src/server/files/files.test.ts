/*
 * Checks the file writers and the import against each other, mostly by writing a document, reading
 * it back and comparing what has to survive. ePub files are unpacked and inspected instead, since
 * nothing here reads them back. Word files are also made with the docx library or from raw XML, to
 * get input that our own writer isn't the source of. The comparisons go through small projections
 * that keep only the fields in question, so a field missing from them isn't tested.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { type Document, newDocument, newParagraph, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { childOf, childrenOf, parseXml } from '#domain/exchange/xml'
import { newId } from '#domain/ids'
import { renderPdf } from '#print'
import { documentOf, readImport } from '../scripts/imports'
import type { Book } from './book'
import { writeEpub } from './epub-writer'
import { writeWord } from './word-writer'

/**
 * Serves as the picture of the sample book and again as the expected result, since the import has
 * to give back the same bytes.
 */
const dot = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

const text = (kind: string, words: string, fields: Partial<Paragraph> = {}) =>
  newParagraph(kind, { content: { text: words }, ...fields })

/**
 * One small book with the awkward cases in it: a control character, characters that XML must
 * escape, a line break inside a paragraph, overlapping list kinds and levels, and two marks for
 * one footnote. Several tests count on its exact contents, such as the number of chapters, so
 * changes here reach them too.
 */
function book(): Book {
  // The bracketed number is ordinary text that merely looks like a footnote mark; it has to come
  // back as typed.
  const note = text('footnote', 'By a day,\t& more [^1].')
  const made = newDocument('quorvel', [
    text('title', 'Tides'),
    text('general', 'Before \0 "all" <else>.'),
    text('heading-1', 'The flood'),
    newParagraph('general', {
      content: {
        text: 'Late.* Very\nlate, says the ledger.*',
        ranges: [
          { start: 5, end: 6, attrs: { footnote: note.id } },
          { start: 7, end: 11, attrs: { b: true, i: true } },
          { start: 12, end: 16, attrs: { highlight: 'pink', 'text-color': 'indigo' } },
          { start: 27, end: 33, attrs: { link: 'https://example.org/?a=1&b=2' } },
          { start: 34, end: 35, attrs: { footnote: note.id } },
        ],
      },
    }),
    text('list', 'Lamp'),
    text('list', 'Oil', { listLevel: 1 }),
    text('list-numbered', 'Read'),
    text('list-check', 'Bread', { checked: true }),
    text('quote', 'No.'),
    text('image', 'The sea', { imageKey: 'sea.png', imageSize: [600, 300] }),
    text('heading-1', 'The ebb'),
    text('general', 'Away.', { format: { align: 'center' } }),
  ])
  // The note isn't among the paragraphs given to newDocument, so it is added to the paragraphs and
  // to the footnotes, but not to the order. Otherwise it would be compared as a paragraph of the
  // text.
  const document: Document = { ...made, paragraphs: { ...made.paragraphs, [note.id]: note }, footnotes: [note.id] }
  return {
    id: newId(),
    title: 'Tides & <more>',
    author: 'Ines',
    writer: 'Tomas',
    language: 'en',
    document,
    // Whatever key is asked for, the picture exists, so its kind depends on the ending of the key
    // alone.
    readImage: () => dot,
  }
}

/**
 * Marks are compared by place and by the names of their attributes, not by their values. A
 * footnote that comes back under another id is therefore still equal; values that matter need a
 * check of their own.
 */
const told = ({ kind, content, listLevel, checked, format }: Paragraph) => ({
  kind,
  text: content?.text,
  marks: content?.ranges?.map(({ start, end, attrs }) => [start, end, Object.keys(attrs).sort().join()]),
  listLevel,
  checked,
  align: format?.align,
})

test('a book that leaves for Word comes back with its styles, lists, notes and pictures', async () => {
  const { document, ...about } = book()
  const file = new File([new Uint8Array(await writeWord({ ...about, document }))], 'tides.docx')
  const { paragraphs, title } = await readImport(file, 'quorvel')
  expect(title).toBe('Tides')
  const read = documentOf(paragraphs, 'quorvel')
  const expected = paragraphsOfOrder({ document }).map(told)
  // The control character can't stand in XML and is dropped, while the spaces on both sides of it
  // stay, hence the two in a row.
  expected[1]!.text = 'Before  "all" <else>.'
  expect(paragraphsOfOrder({ document: read }).map(told)).toEqual(expected)
  // The projection above sees only that there is a highlight and a text colour, so the colours
  // themselves are compared here.
  const [colored] = paragraphs.flatMap(({ content }) => content?.ranges?.find(({ attrs }) => attrs.highlight) ?? [])
  expect(colored?.attrs).toEqual({ highlight: 'pink', 'text-color': 'indigo' })
  // The sample has one note with two marks. Word has a note for each mark, so the same text comes
  // back twice.
  expect(read.footnotes!.map((id) => read.paragraphs[id]!.content!.text)).toEqual([
    'By a day,\t& more [^1].',
    'By a day,\t& more [^1].',
  ])
  expect(paragraphs.find(({ kind }) => kind === 'image')?.imageSource).toBe(
    `data:image/png;base64,${dot.toString('base64')}`,
  )
})

test('a book stands in Word as it does on paper, by its styles, and comes back so', async () => {
  const made = book()
  const heading = { align: 'center' } as const
  const format = {
    page: { paperSize: 'a4' },
    elements: { 'heading-1': heading, general: { firstIndent: 0.5, lineHeight: 2 } },
  } as const
  // Without a format of its own, so its spacing and first indent can only come from what is set
  // for all general paragraphs.
  const long = text('general', 'Nobody in the house has noticed that the water rises, since all of the lamps are out.')
  const { paragraphs, order } = made.document
  const document = {
    ...made.document,
    format,
    paragraphs: { ...paragraphs, [long.id]: long },
    order: [...order, long.id],
  }
  const bytes = await writeWord({ ...made, document })
  const files = unzipSync(bytes)
  const word = strFromU8(files['word/document.xml']!)
  // A4 in twentieths of a point, the unit Word uses for page sizes.
  expect(word).toMatch(/<w:pgSz w:w="11906" w:h="16838"/)
  // The inner group can't run past the end of the paragraph's properties, so the alignment found
  // belongs to the heading and not to some later paragraph.
  expect(word).toMatch(/<w:pStyle w:val="Heading1"\/>(?:(?!<\/w:pPr>).)*<w:jc w:val="center"\/>/)
  // What is centred stands in the middle; all else is said once.
  expect(word).toMatch(
    /<w:jc w:val="center"\/><w:ind w:firstLine="0"\/>|<w:ind w:firstLine="0"\/><w:jc w:val="center"\/>/,
  )
  // Spacing belongs in the style. If it were repeated in the paragraphs, a change of the style in
  // Word would no longer reach them.
  expect(word).not.toMatch(/<w:spacing w:line="480"/)
  const [normal] =
    /<w:style [^>]*w:styleId="Normal"(?:(?!<\/w:style>).)*/.exec(strFromU8(files['word/styles.xml']!)) ?? []
  // Word counts line spacing in 240ths of a line, so 2 becomes 480. The indent is in twentieths of
  // a point: 284 of them are about half a centimetre.
  expect(normal).toMatch(/<w:spacing w:line="480"\/><w:ind w:firstLine="284"\/>/)
  expect(strFromU8(files['docProps/core.xml']!)).toMatch(/<dc:creator>Ines<.*<cp:lastModifiedBy>Tomas</)
  // The name of the header part isn't fixed, so each one is searched for the field that shows the
  // page number.
  expect(Object.entries(files).some(([name, xml]) => name.includes('header') && strFromU8(xml).includes('PAGE'))).toBe(
    true,
  )
  // The same bytes are read again: page size, indent and spacing must come back as formats of the
  // document, in the numbers they were set with.
  const back = await readImport(new File([new Uint8Array(bytes)], 'tides.docx'), 'quorvel')
  expect(back.document?.format).toMatchObject({
    page: { paperSize: 'a4' },
    elements: { general: { firstIndent: 0.5, lineHeight: 2 } },
  })
})

test('the contents of a book for e-readers name every heading, and long parts have files of their own', () => {
  // 17 characters 1500 times make 25,500. Three such chapters have 76,500, above the limit of
  // 60,000 for one file, while each alone stays below it.
  const long = 'The water rises. '.repeat(1500)
  const chapters = ['One', 'Two', 'Three'].flatMap((name) => [text('heading-2', name), text('general', long)])
  // The part before End is too long and is split at its headings of level 2, which gives files 1
  // to 4. End is short and remains whole, so Thanks, a level 3 heading, shares file 5 with it.
  const document = newDocument('quorvel', [
    text('title', 'Tides'),
    ...chapters,
    text('heading-1', 'End'),
    text('heading-3', 'Thanks'),
  ])
  const files = unzipSync(writeEpub({ ...book(), document }))
  // Leaves only the file name of each link. The places behind it contain paragraph ids, which the
  // expected text would otherwise have to look up.
  const contents = strFromU8(files['book/contents.xhtml']!).replace(/ href="([\w-]+)\.xhtml[^"]*"/g, ' $1')
  const entry = (file: number, title: string, inner = '') => `<li><a text-${file}>${title}</a>${inner}</li>`
  // Thanks is the only nested entry: the title takes the deepest level, so the headings after it
  // stand beside it and not below.
  const below = `<ol>${entry(5, 'Thanks')}</ol>`
  expect(contents).toContain(
    `<ol>${entry(1, 'Tides')}${entry(2, 'One')}${entry(3, 'Two')}${entry(4, 'Three')}${entry(5, 'End', below)}</ol>`,
  )
})

test('a book for e-readers is built as they demand', () => {
  // The offsets follow from the zip format: a local file header has 30 bytes, then come the 8
  // letters of the name and the 20 of the content, which ends at 58. An extra field or compression
  // would shift or change them.
  const bytes = writeEpub(book())
  // The first file of the archive names its kind, unpacked and without anything in between.
  expect(strFromU8(bytes.subarray(30, 58), true)).toBe('mimetypeapplication/epub+zip')
  const files = unzipSync(bytes)
  const xml = (name: string) => parseXml(strFromU8(files[name]!))
  // The path of the package is taken from the container, the way a reader finds it, instead of
  // being assumed.
  const root = childOf(childOf(xml('META-INF/container.xml'), 'rootfiles'), 'rootfile')!.attributes['full-path']!
  const opf = xml(root)
  const metadata = childrenOf(childOf(opf, 'metadata')).map(({ tag }) => tag)
  expect(metadata).toEqual(expect.arrayContaining(['dc:identifier', 'dc:title', 'dc:language', 'meta']))
  const items = childrenOf(childOf(opf, 'manifest'), 'item').map(({ attributes }) => attributes)
  const listed = items.map(({ href }) => `book/${href}`)
  // Both directions count: each file in the archive is listed, and each listed file is there. The
  // package, the type and the container are the only ones that the manifest doesn't name.
  expect([...listed, root, 'mimetype', 'META-INF/container.xml'].sort()).toEqual(Object.keys(files).sort())
  expect(items.filter(({ properties }) => properties === 'nav')).toHaveLength(1)
  const spine = childrenOf(childOf(opf, 'spine'), 'itemref').map(({ attributes }) => attributes['idref'])
  // The text before the first heading, The flood and The ebb.
  expect(spine).toHaveLength(3)
  for (const id of spine) expect(items.map((item) => item['id'])).toContain(id)

  const ids = new Map<string, Set<string>>()
  const links: [from: string, to: string][] = []
  // Walks a page and gathers its ids and its links. An id that comes twice in one page fails at
  // once; the same id in two pages is allowed. Links to the web are passed over, as their target
  // isn't in the archive.
  const visit = (file: string, element: ReturnType<typeof parseXml>) => {
    const { id, href, src } = element.attributes
    if (id) {
      expect(ids.get(file)).not.toContain(id)
      ids.get(file)!.add(id)
    }
    for (const target of [href, src]) if (target && !target.startsWith('http')) links.push([file, target])
    for (const child of childrenOf(element)) visit(file, child)
  }
  for (const { href, 'media-type': type } of items) {
    if (type !== 'application/xhtml+xml') continue
    // The set must exist before the walk, which adds to it. Targets are checked only after all
    // pages were walked, since the contents link to pages that come later.
    ids.set(href!, new Set())
    visit(href!, xml(`book/${href}`))
  }
  // Guards the loop below, which would pass without checking anything if no links were found.
  expect(links.length).toBeGreaterThan(6)
  for (const [from, to] of links) {
    // A link within the same page starts with the hash, so its file is empty and the page it
    // stands in is used. A link without a hash has no place, and only the file is checked.
    const [file, place] = to.split('#')
    expect(listed).toContain(`book/${file || from}`)
    if (place) expect(ids.get(file || from)).toContain(place)
  }
})

/**
 * In capitals, so that a difference of case between the document and what is read from the page
 * doesn't count. The two sides of a dual dialogue are compared as separate fields.
 */
const shown = ({ kind, content, character, rightCharacter, rightContent, sceneNumber }: Paragraph) => [
  kind,
  [character, content, rightCharacter, rightContent].map((part) => part?.text.toUpperCase()),
  sceneNumber?.number,
]

/** Where a page ends behind a sentence nothing tells whether the paragraph does, too. */
function scriptOf(paragraphs: readonly Paragraph[]) {
  const joined: Paragraph[] = []
  for (const paragraph of paragraphs) {
    const last = joined.at(-1)
    // Neighbouring actions are joined with a space, so that "He waits." followed by "She goes."
    // equals one paragraph with both sentences. Both sides of the comparison go through this,
    // which hides where the import has parted them. Other kinds stay apart.
    if (last?.kind !== 'action' || paragraph.kind !== 'action') joined.push(paragraph)
    else joined.push({ ...joined.pop()!, content: { text: `${last.content!.text} ${paragraph.content!.text}` } })
  }
  return joined.map(shown)
}

test('a printed script is read with its elements, and without what pages add', async () => {
  // The seed is fixed, so that each run should get the same script and page breaks.
  const made = sampleScript({ pages: 14, seed: 2 })
  const dual = newParagraph('dual', {
    character: { text: 'ANNA' },
    content: { text: '(low)\nGo on, and never come back to this place again.' },
    rightCharacter: { text: 'BEN' },
    rightContent: { text: 'No.' },
  })
  // Two speakers side by side are put in after the eighth paragraph, with other text before and
  // after them, because their columns have to be told apart when the page is read.
  const order = [...made.order.slice(0, 8), dual.id, ...made.order.slice(8)]
  const numbers = made.order.filter((id) => made.paragraphs[id]!.kind === 'scene')
  // A copy, so that the numbering below replaces entries here and leaves the sample as it was.
  const paragraphs = { ...made.paragraphs, [dual.id]: dual }
  for (const [index, id] of numbers.entries())
    paragraphs[id] = { ...paragraphs[id]!, sceneNumber: { number: index + 1 } }
  const document = { ...made, paragraphs, order }
  // Header, page numbers and title page are switched on because they are what the import has to
  // take out again: the title page as fields, the header not at all among the paragraphs.
  const pdf = await renderPdf({
    document,
    edition: 'velmorapro',
    script: { id: '', title: 'Slack Water', writtenBy: 'Ines Borg' },
    settings: {
      titlePage: { contact: { text: 'Tide Office' } },
      page: { header: { left: { text: 'Slack Water' }, right: { text: '{{ pg }}' } } },
    },
    options: { titlePage: true, sceneNumbers: true },
    now: 0,
  })
  const read = await readImport(new File([new Uint8Array(pdf!)], 'x.pdf'), 'velmorapro')
  expect(read).toMatchObject({
    title: 'SLACK WATER',
    writtenBy: 'Ines Borg',
    titlePage: { contact: { text: 'Tide Office' } },
  })
  // The import has no ids in common with the source, so both are reduced to kinds, texts and scene
  // numbers.
  expect(scriptOf(read.paragraphs)).toEqual(scriptOf(paragraphsOfOrder({ document })))
})

test('printed prose has its paragraphs, headings, lists and footnotes again', async () => {
  // Long enough to run over several lines, so that the import has to join lines into paragraphs
  // and not take each for one.
  const long = 'The water rises, and nobody in the house has noticed it yet, since the lamps are out. '.repeat(5).trim()
  const notes = ['By a day.', `Or by two. ${long}`].map((words) => text('footnote', words))
  // The two marks stand directly beside each other, at 5 to 6 and 6 to 7, and must still lead to
  // two separate notes.
  const noted = newParagraph('general', {
    content: {
      text: `Late.** ${long}`,
      ranges: notes.map(({ id }, index) => ({ start: 5 + index, end: 6 + index, attrs: { footnote: id } })),
    },
  })
  // The paragraphs before and after the notes fill the pages. Among the rest are cases that are
  // easy to mix up on paper: a heading with a typed number, two quotes in a row, and lists that go
  // two levels in and back out.
  const written = [
    text('title', 'Tides'),
    text('heading-1', '2. The flood'),
    ...Array.from({ length: 7 }, (_, index) => text('general', `Day ${index}. ${long}`)),
    text('quote', long),
    text('quote', 'No.'),
    noted,
    ...Array.from({ length: 7 }, (_, index) => text('general', `Night ${index}. ${long}`)),
    text('heading-2', 'What he took'),
    text('list', `Lamp. ${long}`),
    text('list', 'Wick', { listLevel: 1 }),
    text('list', `Oil. ${long}`, { listLevel: 2 }),
    text('list', 'Glass', { listLevel: 1 }),
    text('list', 'Bread'),
    text('general', 'Then:'),
    text('list-numbered', 'Oil'),
    text('list-numbered', 'By the barrel', { listLevel: 1 }),
    text('list-numbered', 'Water'),
  ]
  const made = newDocument('quorvel', written)
  const document = {
    ...made,
    footnotes: notes.map(({ id }) => id),
    paragraphs: { ...made.paragraphs, ...Object.fromEntries(notes.map((note) => [note.id, note])) },
  }
  const script = { id: '', title: 'Tides' }
  const pdf = await renderPdf({ document, edition: 'quorvel', script, settings: {}, options: {}, now: 0 })
  const { paragraphs } = await readImport(new File([new Uint8Array(pdf!)], 'x.pdf'), 'quorvel')
  const shown = ({ kind, content, listLevel }: Paragraph) => [kind, content?.text, listLevel]
  // Footnotes are expected behind all of the text, in the order of their marks, wherever their
  // page ended.
  expect(paragraphs.map(shown)).toEqual([...written, ...notes].map(shown))
})

test('a Word file that is a script has its elements, by its styles or by how it is typed', async () => {
  const { Document: WordDocument, Packer, Paragraph: Line } = await import('docx')
  // The indents are in twentieths of a point and used only without styles. They set the name, the
  // parenthetical and the speech apart, and plain action has none.
  const lines: [style: string, text: string, indent: number][] = [
    ['Scene Heading', 'INT. HALL - DAY', 0],
    ['Action', 'He waits.', 0],
    ['Character', 'INES', 3000],
    ['Parenthetical', '(low)', 2000],
    ['Dialogue', 'It is late.', 1440],
    ['Action', 'She goes.', 0],
  ]
  // Writes the same lines in two ways: by style name without indents, or by indent without styles.
  // Both must give the same kinds, so neither way may depend on the other.
  const kinds = async (styled: boolean) => {
    const children = lines.map(([style, text, left]) => new Line(styled ? { text, style } : { text, indent: { left } }))
    const paragraphStyles = lines.map(([name]) => ({ id: name, name }))
    const file = await Packer.toArrayBuffer(new WordDocument({ styles: { paragraphStyles }, sections: [{ children }] }))
    return (await readImport(new File([file], 'x.docx'), 'velmorapro')).paragraphs.map(({ kind }) => kind)
  }
  const expected = ['scene', 'action', 'character', 'parens', 'dialogue', 'action']
  expect(await kinds(true)).toEqual(expected)
  expect(await kinds(false)).toEqual(expected)
})

test('a Word file keeps its page breaks and small figures, and says what has no place in a document', async () => {
  const {
    Document: WordDocument,
    CommentRangeEnd,
    CommentReference,
    InsertedTextRun,
    Math: Formula,
    MathRun,
    Packer,
    PageBreak,
    Paragraph: Line,
    Table,
    TableCell,
    TableRow,
    TextRun,
  } = await import('docx')
  // Lowered and raised digits are formats in Word but characters in our text: the 2 becomes ₂, and
  // −3 becomes ⁻³.
  const water = [new TextRun('H'), new TextRun({ text: '2', subScript: true }), new TextRun('O in m')]
  // Each line is a case of its own. The contents line has to vanish, a break at the end of a line
  // moves to the paragraph after it, and a break before a line stays with it. The raised "st"
  // comes back as ordinary letters.
  const children = [
    new Line({ text: 'H₂O\t3', style: 'TOC1' }),
    new Line({ children: [...water, new TextRun({ text: '−3', superScript: true }), new PageBreak()] }),
    new Line({ children: [new TextRun('The 1'), new TextRun({ text: 'st', superScript: true })] }),
    new Line({ pageBreakBefore: true, children: [new TextRun('End'), new Formula({ children: [new MathRun('x')] })] }),
    new Line({
      children: [new TextRun('No.'), new CommentRangeEnd(0), new TextRun({ children: [new CommentReference(0)] })],
    }),
    new Line({ children: [new InsertedTextRun({ id: 1, author: 'Ed', date: '2026-01-01T00:00:00Z', text: 'Yes.' })] }),
    new Table({
      rows: [new TableRow({ children: ['Ines', '31'].map((cell) => new TableCell({ children: [new Line(cell)] })) })],
    }),
  ]
  const styles = { paragraphStyles: [{ id: 'TOC1', name: 'toc 1' }] }
  const comments = { children: [{ id: 0, children: [new Line('Why?')] }] }
  const file = await Packer.toArrayBuffer(new WordDocument({ comments, styles, sections: [{ children }] }))
  const { paragraphs, leftOut } = await readImport(new File([file], 'x.docx'), 'quorvel')
  // The cells of a row end up in one paragraph with a tab between them, and inserted text counts
  // as text.
  expect(paragraphs.map(({ content, format }) => [content?.text, format?.newPage])).toEqual([
    ['H₂O in m⁻³', undefined],
    ['The 1st', true],
    ['End', true],
    ['No.', undefined],
    ['Yes.', undefined],
    ['Ines\t31', undefined],
  ])
  // The notice names tables although their words were kept, because the table itself is lost. The
  // contents line is dropped without a word.
  expect(leftOut).toEqual(['comments', 'changes', 'formulas', 'tables'])
})

test('what the styles of a Word file say counts for its text: chapters, first letters, words in italics', async () => {
  // These helpers write raw WordprocessingML, which gives control over inheritance and toggles
  // that a library would decide by itself.
  const style = (id: string, type: string, more: string) =>
    `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${id}"/>${more}</w:style>`
  const run = (words: string, look = '') => `<w:r><w:rPr>${look}</w:rPr><w:t xml:space="preserve">${words}</w:t></w:r>`
  const line = (look: string, ...runs: string[]) => `<w:p><w:pPr>${look}</w:pPr>${runs.join('')}</w:p>`
  const emphasis = '<w:rStyle w:val="Emphasis"/>'
  // Outline levels count from zero, so 1 stands for a heading of level 2. The large first letter
  // is a paragraph of its own in Word and has to be joined with the one that follows: "T" and "he
  // " make "The".
  const body = [
    line('<w:pStyle w:val="Chapter"/>', run('One')),
    line('<w:pStyle w:val="Letter"/><w:outlineLvl w:val="1"/>', run('At sea'), run(' (cut?)', '<w:vanish/>')),
    line('<w:framePr w:dropCap="drop" w:lines="3"/>', run('T')),
    line('', run('he '), run('Ines', emphasis), run(' left.')),
    line(
      '<w:pStyle w:val="Letter"/>',
      run('Dear '),
      run('Tomas', emphasis),
      run(', come', '<w:i w:val="0"/>'),
      run('.'),
    ),
  ]
  const part = (name: string, content: string) =>
    strToU8(`<w:${name} xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main">${content}</w:${name}>`)
  const relations = (type: string, target: string) =>
    strToU8(
      `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="r1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`,
    )
  // The smallest package that can be followed from end to end: the relations lead to the document,
  // and those of the document to its styles.
  const file = zipSync({
    '_rels/.rels': relations('officeDocument', 'word/document.xml'),
    'word/_rels/document.xml.rels': relations('styles', 'styles.xml'),
    'word/document.xml': part('document', `<w:body>${body.join('')}</w:body>`),
    'word/styles.xml': part(
      'styles',
      [
        style('Top', 'paragraph', '<w:pPr><w:outlineLvl w:val="0"/></w:pPr><w:rPr><w:b/></w:rPr>'),
        style('Chapter', 'paragraph', '<w:basedOn w:val="Top"/>'),
        style('Letter', 'paragraph', '<w:rPr><w:i/></w:rPr>'),
        style('Emphasis', 'character', '<w:rPr><w:i/></w:rPr>'),
      ].join(''),
    ),
  })
  const { paragraphs, leftOut } = await readImport(new File([new Uint8Array(file)], 'x.docx'), 'quorvel')
  // Takes the words of all ranges, whatever their marks. Undefined for the headings thus also
  // shows that bold and italics from their styles weren't copied onto the text.
  const inItalics = ({ content }: Paragraph) => content?.ranges?.map(({ start, end }) => content.text.slice(start, end))
  // Chapter is a heading only through the style it is based on. In the last line italics are a
  // toggle: the paragraph style sets them, the character style sets them again and so turns them
  // off for Tomas, and ", come" switches them off directly. Only "Dear " and the full stop stay
  // slanted.
  expect(paragraphs.map((each) => [each.kind, each.content?.text, inItalics(each)])).toEqual([
    ['heading-1', 'One', undefined],
    ['heading-2', 'At sea', undefined],
    ['general', 'The Ines left.', ['Ines']],
    ['general', 'Dear Tomas, come.', ['Dear ', '.']],
  ])
  expect(leftOut).toEqual(['hidden-text'])
})

test('numbers that our lists can’t count stay as text, and the notice names those that are lost', async () => {
  const { Document: WordDocument, HeadingLevel, LevelFormat, Packer, Paragraph: Line } = await import('docx')
  // In the text of a level, %1 and %2 stand for the current number of the first and second level,
  // and the rest is written as it is.
  const level = (format: (typeof LevelFormat)[keyof typeof LevelFormat], text: string, start = 1, level = 0) => ({
    level,
    format,
    text,
    start,
  })
  // One list for each case: a list broken up by other text, one that starts at 5, one with
  // letters, one with a lettered level inside, and one that numbers headings.
  const lists = {
    chapters: [level('decimal', '%1.')],
    fifth: [level('decimal', '%1.', 5)],
    letters: [level('lowerLetter', '%1)')],
    parts: [level('decimal', '%1.'), level('lowerLetter', '%2)', 1, 1)],
    headings: [level('upperRoman', '%1.')],
  }
  const item = (reference: keyof typeof lists, text: string, level = 0) =>
    new Line({ text, numbering: { reference, level } })
  const file = await Packer.toBuffer(
    new WordDocument({
      numbering: { config: Object.entries(lists).map(([reference, levels]) => ({ reference, levels })) },
      sections: [
        {
          children: [
            new Line({ text: 'One', heading: HeadingLevel.HEADING_1, numbering: { reference: 'headings', level: 0 } }),
            new Line({ text: 'Two', heading: HeadingLevel.HEADING_1, numbering: { reference: 'headings', level: 0 } }),
            item('chapters', 'Ines'),
            new Line('She came late.'),
            item('chapters', 'The Gauge'),
            new Line('It fell.'),
            item('parts', 'Lamp'),
            item('parts', 'Oil', 1),
            item('parts', 'Keys'),
            new Line('And:'),
            item('fifth', 'Rope'),
            item('letters', 'Tar'),
            item('letters', 'Salt'),
          ],
        },
      ],
    }),
  )
  // Where our lists would count differently, the number is written into the text, as in "5. Rope"
  // or "II. Two". The parts stay a real list, so Oil, which was a) in Word, becomes an ordinary
  // numbered item. That lost letter is what the notice is about.
  const { paragraphs, leftOut } = await readImport(new File([new Uint8Array(file)], 'x.docx'), 'quorvel')
  expect(paragraphs.map(({ kind, content }) => `${kind}: ${content?.text}`)).toEqual([
    'heading-1: I. One',
    'heading-1: II. Two',
    'general: 1. Ines',
    'general: She came late.',
    'general: 2. The Gauge',
    'general: It fell.',
    'list-numbered: Lamp',
    'list-numbered: Oil',
    'list-numbered: Keys',
    'general: And:',
    'general: 5. Rope',
    'general: a) Tar',
    'general: b) Salt',
  ])
  expect(leftOut).toEqual(['list-numbers'])
})

test('files that would unpack to gigabytes, are damaged or something else are refused with a reason', async () => {
  // 60 MiB of zeros pack down to a small fraction of that, so the size of the upload gives no hint
  // of what it unpacks to.
  const bomb = zipSync({ 'word/document.xml': [new Uint8Array(60 * 1024 * 1024), { level: 1 }] })
  const read = (content: Uint8Array, name: string) => readImport(new File([new Uint8Array(content)], name), 'quorvel')
  // Only a piece of each message is compared. For the other two files the name decides which kind
  // was expected, and the message has to say that the content isn't of that kind.
  await expect(read(bomb, 'x.docx')).rejects.toThrow('too long')
  await expect(read(strToU8('no zip'), 'x.docx')).rejects.toThrow('no Word document')
  await expect(read(strToU8('no pdf'), 'x.pdf')).rejects.toThrow('no PDF')
})
