import TurndownService from 'turndown'
import { escapedText } from '#domain/exchange'
import { cleanText } from './clean-text'

const service = new TurndownService({
  headingStyle: 'atx',
  bulletListMarker: '-',
  emDelimiter: '*',
  hr: '\\* \\* \\*',
})

service.escape = escapedText
service.addRule('code', { filter: 'code', replacement: escapedText })

service.addRule('footnote', {
  filter: (element) => element.matches('a[data-footnote]'),
  replacement: (_content, link: HTMLElement) => `[^${link.dataset['footnote']}]${link.textContent ? '' : ': '}`,
})

/** Some pages are laid out in tables: what is more than a line of text is no cell of a row. */
const isRow = ({ children }: HTMLElement) =>
  children.length > 1 &&
  [...children].every((cell) => cell.querySelectorAll('p, div, li, h1, h2, h3, h4, h5, h6, table, img').length < 2)

service.addRule('row', {
  filter: (element) => element.matches('tr') && isRow(element),
  replacement: (_content, row: HTMLElement) => {
    const cells = Array.from(row.children, (cell) =>
      service
        .turndown(cell as HTMLElement)
        .replace(/\s+/g, ' ')
        .trim(),
    )
    return `\n\n${cells.join('\t')}\n\n`
  },
})

export interface Markdown {
  text: string
  /** What stands in the text for a picture → where it is. */
  images: Readonly<Record<string, string>>
}

const isEmoji = /^\p{Extended_Pictographic}/u
const isUnseen = ({ width, height }: HTMLImageElement) => [width, height].some((side) => side > 0 && side < 3)

/** Short names for pictures, whose own addresses may be whole files, or say where one lies on the writer's machine. */
function nameImages(page: HTMLElement): Markdown['images'] {
  const images: Record<string, string> = {}
  for (const image of page.querySelectorAll('img')) {
    const source = image.getAttribute('src') ?? ''
    if (isUnseen(image) || isEmoji.test(image.alt)) {
      image.replaceWith(image.alt)
      continue
    }
    const name = `picture-${Object.keys(images).length + 1}`
    images[name] = /^(?:https?|data):/.test(source) ? source : ''
    const named = page.ownerDocument.createElement('img')
    named.setAttribute('src', name)
    named.alt = image.alt.replace(/[[\]\s]+/g, ' ')
    image.replaceWith(named)
  }
  return images
}

/** The headings, lists, quotations and pictures of a copied page as Markdown, one line a paragraph. */
export function pageToMarkdown(page: HTMLElement): Markdown {
  const images = nameImages(page)
  for (const link of page.querySelectorAll('a[title]')) link.removeAttribute('title')
  // Lists count from 1 here.
  for (const list of page.querySelectorAll('ol[start]')) list.removeAttribute('start')
  return { text: cleanText(service.turndown(page), { withTabs: true }).trim(), images }
}
