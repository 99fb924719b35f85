import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { editionNames } from '#domain/document'
import { isOnThisMachine } from '../adapters/models'
import { articleHtml } from '../help/articles'
import type { Settings } from '../settings'
import { informationPage } from './information-pages'
import type { Route } from './routes'

export type AskedServices = Pick<
  Settings,
  | 'mail'
  | 'model'
  | 'pictureModel'
  | 'videoModel'
  | 'speech'
  | 'addresses'
  | 'forecasts'
  | 'captcha'
  | 'providers'
  | 'analytics'
>

/** What leaves this server, and for whom: one line for each service that it is set up to ask. */
function leaving(settings: AskedServices): string[] {
  const {
    mail,
    model,
    pictureModel,
    videoModel,
    speech = {},
    addresses,
    forecasts,
    captcha,
    providers = {},
    analytics,
  } = settings
  const asked: readonly [what: string, url: string | undefined][] = [
    ['emails, to the mail server', mail?.server],
    ['what the assistant is asked, with the text that it is about, to the AI model', model?.url],
    ['what a picture is to show, to the AI model for pictures', pictureModel?.url],
    ['a picture that is to move, with its description, to the AI model for videos', videoModel?.url],
    ...Object.values(speech).map((voices): [string, string | undefined] => [
      'lines that are read aloud, to the voices',
      voices?.url,
    ]),
    ['addresses that are looked up, to the map', addresses],
    ['where and when is shot, to the forecasts', forecasts],
    [
      'the network address of who signs up, to the check for programs',
      captcha === 'test' ? undefined : captcha?.checkUrl,
    ],
    ...Object.values(providers).map(({ issuer }): [string, string] => [
      'that you sign in here, if you do so with an account',
      issuer,
    ]),
    ['what went wrong in a page, without what you wrote, to the error reports', analytics?.url],
  ]
  return asked.flatMap(([what, url]) => (url && !isOnThisMachine({ url }) ? `- ${what} at ${new URL(url).host}` : []))
}

function privacy(settings: AskedServices): string {
  const left = leaving(settings)
  const end = 'Ask whoever runs it who can read its files.'
  if (left.length === 0) return `What you write lies on this server and is sent to nobody else. ${end}`
  return `What you write lies on this server. ${end}\n\nTo others it sends only:\n\n${left.join('\n')}`
}

/** What whoever runs the server says in a file of its data folder takes the place of what it says by itself. */
export function legalRoutes(dataFolder: string, settings: AskedServices): Route[] {
  const pages: readonly [path: string, title: string, text: string][] = [
    ['/terms', 'Terms and Conditions', 'Whoever runs this server has not written any terms for it.'],
    ['/privacy', 'Privacy Policy', privacy(settings)],
    ['/feature_requests', 'Feature requests', 'Whoever runs this server has not named a place for them.'],
  ]
  return pages.map(([path, title, text]) => ({
    method: 'GET',
    path,
    async handle({ context }) {
      const written = await readFile(join(dataFolder, `${path.slice(1)}.md`), 'utf8').catch(() => text)
      const way = `<p><a href="/">To ${editionNames[context.services.edition]}</a></p>`
      return informationPage(context, title, articleHtml(written) + way)
    },
  }))
}
