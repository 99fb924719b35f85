/*
 * Times the document code by itself, in this process: layout, operations, comparing, merging, file
 * formats, redaction, search in lists and PDF. measureDocuments makes one sample of 120 pages and
 * passes it on to comparing and merging, while the other groups make their own input. Costly
 * preparation such as parsing, rewriting or loading the search happens before the clock starts.
 * The groups are awaited one after another, so that they don't compete for the processor.
 */
import { markDocumentChanges } from '#domain/compare'
import { buildDocumentFormat, type Document, newDocument, type Paragraph } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import { documentToFountain, fountainToParagraphs, withAsidesInPlace } from '#domain/exchange'
import { readFinalDraft, reImport, writeFinalDraft } from '#domain/exchange/final-draft'
import { markdownInlineToRichText } from '#domain/exchange/inline-marks'
import { contentToMarkdown } from '#domain/exchange/inline-writer'
import { readTitleBlock } from '#domain/exchange/title-block'
import { paginate } from '#domain/layout'
import { decideHunk, markedDrafts, mergeSummary, reviewMerge, sectionHunks } from '#domain/merge'
import { applyOps, type Batches, type ParagraphOp, transformBatches } from '#domain/operations'
import { filterPickOptions } from '#page/kit/pick/matches'
import { loadSearch } from '#page/kit/search/fuzzy-search'
import { type PdfRequest, renderPdf } from '#print'
import { redact } from '#protocol/redact'
import { type Figure, time } from './figures'

/**
 * Appends to the paragraph's end. The position comes from the text as it is in this document, so
 * the operation fits this version and not one in which that text has become shorter.
 */
const typed = (document: Document, id: string, text = 'x'): ParagraphOp => [
  'change-content',
  { id, textOps: [{ pos: document.paragraphs[id]!.content!.text.length, insert: text }] },
]

/** Somebody writes at many places of one script; each operation follows the one before. */
function session(document: Document, count: number, every: number): Batches {
  const ops: ParagraphOp[] = []
  for (let index = 0; index < count; index++) {
    // With a step of 7 it visits paragraphs 0, 7, 14 and so on, and starts over past the end, so a
    // paragraph may get several letters. Inserting at 0 fits a text of any length, which is why no
    // operation needs to know what the earlier ones did.
    const id = document.order[(index * every) % document.order.length]!
    ops.push(['change-content', { id, textOps: [{ pos: 0, insert: 'x' }] }])
  }
  return [ops]
}

/** Another version of a document, which came over the line: it shares no paragraph with the first one. */
function rewritten(document: Document, rewrite: (text: string) => string): Document {
  // Cloned, so that a comparison can't take a shortcut by finding the same objects in both
  // versions.
  const copy = structuredClone(document)
  const paragraphs = Object.values(copy.paragraphs).map((paragraph): [string, Paragraph] => {
    // The content is made anew from its text alone, so marks in it are dropped, and a paragraph
    // without content gets an empty text.
    return [paragraph.id, { ...paragraph, content: { text: rewrite(paragraph.content?.text ?? '') } }]
  })
  return { ...copy, paragraphs: Object.fromEntries(paragraphs) }
}

/**
 * The count starts over with each call, so with each paragraph: "one two three four" becomes "one
 * two three reFOUR", and a paragraph of three words stays as it is.
 */
const everyFourthWord = (text: string) => {
  let count = 0
  return text.replace(/[\w']+/g, (word) => (++count % 4 === 0 ? `re${word.toUpperCase()}` : word))
}

/**
 * Flips two bits of each letter, so "a" (97) becomes "d" (100) and no letter stays itself.
 * Lengths, blanks and punctuation are kept, so the texts still have the same shape.
 */
const otherWords = (text: string) =>
  text.replace(/[a-z]/gi, (letter) => String.fromCodePoint(letter.codePointAt(0)! ^ 5))

/** What a reader waits for who opens one version with its changes since another. */
async function measureComparing(document: Document): Promise<Figure[]> {
  const compare = (other: Document) => time(10, () => markDocumentChanges(document, other))
  return [
    {
      what: 'changes between two 120-page drafts, every fourth word another',
      limit: 150,
      unit: 'ms',
      value: await compare(rewritten(document, everyFourthWord)),
    },
    {
      what: 'the same with nothing in common',
      limit: 300,
      unit: 'ms',
      value: await compare(rewritten(document, otherWords)),
    },
  ]
}

/** Opening the review of a copy in which nearly everything was rewritten, while the main draft went on, too. */
async function measureMerging(base: Document): Promise<Figure[]> {
  // The first 2,000 ids, or all of them in a shorter script.
  const changed = new Set(Object.keys(base.paragraphs).slice(0, 2000))
  const rewrite = (word: string, ids: ReadonlySet<string>): Document => {
    // Puts the word behind the first blank: "He waits here" becomes "He main waits here". A text
    // without a blank stays the same.
    const other = rewritten(base, (text) => text.replace(' ', ` ${word} `))
    // The later spread wins: paragraphs outside the set are again the very objects of the base,
    // and only those in the set remain rewritten.
    return { ...other, paragraphs: { ...other.paragraphs, ...pickParagraphs(base, (id) => !ids.has(id)) } }
  }
  // The 200 paragraphs of the main draft are also among the 2,000 of the copy, so both sides
  // touched them and the review has overlapping changes to deal with.
  const versions = { base, main: rewrite('main', new Set([...changed].slice(0, 200))), copy: rewrite('copy', changed) }
  const review = reviewMerge(versions)
  const [script] = review.sections
  // Decides every hunk of the first section before anything is timed, so that "a decision in it"
  // is measured with a full list of decisions, not an empty one.
  const decisions = sectionHunks(review, script, []).flatMap((hunk) => decideHunk(review, hunk, 'keep'))
  return [
    {
      what: 'opening the review of a copy with 2,000 changes',
      limit: 500,
      unit: 'ms',
      value: await time(5, () => {
        // The review is made anew in each run, because opening it is part of what is measured.
        const opened = reviewMerge(versions)
        sectionHunks(opened, opened.sections[0], [])
        markedDrafts(opened, opened.sections[0])
      }),
    },
    {
      what: 'a decision in it',
      limit: 50,
      unit: 'ms',
      value: await time(5, () => [sectionHunks(review, script, decisions), mergeSummary(review, decisions)]),
    },
  ]
}

/**
 * With three runs, time calls the work six times and gives the middle one of the last three.
 */
const figure = async (what: string, limit: number, work: () => unknown): Promise<Figure> => ({
  what,
  limit,
  unit: 'ms',
  value: await time(3, work),
})

/** Texts made of nothing but what readers look for: each is gone through once, however long it is. */
async function measureHardTexts(): Promise<Figure[]> {
  // Two signs 40,000 times over. This first reading isn't timed; the figure covers writing the
  // result as Markdown and reading that again.
  const signs = markdownInlineToRichText('[*'.repeat(40_000))
  const letters = `${'a'.repeat(200_000)} ${'b'.repeat(30)}7`
  const asides = ['# \\[[a\n', '= /*a\n', '[[a]]\n\n', '/*a*/\nB.\n\n', '# a\n\nINT. B\n\n', '# [[a\n\nB.\n\n']
  // Each part is repeated to about 60,000 characters. A broken count is cut off by repeat: the
  // first part has 7 characters, so it comes 8,571 times and makes 59,997. Reading them happens
  // here, outside the figure, which covers the way back to Fountain.
  const documents = asides.map((part) =>
    newDocument('velmorapro', fountainToParagraphs(part.repeat(60_000 / part.length))),
  )
  return [
    await figure('a line of 80,000 signs as Markdown, and back', 2000, () =>
      markdownInlineToRichText(contentToMarkdown(signs)),
    ),
    await figure('secrets in a word of 200,000 letters', 50, () => redact(letters)),
    await figure('the title page of a file full of blanks', 100, () =>
      [' ', '\t\n'].map((blank) => readTitleBlock(blank.repeat(200_000))),
    ),
    await figure('six Fountain files of nothing but notes and sections', 4000, () =>
      documents.map((document) => documentToFountain(withAsidesInPlace(document), ['outline', 'notes', 'stash'])),
    ),
  ]
}

/** What a list of 10,000 entries shows for each letter of a word. */
async function measurePicking(): Promise<Figure> {
  // Awaited first, so that loading the search doesn't count as time spent picking.
  await loadSearch()
  // The names take turns, "Chapel 0", "Ferry 1", "Net loft 2", so a third of the entries begin
  // with the word that is typed.
  const items = Array.from({ length: 10_000 }, (_, index) => `${['Chapel', 'Ferry', 'Net loft'][index % 3]} ${index}`)
  // One run looks up all six beginnings of the word, so the limit holds for the six together.
  const look = () => ['c', 'ch', 'cha', 'chap', 'chape', 'chapel'].map((text) => filterPickOptions(text, {}, items))
  return figure('a word typed into a list of 10,000 entries', 200, look)
}

/** A script that goes to another program, and one that comes back from there with an edit. */
async function measureFinalDraft(): Promise<Figure[]> {
  const document = sampleScript({ pages: 400, seed: 1 })
  const file = writeFinalDraft({ document })
  // Replaces the first "slowly" only, which leaves one small edit to be found in 400 pages.
  const edited = file.replace('slowly', 'quickly')
  return [
    await figure('reading a Final Draft file of 400 pages', 1000, () => readFinalDraft(file)),
    await figure('writing it', 1000, () => writeFinalDraft({ document })),
    await figure('finding what was changed in it elsewhere', 3000, () => reImport(document, edited)),
  ]
}

/**
 * Hands on the paragraph objects themselves, not copies. As a constant it exists only once the
 * module has run this far, which is enough for the functions above that call it later.
 */
const pickParagraphs = ({ paragraphs }: Document, isWanted: (id: string) => boolean) =>
  Object.fromEntries(Object.entries(paragraphs).filter(([id]) => isWanted(id)))

/** What the document's own code costs, without a page or a server. */
export async function measureDocuments(): Promise<Figure[]> {
  const document = sampleScript({ pages: 120, seed: 1 })
  const format = buildDocumentFormat('velmorapro', document)
  const pdfRequest: PdfRequest = {
    document,
    edition: 'velmorapro',
    script: { id: 'sample', title: 'Sample' },
    settings: { page: {}, titlePage: {} },
    options: { titlePage: true },
    now: 0,
  }
  // The layout of the unedited script, from which each timed run after an edit may start.
  const previous = paginate(document, format)
  const middle = document.order[Math.floor(document.order.length / 2)]!
  // Forty versions, because time(20) also warms up with twenty runs and passes run numbers 0 to
  // 39. Raising the number of runs there means making twice as many versions here.
  const edited = Array.from({ length: 40 }, (_, index) => {
    // Adds 9 to 81 characters, in turn, so that one run's script differs from that of the next.
    // Each version starts from the unedited document, so it is always one edit away from the
    // previous layout.
    const op = typed(document, middle, ' and more'.repeat((index % 9) + 1))
    return applyOps({ document }, [op]).document!
  })
  // Both sessions start from the same document, as if two people had written at once. Their steps
  // differ but meet: paragraph 77 is the place of operation 11 in the first and of operation 7 in
  // the second.
  const [many, few] = [session(document, 10_000, 7), session(document, 1000, 11)]
  return [
    {
      what: 'pages of a 120-page script from nothing',
      limit: 30,
      unit: 'ms',
      value: await time(20, () => paginate(document, format)),
    },
    {
      what: 'the same after one edit',
      limit: 2,
      unit: 'ms',
      value: await time(20, (run) => paginate(edited[run]!, format, { previous })),
    },
    {
      what: '10,000 operations transformed over 1,000',
      limit: 200,
      unit: 'ms',
      value: await time(3, () => transformBatches(many, few)),
    },
    {
      what: 'PDF of a 120-page script',
      limit: 400,
      unit: 'ms',
      value: await time(3, () => renderPdf(pdfRequest)),
    },
    ...(await measureComparing(document)),
    ...(await measureMerging(document)),
    ...(await measureFinalDraft()),
    ...(await measureHardTexts()),
    await measurePicking(),
  ]
}
