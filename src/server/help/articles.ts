import { type Edition, inWordsOf } from '#domain/document'

/** What the application brings along for whoever asks how something is done. Each file answers one question. */
const files = import.meta.glob<string>('./articles/*.md', { query: '?raw', import: 'default', eager: true })

export interface Article {
  /** The last part of its address. */
  name: string
  title: string
  icon?: string | undefined
  /** The number of one that shows it. */
  film?: string | undefined
  /** About something that the edition for prose doesn't have. */
  isForScreenplays: boolean
  /** Other words that people may look for. */
  words: string
  text: string
}

const field = (head: string, name: string) => new RegExp(`^${name}: (.*)$`, 'm').exec(head)?.[1]

function article(path: string, file: string): Article {
  const [head = '', ...paragraphs] = file.trim().split('\n\n')
  return {
    name: path.replace(/^.*\/|\.md$/g, ''),
    title: field(head.replace(/^# /, 'title: '), 'title') ?? '',
    icon: field(head, 'icon'),
    film: field(head, 'film'),
    isForScreenplays: field(head, 'for') === 'screenplays',
    words: field(head, 'words') ?? '',
    text: paragraphs.join('\n\n'),
  }
}

const articles: readonly Article[] = Object.entries(files)
  .map(([path, file]) => article(path, file))
  .sort((a, b) => a.title.localeCompare(b.title))

const inEdition = (article: Article, edition: Edition): Article => ({
  ...article,
  title: inWordsOf(edition, article.title),
  text: inWordsOf(edition, article.text),
})

/** What people of this edition may ask, in its words. */
export const articlesFor = (edition: Edition): Article[] =>
  articles
    .filter(({ isForScreenplays }) => edition !== 'quorvel' || !isForScreenplays)
    .map((article) => inEdition(article, edition))

const escaped = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;')

/** Paragraphs, with **what stands on the screen** and *what one types*. */
export const articleHtml = (text: string): string =>
  escaped(text)
    .replace(/\*\*(.+?)\*\*/g, '<b>$1</b>')
    .replace(/\*(.+?)\*/g, '<i>$1</i>')
    .split('\n\n')
    .map((paragraph) => `<p>${paragraph}</p>`)
    .join('')
