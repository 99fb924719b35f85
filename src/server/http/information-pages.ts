import { editionNames } from '#domain/document'
import { plain, type Reply } from './replies'
import type { Route } from './routes'

/** A page of the server's own, for what must work without the application. The content is written here, never by people. */
export const informationPage = (title: string, content: string): Reply =>
  plain(
    `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <meta name="referrer" content="same-origin" />
    <title>${title}</title>
    <style>
      :root { color-scheme: light dark; font: 15px/24px system-ui, sans-serif; }
      body { max-width: 22rem; margin: 20vh auto 0; padding: 0 1rem; }
      h1 { font-size: 1.2rem; }
      input, button { box-sizing: border-box; width: 100%; font: inherit; padding: 0.5rem; margin: 0.25rem 0 1rem; }
    </style>
  </head>
  <body><h1>${title}</h1>${content}</body>
</html>`,
    'text/html; charset=utf-8',
    {
      'content-security-policy':
        "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
    },
  )

const pages: Record<string, [title: string, content: string]> = {
  '/terms': ['Terms and Conditions', 'Whoever runs this server has not written any terms for it.'],
  '/privacy': [
    'Privacy Policy',
    'What you write lies on this server and is sent to nobody else. Ask whoever runs it who can read its files.',
  ],
  '/download': ['The desktop application', 'There is no installer on this server yet.'],
  '/download/:': ['The desktop application', 'There is no installer on this server yet.'],
  '/feature_requests': ['Feature requests', 'Whoever runs this server has not named a place for them.'],
}

export const informationRoutes: Route[] = Object.entries(pages).map(([path, [title, content]]) => ({
  method: 'GET',
  path,
  handle: ({ context }) =>
    informationPage(title, `<p>${content}</p><p><a href="/">To ${editionNames[context.services.edition]}</a></p>`),
}))
