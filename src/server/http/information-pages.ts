import { createHash } from 'node:crypto'
import { createRequire } from 'node:module'
import { editionNames } from '#domain/document'
import type { Edition } from '#protocol'
import type { Context } from '../context'
import { articleHtml } from '../help/articles'
import type { Refusal } from '../refusal'
import { plain, type Reply, sendFile } from './replies'
import type { Route } from './routes'

const typeface = '@fontsource-variable/public-sans/files/public-sans-latin-wght-normal.woff2'
const typefaceUrl = '/public-sans.woff2'

/** What these pages need beside themselves: the page's own files change their names with each build. */
export const informationRoutes: Route[] = [
  {
    method: 'GET',
    path: typefaceUrl,
    handle: () => (response) => {
      response.writeHead(200, { 'content-type': 'font/woff2', 'cache-control': 'public, max-age=604800' })
      sendFile(createRequire(import.meta.url).resolve(typeface), response)
    },
  },
]

const accents: Record<Edition, [day: string, night: string, text: string]> = {
  velmorapro: ['#4c1bb8', '#7758d4', '#fff'],
  quorvel: ['#fcc419', '#fcc419', '#212529'],
}

const style = ([day, night, text]: (typeof accents)[Edition]) => `
  @font-face { font-family: "Public Sans"; font-weight: 100 900; font-display: swap; src: url(${typefaceUrl}) format("woff2"); }
  :root { color-scheme: light dark; font: 13px/20px "Public Sans", system-ui, sans-serif; }
  body { margin: 0; padding: 96px 0 0; background: light-dark(#f1f3f5, #141518); color: light-dark(#212529, #e7e9ec); }
  main { box-sizing: border-box; max-width: 750px; min-height: calc(100vh - 96px); margin: 0 auto; padding: 88px 115px;
    border-radius: 2px; background: light-dark(#fff, #1f2126); }
  main > * { max-width: 520px; }
  main > form { max-width: 320px; }
  header { display: flex; align-items: center; gap: 10px; margin-bottom: 56px; font: 600 24px/32px "Public Sans", system-ui, sans-serif; letter-spacing: -0.02em; }
  h1 { font-size: 18px; line-height: 24px; font-weight: 600; }
  a { color: inherit; font-weight: 500; }
  label { font-weight: 500; }
  input, button { box-sizing: border-box; width: 100%; height: 40px; margin: 6px 0 20px; border-radius: 5px; }
  input { padding: 0 10px; border: 1px solid #7d848c; background: none; color: inherit; font: 15px "Courier New", monospace; }
  button { border: 0; background: light-dark(${day}, ${night}); color: ${text}; font: inherit; font-weight: 500; }
  @media (width <= 768px) { body { padding: 0; } main { min-height: 100vh; padding: 24px; } }`

/**
 * A page of the server's own, for what must work without the application. Content and script are written here, never by
 * people.
 */
export function informationPage(
  { services: { edition } }: Pick<Context, 'services'>,
  title: string,
  content: string,
  { script = '', language = 'en', status }: { script?: string; language?: 'en' | 'fr'; status?: number } = {},
): Reply {
  const mayRun = script && ` 'sha256-${createHash('sha256').update(script).digest('base64')}'`
  return plain(
    `<!doctype html>
<html lang="${language}">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width" />
    <meta name="referrer" content="same-origin" />
    <title>${title}</title>
    <style>${style(accents[edition])}</style>
  </head>
  <body><main><header><img src="/img/${edition}.svg" alt="" width="24" height="24" />${editionNames[edition]}</header><h1>${title}</h1>${content}</main>${script && `<script>${script}</script>`}</body>
</html>`,
    'text/html; charset=utf-8',
    {
      'content-security-policy': `default-src 'none'; style-src 'unsafe-inline'; font-src 'self'; img-src 'self'; form-action 'self'; frame-ancestors 'none'${mayRun && `; script-src${mayRun}`}`,
    },
    status,
  )
}

/** For whoever opened an address in a browser and can't have what was there. */
export function refusalPage(context: Pick<Context, 'services'>, { body: { code, message }, status }: Refusal): Reply {
  const isGone = code === 'not-found'
  const why =
    message ?? (isGone ? 'It was deleted, or its address was copied incompletely.' : 'Please try again later.')
  const way = `<p><a href="/">To ${editionNames[context.services.edition]}</a></p>`
  return informationPage(context, isGone ? 'Nothing is kept here' : 'That did not work', articleHtml(why) + way, {
    status,
  })
}
