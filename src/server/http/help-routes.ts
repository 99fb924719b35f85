import { articleHtml, articles } from '../help/articles'
import { notFound } from '../refusal'
import { informationPage } from './information-pages'
import type { Route } from './routes'

const links = articles.map(({ name, title }) => `<li><a href="/help/${name}">${title}</a></li>`).join('')

export const helpRoutes: Route[] = [
  {
    method: 'GET',
    path: '/help',
    handle: ({ context }) => informationPage(context, 'All guides', `<ul>${links}</ul>`),
  },
  {
    method: 'GET',
    path: '/help/:',
    handle({ context, parts: [name] }) {
      const article = articles.find((article) => article.name === name)
      if (!article) throw notFound()
      return informationPage(
        context,
        article.title,
        `${articleHtml(article.text)}<p><a href="/help">All guides</a></p>`,
      )
    },
  },
]
