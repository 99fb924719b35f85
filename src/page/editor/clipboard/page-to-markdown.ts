import TurndownService from 'turndown'
import { cleanText } from './clean-text'

const service = new TurndownService({
  headingStyle: 'atx',
  bulletListMarker: '-',
  emDelimiter: '*',
  hr: '\\* \\* \\*',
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
  return { text: cleanText(service.turndown(page)).trim(), images }
}
