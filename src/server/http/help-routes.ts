import { articleHtml, articlesFor } from '../help/articles'
import { notFound } from '../refusal'
import { informationPage } from './information-pages'
import type { Route } from './routes'

export const helpRoutes: Route[] = [
  {
    method: 'GET',
    path: '/help',
    handle({ context }) {
      const links = articlesFor(context.services.edition).map(
        ({ name, title }) => `<li><a href="/help/${name}">${title}</a></li>`,
      )
      return informationPage(context, 'All guides', `<ul>${links.join('')}</ul>`)
    },
  },
  {
    method: 'GET',
    path: '/help/:',
    handle({ context, parts: [name] }) {
      const article = articlesFor(context.services.edition).find((article) => article.name === name)
      if (!article) throw notFound()
      const { title, film } = article
      const address =
        film && `/film.html?${new URLSearchParams({ video_id: film, title }).toString().replace('&', '&amp;')}`
      return informationPage(
        context,
        title,
        `${articleHtml(article.text)}${address ? `<p><a href="${address}">Watch it</a></p>` : ''}<p><a href="/help">All guides</a></p>`,
      )
    },
  },
]
