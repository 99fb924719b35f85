import { articleHtml, articlesFor, guidesUrl, languageOf } from '../help/articles'
import { notFound } from '../refusal'
import { informationPage } from './information-pages'
import type { Route } from './routes'

const texts = {
  en: { all: 'All guides', watch: 'Watch it' },
  fr: { all: 'Tous les guides', watch: 'Voir le film' },
}

export const helpRoutes: Route[] = [
  {
    method: 'GET',
    path: '/help',
    handle({ context, query }) {
      const language = languageOf(context, query.get('lang'))
      const links = articlesFor(context.services.edition, language).map(
        ({ url, title }) => `<li><a href="${url}">${title}</a></li>`,
      )
      return informationPage(context, texts[language].all, `<ul>${links.join('')}</ul>`, { language })
    },
  },
  {
    method: 'GET',
    path: '/help/:',
    handle({ context, parts: [name], query }) {
      const language = languageOf(context, query.get('lang'))
      const article = articlesFor(context.services.edition, language).find((article) => article.name === name)
      if (!article) throw notFound()
      const { title, film } = article
      const { all, watch } = texts[language]
      const address =
        film && `/film.html?${new URLSearchParams({ video_id: film, title }).toString().replace('&', '&amp;')}`
      return informationPage(
        context,
        title,
        `${articleHtml(article.text)}${address ? `<p><a href="${address}">${watch}</a></p>` : ''}<p><a href="${guidesUrl(language)}">${all}</a></p>`,
        { language },
      )
    },
  },
]
