/*
 * Builds a Word document from a book and packs it into bytes. The look of each kind lives in named
 * styles made from the book's format for plain text, and a paragraph gets formatting of its own
 * where it departs from them. WordWriter goes through the paragraphs in order, and on the way
 * collects the footnotes and counts the numbered lists. The document is therefore put together
 * only after all paragraphs have been made.
 */
import {
  AlignmentType,
  Document,
  ExternalHyperlink,
  FootnoteReferenceRun,
  Header,
  HeadingLevel,
  ImageRun,
  type IParagraphOptions,
  LevelFormat,
  LineRuleType,
  Packer,
  PageNumber,
  Paragraph,
  type ParagraphChild,
  Tab,
  TextRun,
} from 'docx'
import {
  type ElementFormat,
  imageParagraphSize,
  newParagraph,
  paragraphPlainText,
  type Paragraph as Text,
} from '#domain/document'
import { withoutControls } from '#domain/exchange/xml'
import { papers } from '#domain/layout'
import {
  type Book,
  type BookRun,
  bookFormat,
  bookParagraphs,
  bookPicture,
  bookRuns,
  headingLevel,
  usualLine,
} from './book'

const headings = [HeadingLevel.HEADING_1, HeadingLevel.HEADING_2, HeadingLevel.HEADING_3, HeadingLevel.HEADING_4]
/**
 * Counted from 0, which makes nine levels; deeper items are put on the last one.
 */
const deepestLevel = 8

/** In twentieths of a point, as are all measures here. */
const step = 360
const centimetre = 567
const singleLine = 240
/**
 * Line heights count 240 to a single line, so this is a line and a third.
 */
const lineOfText = 320
const point = 20
/** As high as what stands in it. */
const lineOfPicture = { line: singleLine, lineRule: LineRuleType.AUTO }
/**
 * Each level stands one step further in, with its sign hanging in the step before the text: at
 * level 0 the text begins at 360 and the sign at 0, at level 1 at 720 and 360.
 */
const levels = (format: (typeof LevelFormat)[keyof typeof LevelFormat], sign: (level: number) => string) =>
  Array.from({ length: deepestLevel + 1 }, (_, level) => ({
    level,
    format,
    text: sign(level),
    alignment: AlignmentType.LEFT,
    style: { paragraph: { indent: { left: step * (level + 1), hanging: step } } },
  }))

const numbering = {
  config: [
    { reference: 'list', levels: levels(LevelFormat.BULLET, (level) => '•◦▪'[level % 3]!) },
    { reference: 'list-numbered', levels: levels(LevelFormat.DECIMAL, (level) => `%${level + 1}.`) },
  ],
}

/** Whatever isn't text of its own doesn't follow how that is spaced. */
const besideText = { indent: { firstLine: 0 }, spacing: { line: lineOfText } }

/**
 * The size is in half points, the distance above in twentieths: 34 and 480 are 17 and 24 points.
 * The spacing is spread once more because the new object would otherwise replace the line height.
 * keepNext holds a heading on the page of what follows it.
 */
const heading = (size: number, above: number) => ({
  run: { size, bold: true, color: '000000' },
  paragraph: { ...besideText, spacing: { ...besideText.spacing, before: above, after: 120 }, keepNext: true },
})

/**
 * A line height of 1.5, unless that is the usual one, gives 360. The usual height maps to the
 * fixed 320 and is not calculated.
 */
const textSpacing = ({ lineHeight = usualLine }: ElementFormat) =>
  lineHeight === usualLine ? lineOfText : Math.round(singleLine * lineHeight)

/**
 * Sizes in half points. All that follows from a kind stands here, so that a publisher changes it at one place; how the text
 * is spaced, too.
 */
const stylesWith = (text: ElementFormat) => ({
  default: {
    document: { run: { font: 'Georgia', size: 24 }, paragraph: { spacing: { after: 160, line: lineOfText } } },
    listParagraph: { paragraph: besideText },
    title: heading(48, 0),
    heading1: heading(34, 480),
    heading2: heading(29, 360),
    heading3: heading(24, 300),
    heading4: { ...heading(24, 240), run: { size: 24, bold: true, italics: true, color: '000000' } },
    footnoteText: { run: { size: 18 }, paragraph: { ...besideText, spacing: { after: 40, line: singleLine } } },
    hyperlink: { run: { color: '0000FF', underline: {} } },
  },
  paragraphStyles: [
    {
      id: 'Normal',
      name: 'Normal',
      quickFormat: true,
      paragraph: {
        spacing: { line: textSpacing(text) },
        ...(text.firstIndent && { indent: { firstLine: Math.round(text.firstIndent * centimetre) } }),
      },
    },
    {
      id: 'Quote',
      name: 'Quote',
      basedOn: 'Normal',
      quickFormat: true,
      run: { italics: true },
      paragraph: { ...besideText, indent: { ...besideText.indent, left: 2 * step, right: 2 * step } },
    },
    {
      id: 'Caption',
      name: 'caption',
      basedOn: 'Normal',
      quickFormat: true,
      run: { size: 20 },
      paragraph: besideText,
    },
  ],
})

/** Behind the first page, as on paper. */
const pageNumber = new Header({
  children: [
    new Paragraph({
      ...besideText,
      alignment: AlignmentType.RIGHT,
      children: [new TextRun({ children: [PageNumber.CURRENT, '.'] })],
    }),
  ],
})

const hex = (color: string | undefined) => color?.replace('#', '')

/** A run of text; a new line in it is one within the paragraph. */
const textRuns = ({ text, bold, italic, underline, strike, color, background }: BookRun): TextRun[] =>
  text.split('\n').map(
    (line, index) =>
      new TextRun({
        children: line.split('\t').flatMap((piece, tab) => (tab > 0 ? [new Tab(), piece] : piece)),
        ...(index > 0 && { break: 1 }),
        ...(bold && { bold }),
        ...(italic && { italics: true }),
        ...(underline && { underline: {} }),
        ...(strike && { strike }),
        ...(color && { color: hex(color)! }),
        ...(background && { shading: { type: 'clear', fill: hex(background)! } }),
      }),
  )

/**
 * Good for one write(): footnotes and the count of lists build up in the instance, and a second
 * call would add to them.
 */
class WordWriter {
  /** Word counts them itself, and each has one place in the text. */
  private readonly footnotes: { children: Paragraph[] }[] = []
  /** Numbered lists each begin with 1. */
  private lists = 0
  private readonly formatOf: ReturnType<typeof bookFormat>
  /** Of all paragraphs that say nothing else. */
  private readonly textFormat: ElementFormat

  constructor(private readonly book: Book) {
    this.formatOf = bookFormat(book)
    // An empty general paragraph shows what holds for plain text throughout the book. The Normal
    // style is made from it, and paragraph() compares against it.
    this.textFormat = this.formatOf(newParagraph('general'))
  }

  write(): Document {
    const { title, author, writer } = this.book
    const paragraphs = bookParagraphs(this.book)
    // This has to run before the Document below is made, as it fills the footnotes that are handed
    // over there. The previous paragraph is passed along to tell where a list begins.
    const children = paragraphs.flatMap((paragraph, index) => this.paragraph(paragraph, paragraphs[index - 1]))
    return new Document({
      title: withoutControls(title),
      creator: withoutControls(author || writer),
      lastModifiedBy: withoutControls(writer || author),
      styles: stylesWith(this.textFormat),
      numbering,
      footnotes: Object.fromEntries(this.footnotes.map((footnote, index) => [index + 1, footnote])),
      sections: [
        {
          properties: { titlePage: true, page: { size: this.paper() } },
          headers: { default: pageNumber },
          children,
        },
      ],
    })
  }

  private paper() {
    const { width, height } = papers[this.book.document.format?.page?.paperSize ?? 'letter']
    // Paper sizes come in points: a width of 612 becomes 12240.
    return { width: Math.round(width * point), height: Math.round(height * point) }
  }

  private runs(paragraph: Text): ParagraphChild[] {
    // Has a side effect, since a reference adds a footnote; calling it twice for one paragraph
    // would write its notes twice. A reference within a footnote goes on as ordinary text, which
    // also keeps runs() and footnote() from calling each other without end.
    return bookRuns(paragraph).flatMap((run): ParagraphChild[] => {
      // Word knows none within a footnote.
      if (run.footnote && paragraph.kind !== 'footnote')
        return [this.footnote(this.book.document.paragraphs[run.footnote])]
      return run.link ? [new ExternalHyperlink({ link: run.link, children: textRuns(run) })] : textRuns(run)
    })
  }

  private footnote(note: Text | undefined): ParagraphChild {
    // A reference whose note is not found still gets an empty one, so the numbers stay in step
    // with the references.
    this.footnotes.push({ children: [new Paragraph({ style: 'FootnoteText', children: note ? this.runs(note) : [] })] })
    // The length after the push is the number of this note, counted from 1, and write() gives out
    // its keys in the same way.
    return new FootnoteReferenceRun(this.footnotes.length)
  }

  private paragraph(paragraph: Text, previous: Text | undefined): Paragraph[] {
    const format = this.formatOf(paragraph)
    const { align, newPage } = format
    const isText = paragraph.kind === 'general'
    // Matters only if plain text has a first-line indent, which would push a centred or
    // right-aligned line off its place.
    const isAside = (align === 'center' || align === 'right') && this.textFormat.firstIndent
    // The look of the kind comes first and what is spread after it wins. Left alignment is written
    // only if the paragraph itself asks for it, and a line height only if it differs from Normal
    // once rounded.
    const look: IParagraphOptions = {
      ...this.look(paragraph, previous),
      ...(align && (align !== 'left' || paragraph.format?.align) && { alignment: align }),
      // What is centred stands in the middle of the page.
      ...(isText && isAside && { indent: { firstLine: 0 } }),
      ...(isText && textSpacing(format) !== textSpacing(this.textFormat) && { spacing: { line: textSpacing(format) } }),
      ...(newPage && { pageBreakBefore: true }),
    }
    // The box is typed text, as the reader expects it. The tab behind it reaches to the hanging
    // indent that look() sets for this kind.
    const box = paragraph.kind === 'list-check' ? textRuns({ text: paragraph.checked ? '☑\t' : '☐\t' }) : []
    const text = new Paragraph({ ...look, children: [...box, ...this.runs(paragraph)] })
    if (paragraph.kind !== 'image') return [text]
    const picture = this.picture(paragraph)
    // The picture stands in a paragraph above its caption. Either may be missing, and without both
    // nothing is written.
    return [
      ...(picture ? [new Paragraph({ ...besideText, spacing: lineOfPicture, children: [picture] })] : []),
      ...(paragraph.content?.text ? [text] : []),
    ]
  }

  private look(paragraph: Text, previous: Text | undefined): IParagraphOptions {
    const { kind, listLevel = 0 } = paragraph
    const level = Math.min(deepestLevel, listLevel)
    const headingAt = headingLevel(paragraph)
    if (headingAt) return { heading: headings[headingAt - 1]! }
    if (kind === 'title') return { heading: HeadingLevel.TITLE }
    if (kind === 'quote') return { style: 'Quote' }
    if (kind === 'image') return { style: 'Caption' }
    if (kind === 'list') return { numbering: { reference: 'list', level } }
    if (kind === 'list-check') return { style: 'ListParagraph', indent: { left: step * (level + 1), hanging: step } }
    if (kind !== 'list-numbered') return {}
    // A new instance makes Word count from 1 again. Numbered items with plain text between them
    // get instances 1 and 2, while a bullet or check item between them lets the count go on.
    if (!previous?.kind.startsWith('list')) this.lists += 1
    return { numbering: { reference: 'list-numbered', level, instance: this.lists } }
  }

  private picture(paragraph: Text): ImageRun | undefined {
    const picture = bookPicture(this.book, paragraph)
    if (!picture) return undefined
    // The fallback of 576 by 384 serves pictures that carry no size of their own.
    const [width, height] = imageParagraphSize(paragraph.imageSize ?? [576, 384]).size
    const description = withoutControls(paragraphPlainText(paragraph))
    return new ImageRun({
      type: picture.type,
      data: picture.content,
      transformation: { width, height },
      altText: { name: description, description, title: description },
    })
  }
}

/** A text as a Word file, with Word's own styles, lists and footnotes. */
export const writeWord = async (book: Book): Promise<Uint8Array> =>
  new Uint8Array(await Packer.toArrayBuffer(new WordWriter(book).write()))
