import TurndownService from 'turndown'
import { cleanText } from './clean-text'

const service = new TurndownService({
  headingStyle: 'atx',
  bulletListMarker: '-',
  emDelimiter: '*',
  hr: '\\* \\* \\*',
})

/** The headings, lists and quotations of a copied page as Markdown, one line a paragraph. */
export const pageToMarkdown = (page: HTMLElement): string => cleanText(service.turndown(page)).trim()
