/*
 * Turns document paragraphs into one HTML string. Consecutive list paragraphs are gathered and
 * written together, since nesting depends on their neighbours; each other paragraph first ends the
 * open list and then becomes a block of its own. Texts pass through one inline step that escapes
 * them, adds marks and links, and swaps footnote references for numbers. Those numbers are
 * positions in the given footnotes, whose texts follow at the end under matching anchors.
 */
import {
  capsKinds,
  headingKinds,
  kindOfText,
  linkTarget,
  listKinds,
  type Paragraph,
  type RichText,
  richTextOf,
  richTextRuns,
  richtextKeys,
} from '#domain/document'
import type { Id } from '#domain/ids'

const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

const tags = { b: 'b', i: 'i', u: 'u', s: 's' } as const

/** What stands beside the paragraphs. */
export interface Surroundings {
  /** What the footnotes in them say, in their order. */
  footnotes?: readonly Paragraph[]
  /** Where their pictures can be had. */
  pictures?: Readonly<Record<Id, string>>
}

/**
 * Called with the two prefixes swapped for the reference and the note, so each links to the
 * other's name.
 */
const footnoteLink = (number: number, from: string, to: string) =>
  `<a href="#${to}${number}" name="${from}${number}">[${number}]</a>`

const inlineHtml = (content: RichText, { footnotes = [] }: Surroundings, isCaps = false): string =>
  richTextRuns(content)
    .map(({ text, attrs }) => {
      // Counts from 1; 0 means that the run cites none of the given footnotes and is written as
      // ordinary text.
      const number = footnotes.findIndex(({ id }) => id === attrs.footnote) + 1
      if (number > 0) return `<sup>${footnoteLink(number, '_ftnref', '_ftn')}</sup>`
      // Escaping comes before the line breaks and tags are added, or these would be escaped too.
      // Later marks wrap earlier ones: bold and italic give <i><b>…</b></i>.
      const marked = Object.entries(tags).reduce(
        (html, [mark, tag]) => (attrs[mark] ? `<${tag}>${html}</${tag}>` : html),
        escapeHtml(isCaps || attrs['upper-case'] ? text.toUpperCase() : text).replaceAll('\n', '<br>'),
      )
      const target = attrs.link && linkTarget(attrs.link)
      return target ? `<a href="${escapeHtml(target)}">${marked}</a>` : marked
    })
    .join('')

/** A text with its marks. */
export const wordsToHtml = (content: RichText): string => inlineHtml(content, {})

/** Each of a paragraph's texts; of several those that say something. */
const textsHtml = (paragraph: Paragraph, around: Surroundings): string[] => {
  const fields = richtextKeys(paragraph)
  const written = fields.filter((field) => richTextOf(paragraph, field)?.text)
  // When nothing is written, the first field still counts, so an empty paragraph keeps its place
  // as an empty block.
  return (written.length > 0 ? written : fields.slice(0, 1)).map((field) =>
    inlineHtml(richTextOf(paragraph, field) ?? { text: '' }, around, capsKinds.has(kindOfText(paragraph, field))),
  )
}

function blockHtml(paragraph: Paragraph, around: Surroundings): string {
  const { id, kind } = paragraph
  const texts = textsHtml(paragraph, around)
  const picture = around.pictures?.[id]
  if (picture) return `<p><img src="${escapeHtml(picture)}" alt="${escapeHtml(paragraph.content?.text ?? '')}"></p>`
  // A kind that isn't among the headings has index -1 and so level 0, which falls through to a
  // plain paragraph.
  const level = kind === 'title' ? 1 : headingKinds.indexOf(kind) + 1
  if (level > 0) return `<h${level}>${texts.join('')}</h${level}>`
  const html = texts.map((text) => `<p>${text}</p>`).join('')
  return kind === 'quote' ? `<blockquote>${html}</blockquote>` : html
}

const listTag = ({ kind }: Paragraph) => (kind === 'list-numbered' ? 'ol' : 'ul')

/** Items that follow each other, with the deeper ones in lists of their own. */
function listHtml(items: readonly Paragraph[], around: Surroundings, level = 0): string {
  let html = ''
  for (let index = 0; index < items.length; ) {
    const first = items[index]!
    const tag = listTag(first)
    html += `<${tag}>`
    while (index < items.length && listTag(items[index]!) === tag) {
      // The next item at this level or above ends the current one; all between are its children.
      // With levels 0, 1, 0 the first item ends at index 2 and takes index 1 inside.
      const deeper = items.findIndex((item, at) => at > index && (item.listLevel ?? 0) <= level)
      const end = deeper < 0 ? items.length : deeper
      const inner = items.slice(index + 1, end)
      const text = textsHtml(items[index]!, around).join('')
      html += `<li>${text}${inner.length ? listHtml(inner, around, level + 1) : ''}</li>`
      index = end
    }
    // A change between numbered and plain items at this level closes the list, and the outer loop
    // opens another.
    html += `</${tag}>`
  }
  return html
}

/** For other programs: headings, lists, quotations, pictures and paragraphs, with the marks that they know. */
export function paragraphsToHtml(paragraphs: readonly Paragraph[], around: Surroundings = {}): string {
  let html = ''
  let items: Paragraph[] = []
  const endList = () => {
    html += listHtml(items, around)
    items = []
  }
  for (const paragraph of paragraphs) {
    if (listKinds.has(paragraph.kind)) {
      items.push(paragraph)
      continue
    }
    endList()
    html += blockHtml(paragraph, around)
  }
  // A list at the very end has no paragraph behind it that would write it out.
  endList()
  const notes = around.footnotes?.map((note, index) => {
    const [text] = textsHtml(note, around)
    return `<p>${footnoteLink(index + 1, '_ftn', '_ftnref')} ${text}</p>`
  })
  return html + (notes?.join('') ?? '')
}
