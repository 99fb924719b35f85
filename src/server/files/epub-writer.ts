/*
 * Builds an ePub archive in memory from a book. The paragraphs are parted into chapters, each
 * chapter becomes an XHTML page, and a contents page, a style sheet and the package file are put
 * around them. Writing the chapters also fills shared state: the pictures they use, and the
 * footnote numbers already placed in the current page. The pages therefore have to be written
 * before the list of files is put together. Links hold because headings, notes and their targets
 * build their ids from the same paragraph ids and labels.
 */
import { strToU8, zipSync } from 'fflate'
import {
  emptyRichText,
  footnoteIdsOf,
  footnoteLabels,
  listKinds,
  type Paragraph,
  paragraphPlainText,
  textWithoutFootnotes,
} from '#domain/document'
import { xmlText } from '#domain/exchange/xml'
import { type Book, type BookRun, bookFormat, bookParagraphs, bookPicture, bookRuns, headingLevel } from './book'

const container = `<?xml version="1.0" encoding="UTF-8"?>
<container version="1.0" xmlns="urn:oasis:names:tc:opendocument:xmlns:container">
  <rootfiles><rootfile full-path="book/package.opf" media-type="application/oebps-package+xml"/></rootfiles>
</container>
`

const style = `body { line-height: 1.5; }
h1, h2, h3, h4 { line-height: 1.25; break-after: avoid; }
h1.title { font-size: 2em; margin: 20% 0 10%; }
p { margin: 0 0 0.75em; }
blockquote { margin: 1em 2em; font-style: italic; }
figure { margin: 1em 0; text-align: center; break-inside: avoid; }
img { max-width: 100%; max-height: 90vh; }
figcaption { font-size: 0.9em; }
.center { text-align: center; }
.right { text-align: right; }
.indented { text-indent: 1.2em; }
.check { list-style: none; }
.new-page { break-before: page; }
aside { font-size: 0.9em; }
`

const pictureTypes = { png: 'image/png', jpg: 'image/jpeg', gif: 'image/gif' }

/** E-readers open a file of the book at once; what has more letters is parted at its next headings. */
const longFile = 60_000

interface Chapter {
  name: string
  title: string
  paragraphs: readonly Paragraph[]
}

/** A line of the contents. */
interface Entry {
  title: string
  place: string
  level: number
}

/** What stands before the first heading has nothing below it. */
const deepest = 5

const titleOf = ({ content = emptyRichText }: Paragraph) => textWithoutFootnotes(content).trim()
/**
 * Both the heading's id and the link in the contents come from here, so the two can't drift apart.
 */
const placeOf = ({ id }: Paragraph) => `heading-${id}`

/** Each part begins with a heading of the level, but for what stands before the first one. */
function partsAt(level: number, paragraphs: readonly Paragraph[]): (readonly Paragraph[])[] {
  // A heading at index 0 is left out because the first part starts there anyway; counting it would
  // put an empty part in front.
  const starts = paragraphs.flatMap((paragraph, index) => (index > 0 && headingLevel(paragraph) === level ? index : []))
  // As 0 was put in front, starts[index] is the start of the following part. With 12 paragraphs
  // and headings at 4 and 9 the slices are 0 to 4, 4 to 9, and 9 to the end, where the index runs
  // past the list and gives undefined.
  const parts = [0, ...starts].map((start, index) => paragraphs.slice(start, starts[index]))
  const isLong = (part: readonly Paragraph[]) =>
    part.reduce((length, { content }) => length + (content?.text.length ?? 0), 0) > longFile
  // Only parts that are too long are split further, one heading level at a time. At level 4 the
  // recursion stops, so a long text without headings stays in one file. Without paragraphs there
  // is still one, empty part.
  return parts.flatMap((part) => (level < 4 && isLong(part) ? partsAt(level + 1, part) : [part]))
}

/**
 * A file as the package lists it. The path is relative to the book folder, and the spine refers to
 * the id, so ids have to differ within the archive.
 */
interface Item {
  id: string
  file: string
  type: string
  content: Uint8Array | string
  properties?: string
}

class EpubWriter {
  private readonly labels: Readonly<Record<string, string>>
  /**
   * By image key, so that a picture used several times is stored once. Filled by figure while the
   * chapters are written.
   */
  private readonly pictures = new Map<string, Item>()
  private readonly formatOf: ReturnType<typeof bookFormat>
  /** Footnotes whose number stands in the file that is being written. */
  private readonly numbered = new Set<string>()

  constructor(
    private readonly book: Book,
    private readonly now: Date,
  ) {
    this.labels = footnoteLabels(book.document)
    this.formatOf = bookFormat(book)
  }

  write(): Uint8Array {
    const chapters = this.chapters()
    // This has to run before the items are listed: it is what collects the pictures that are
    // spread into them below.
    const texts = chapters.map(
      (chapter): Item => ({
        id: chapter.name,
        file: `${chapter.name}.xhtml`,
        type: 'application/xhtml+xml',
        content: this.page(chapter.title, this.chapter(chapter)),
      }),
    )
    const items: Item[] = [
      {
        id: 'contents',
        file: 'contents.xhtml',
        type: 'application/xhtml+xml',
        content: this.contents(chapters),
        properties: 'nav',
      },
      { id: 'style', file: 'style.css', type: 'text/css', content: style },
      ...texts,
      ...this.pictures.values(),
    ]
    const bytes = (content: Uint8Array | string) => (typeof content === 'string' ? strToU8(content) : content)
    return zipSync({
      // Readers know the file by this: it comes first, and as it is.
      mimetype: [strToU8('application/epub+zip'), { level: 0 }],
      'META-INF/container.xml': strToU8(container),
      'book/package.opf': strToU8(this.package(items, texts)),
      ...Object.fromEntries(items.map(({ file, content }) => [`book/${file}`, bytes(content)])),
    })
  }

  private chapters(): Chapter[] {
    return partsAt(1, bookParagraphs(this.book)).map((paragraphs, index) => {
      const [first] = paragraphs
      // Text in front of the first heading, or a heading without words, takes the title of the
      // book, so no page is left with an empty title unless the book has none.
      const title = first && (first.kind === 'title' || headingLevel(first)) ? titleOf(first) : ''
      return { name: `text-${index + 1}`, title: title || this.book.title, paragraphs }
    })
  }

  private page(title: string, body: string): string {
    const language = xmlText(this.book.language)
    return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE html>
<html xmlns="http://www.w3.org/1999/xhtml" xmlns:epub="http://www.idpf.org/2007/ops" lang="${language}" xml:lang="${language}">
<head><title>${xmlText(title)}</title><link rel="stylesheet" type="text/css" href="style.css"/></head>
<body>
${body}
</body>
</html>
`
  }

  private contents(chapters: readonly Chapter[]): string {
    const entries = chapters.flatMap(({ name, title, paragraphs }, chapter): Entry[] => {
      const headings = paragraphs.flatMap((paragraph): Entry[] => {
        const level = headingLevel(paragraph)
        // Headings without words are skipped, since their link would have nothing to show.
        return level && titleOf(paragraph)
          ? [{ title: titleOf(paragraph), place: `${name}.xhtml#${placeOf(paragraph)}`, level }]
          : []
      })
      const [first] = paragraphs
      // If the book doesn't open with a heading that has words, its beginning gets an entry of its
      // own. A paragraph of kind title has no heading level, so it is listed this way. This also
      // keeps the contents from being empty.
      const hasFront = chapter === 0 && !(first && headingLevel(first) && titleOf(first))
      return [...(hasFront ? [{ title, place: `${name}.xhtml`, level: deepest }] : []), ...headings]
    })
    return this.page(this.book.title, `<nav epub:type="toc">${this.entries(entries)}</nav>`)
  }

  /** Headings stand below the higher one before them. */
  private entries(all: readonly Entry[]): string {
    let html = ''
    for (let index = 0; index < all.length; ) {
      const { title, place, level } = all[index]!
      // Whatever follows with a deeper level belongs to this entry, up to the first one of the
      // same or a higher rank. For levels 1, 3, 2, 1 the first entry takes the 3 and the 2 as its
      // inner list, where they stand side by side, and the loop goes on at index 3.
      const next = all.findIndex((other, at) => at > index && other.level <= level)
      const inner = all.slice(index + 1, next < 0 ? undefined : next)
      html += `<li><a href="${place}">${xmlText(title)}</a>${inner.length ? this.entries(inner) : ''}</li>`
      index += 1 + inner.length
    }
    return `<ol>${html}</ol>`
  }

  /**
   * The spine gives the reading order and holds the texts only; the contents page is just in the
   * manifest, marked as nav. The time of change is cut to whole seconds, as ePub wants it:
   * 10:20:30.456Z becomes 10:20:30Z.
   */
  private package(items: readonly Item[], texts: readonly Item[]): string {
    const { id, title, author, language } = this.book
    const manifest = items.map(
      ({ id, file, type, properties }) =>
        `<item id="${id}" href="${file}" media-type="${type}"${properties ? ` properties="${properties}"` : ''}/>`,
    )
    return `<?xml version="1.0" encoding="UTF-8"?>
<package xmlns="http://www.idpf.org/2007/opf" version="3.0" unique-identifier="id">
  <metadata xmlns:dc="http://purl.org/dc/elements/1.1/">
    <dc:identifier id="id">urn:uuid:${xmlText(id)}</dc:identifier>
    <dc:title>${xmlText(title)}</dc:title>
    <dc:language>${xmlText(language)}</dc:language>${author ? `\n    <dc:creator>${xmlText(author)}</dc:creator>` : ''}
    <meta property="dcterms:modified">${this.now.toISOString().replace(/\.\d+/, '')}</meta>
  </metadata>
  <manifest>
    ${manifest.join('\n    ')}
  </manifest>
  <spine>${texts.map(({ id }) => `<itemref idref="${id}"/>`).join('')}</spine>
</package>
`
  }

  private chapter({ paragraphs }: Chapter): string {
    // Ids need to be unique only within one page, and each page carries its own notes, so the
    // bookkeeping starts anew with every chapter.
    this.numbered.clear()
    const blocks: string[] = []
    for (let index = 0; index < paragraphs.length; index++) {
      if (listKinds.has(paragraphs[index]!.kind)) {
        // Neighbouring list paragraphs of whatever list kind are handed over as one run, so that
        // nesting can be worked out across them. The index then moves to the last of them, and the
        // loop adds the final step.
        const end = paragraphs.findIndex(({ kind }, at) => at > index && !listKinds.has(kind))
        const items = paragraphs.slice(index, end < 0 ? undefined : end)
        blocks.push(this.lists(items))
        index += items.length - 1
      } else blocks.push(this.block(paragraphs[index]!))
    }
    // Notes stand at the end of the chapter that refers to them, after its blocks are written, so
    // the first number in the text has already taken the id that the note links back to. A note
    // referred to twice gives the same markup twice, and the Set keeps one.
    const notes = paragraphs.flatMap(footnoteIdsOf).flatMap((id) => {
      const note = this.book.document.paragraphs[id]
      const label = this.labels[id]
      return note && label
        ? `<aside epub:type="footnote" id="note-${label}"><p><a href="#place-${label}">${label}</a> ${this.text(note)}</p></aside>`
        : []
    })
    return [...blocks, ...new Set(notes)].join('\n')
  }

  /** Items further in belong to the one above them. */
  private lists(items: readonly Paragraph[]): string {
    const levelOf = ({ listLevel = 0 }: Paragraph) => listLevel
    // The shallowest level of the run is its outer one, even if it isn't 0. The run must not be
    // empty.
    const level = Math.min(...items.map(levelOf))
    let html = ''
    let open: string | undefined
    for (let index = 0; index < items.length; ) {
      const item = items[index]!
      // A run may begin further in than its outer level. For levels 1, 0 the first item isn't on
      // level 0, so an empty item is made to hold the inner list, and from stays at index to keep
      // that paragraph for the recursion.
      const isOwn = levelOf(item) === level
      const tag = item.kind === 'list-numbered' ? 'ol' : 'ul'
      // A change between numbered and other items on the same level closes one list and opens the
      // next. Check items share the unnumbered element and differ by class and box.
      if (open !== tag) html += `${open ? `</${open}>` : ''}<${tag}>`
      open = tag
      const from = isOwn ? index + 1 : index
      const next = items.findIndex((other, at) => at >= from && levelOf(other) === level)
      const inner = items.slice(from, next < 0 ? undefined : next)
      const box = item.checked ? '☑ ' : '☐ '
      const text = isOwn ? (item.kind === 'list-check' ? box : '') + this.text(item) : ''
      html += `<li${item.kind === 'list-check' ? ' class="check"' : ''}>${text}${inner.length ? this.lists(inner) : ''}</li>`
      index = from + inner.length
    }
    return `${html}</${open}>`
  }

  private block(paragraph: Paragraph): string {
    const { kind } = paragraph
    const { align, newPage, firstIndent } = this.formatOf(paragraph)
    const names = [
      kind === 'title' && 'title',
      align && align !== 'left' && align,
      newPage && 'new-page',
      kind === 'general' && firstIndent && 'indented',
    ].filter(Boolean)
    const look = names.length ? ` class="${names.join(' ')}"` : ''
    const level = kind === 'title' ? 1 : headingLevel(paragraph)
    if (level) return `<h${level} id="${placeOf(paragraph)}"${look}>${this.text(paragraph)}</h${level}>`
    if (kind === 'quote') return `<blockquote${look}><p>${this.text(paragraph)}</p></blockquote>`
    if (kind === 'image') return this.figure(paragraph)
    // An empty paragraph gets a no-break space, since e-readers would otherwise collapse it and
    // the gap would be lost.
    return `<p${look}>${this.text(paragraph) || '&#160;'}</p>`
  }

  private figure(paragraph: Paragraph): string {
    const caption = this.text(paragraph)
    const { imageKey = '' } = paragraph
    const picture = bookPicture(this.book, paragraph)
    if (picture && !this.pictures.has(imageKey)) {
      const id = `picture-${this.pictures.size + 1}`
      const { type, content } = picture
      this.pictures.set(imageKey, { id, file: `${id}.${type}`, type: pictureTypes[type], content })
    }
    // Looked up in the map, so a repeated picture points to the file stored the first time. If
    // there is no picture, the caption stands alone, and without either the figure is dropped.
    const file = this.pictures.get(imageKey)?.file
    const image = file ? `<img src="${file}" alt="${xmlText(paragraphPlainText(paragraph))}"/>` : ''
    return image || caption ? `<figure>${image}${caption && `<figcaption>${caption}</figcaption>`}</figure>` : ''
  }

  private text(paragraph: Paragraph): string {
    return bookRuns(paragraph)
      .map((run) => this.run(run))
      .join('')
  }

  private run({ text, footnote, link, bold, italic, underline, strike, color, background }: BookRun): string {
    const label = footnote && this.labels[footnote]
    // The note itself is gone from the document, so no aside is written for it; a link would lead
    // nowhere, and only the number stays.
    if (label && !this.book.document.paragraphs[footnote]) return `<sup>${label}</sup>`
    if (label) {
      // A note leads back to the first of its numbers.
      const place = this.numbered.has(label) ? '' : ` id="place-${label}"`
      this.numbered.add(label)
      return `<a epub:type="noteref"${place} href="#note-${label}"><sup>${label}</sup></a>`
    }
    // Links keep the reader's own colour and underline, so both are left out for them.
    const css = [color && !link && `color: ${color}`, background && `background: ${background}`].filter(Boolean)
    const tags = [
      link && `a href="${xmlText(link)}"`,
      css.length > 0 && `span style="${css.join('; ')}"`,
      bold && 'b',
      italic && 'i',
      underline && !link && 'u',
      strike && 's',
    ].filter((tag) => typeof tag === 'string')
    const open = tags.map((tag) => `<${tag}>`).join('')
    // Closed in reverse order to nest properly. Only the name counts for closing: an opening tag
    // with an href is cut at its first space, which leaves the a.
    const close = tags.toReversed().map((tag) => `</${tag.split(' ')[0]}>`)
    return open + xmlText(text).replaceAll('&#10;', '<br/>') + close.join('')
  }
}

/** A text as an ePub 3 book. */
export const writeEpub = (book: Book, now = new Date()): Uint8Array => new EpubWriter(book, now).write()
