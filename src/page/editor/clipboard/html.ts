import {
  emptyRichText,
  headingKinds,
  linkTarget,
  listKinds,
  type Paragraph,
  type RichText,
  richTextRuns,
} from '#domain/document'

const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

const tags = { b: 'b', i: 'i', u: 'u', s: 's' } as const

const inlineHtml = (content: RichText): string =>
  richTextRuns(content)
    .map(({ text, attrs }) => {
      const marked = Object.entries(tags).reduce(
        (html, [mark, tag]) => (attrs[mark] ? `<${tag}>${html}</${tag}>` : html),
        escapeHtml(text),
      )
      const target = attrs.link && linkTarget(attrs.link)
      return target ? `<a href="${escapeHtml(target)}">${marked}</a>` : marked
    })
    .join('')

function blockHtml({ kind, content = emptyRichText }: Paragraph): string {
  const html = inlineHtml(content)
  const level = kind === 'title' ? 1 : headingKinds.indexOf(kind) + 1
  if (level > 0) return `<h${level}>${html}</h${level}>`
  return kind === 'quote' ? `<blockquote><p>${html}</p></blockquote>` : `<p>${html}</p>`
}

const listTag = ({ kind }: Paragraph) => (kind === 'list-numbered' ? 'ol' : 'ul')

/** Items that follow each other, with the deeper ones in lists of their own. */
function listHtml(items: readonly Paragraph[], level = 0): string {
  let html = ''
  for (let index = 0; index < items.length; ) {
    const first = items[index]!
    const tag = listTag(first)
    html += `<${tag}>`
    while (index < items.length && listTag(items[index]!) === tag) {
      const deeper = items.findIndex((item, at) => at > index && (item.listLevel ?? 0) <= level)
      const end = deeper < 0 ? items.length : deeper
      const inner = items.slice(index + 1, end)
      html += `<li>${inlineHtml(items[index]!.content ?? emptyRichText)}${inner.length ? listHtml(inner, level + 1) : ''}</li>`
      index = end
    }
    html += `</${tag}>`
  }
  return html
}

/** For other programs: headings, lists, quotations and paragraphs, with the marks that they know. */
export function paragraphsToHtml(paragraphs: readonly Paragraph[]): string {
  let html = ''
  let items: Paragraph[] = []
  const endList = () => {
    html += listHtml(items)
    items = []
  }
  for (const paragraph of paragraphs) {
    if (listKinds.has(paragraph.kind)) {
      items.push(paragraph)
      continue
    }
    endList()
    html += blockHtml(paragraph)
  }
  endList()
  return html
}
