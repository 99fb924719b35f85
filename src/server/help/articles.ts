import { type Edition, inWordsOf } from '#domain/document'
import type { Context } from '../context'

export type HelpLanguage = 'en' | 'fr'

/**
 * What the application brings along for whoever asks how something is done. Each file answers one question; the one of
 * the same name in `fr` does so in French.
 */
const files: Record<HelpLanguage, Record<string, string>> = {
  en: import.meta.glob<string>('./articles/*.md', { query: '?raw', import: 'default', eager: true }),
  fr: import.meta.glob<string>('./articles/fr/*.md', { query: '?raw', import: 'default', eager: true }),
}

export interface Article {
  name: string
  url: string
  title: string
  icon?: string
  /** The number of one that shows it. */
  film?: string
  /** About something that the edition for prose doesn't have. */
  isForScreenplays: boolean
  /** Other words that people may look for. */
  words: string
  text: string
}

const field = (head: string, name: string) => new RegExp(`^${name}: (.*)$`, 'm').exec(head)?.[1]

/** That of the visitor. A browser where nobody is signed in, as the desktop program opens it, says it in the address. */
export const languageOf = (context: Context, asked?: string | null): HelpLanguage =>
  asked === 'fr' || (context.visitor.session && context.account.info.language === 'fr') ? 'fr' : 'en'

/** Where all guides stand; each of them is one step below. */
export const guidesUrl = (language: HelpLanguage, name?: string): string =>
  `/help${name ? `/${name}` : ''}${language === 'en' ? '' : `?lang=${language}`}`

function article(path: string, file: string, language: HelpLanguage): Article {
  const [head = '', ...paragraphs] = file.trim().split('\n\n')
  const name = path.replace(/^.*\/|\.md$/g, '')
  return {
    name,
    url: guidesUrl(language, name),
    title: field(head.replace(/^# /, 'title: '), 'title') ?? '',
    icon: field(head, 'icon'),
    film: field(head, 'film'),
    isForScreenplays: field(head, 'for') === 'screenplays',
    words: field(head, 'words') ?? '',
    text: paragraphs.join('\n\n'),
  }
}

const articlesIn = (language: HelpLanguage): readonly Article[] =>
  Object.entries(files[language])
    .map(([path, file]) => article(path, file, language))
    .sort((a, b) => a.title.localeCompare(b.title, language))

const articles: Record<HelpLanguage, readonly Article[]> = { en: articlesIn('en'), fr: articlesIn('fr') }

/** What people of this edition may ask, in its words. */
export const articlesFor = (edition: Edition, language: HelpLanguage = 'en'): Article[] =>
  articles[language]
    .filter(({ isForScreenplays }) => edition !== 'quorvel' || !isForScreenplays)
    .map((article) => ({
      ...article,
      title: inWordsOf(edition, article.title, language),
      text: inWordsOf(edition, article.text, language),
    }))

export const escaped = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;')

function blockHtml(block: string): string {
  const [, heading] = /^#+ (.*)$/.exec(block) ?? []
  if (heading) return `<h2>${heading}</h2>`
  const items = block.split(/^[-*] /m)
  if (items.length === 1 || items[0]) return `<p>${block}</p>`
  return `<ul>${items
    .slice(1)
    .map((item) => `<li>${item.trim()}</li>`)
    .join('')}</ul>`
}

/**
 * Paragraphs, with **what stands on the screen** and *what one types*. Whoever runs a server may also write headings,
 * lists and [links](https://example.org).
 */
export const articleHtml = (text: string): string =>
  escaped(text)
    .split('\n')
    .map((line) => (line.startsWith('#') ? `${line.trimEnd()}\n` : line.trimEnd()))
    .join('\n')
    .trim()
    .split(/\n\n+/)
    .map(blockHtml)
    .join('')
    .replace(/\[([^[\]]+)\]\(((?:https?:|mailto:|\/)[^\s)"]+)\)/g, '<a href="$2">$1</a>')
    .replace(/\*\*(.+?)\*\*/g, '<b>$1</b>')
    .replace(/\*(.+?)\*/g, '<i>$1</i>')
