import { editionNames } from '#domain/document'
import type { InstallerKind } from '#protocol'
import type { Context } from '../context'
import { installers } from '../help/installers'
import { informationPage } from './information-pages'
import { file } from './replies'
import type { Route } from './routes'

const systems: Record<InstallerKind, string> = {
  win: 'Windows',
  mac: 'Mac with Intel',
  'mac-arm64': 'Mac with Apple Silicon',
  linux: 'Linux',
}

const offered = ({ services }: Context) => installers(services.pictures.dataFolder)

function downloadPage(context: Context) {
  const name = editionNames[context.services.edition]
  const links = [...offered(context).keys()].map((kind) => `<li><a href="/download/${kind}">${systems[kind]}</a></li>`)
  const content = links.length
    ? `<ul>${links.join('')}</ul><p><a href="/help/intel-or-apple">Which Mac do I have?</a></p>`
    : `<p>This server has no program to download. ${name} works in your browser, also without a connection.</p>`
  return informationPage(context, 'The desktop application', `${content}<p><a href="/">To ${name}</a></p>`)
}

export const installerRoutes: Route[] = [
  { method: 'GET', path: '/download', handle: ({ context }) => downloadPage(context) },
  {
    method: 'GET',
    path: '/download/:',
    handle({ context, parts: [kind] }) {
      const found = offered(context).get(kind as InstallerKind)
      return found ? file(found.path, found.name) : downloadPage(context)
    },
  },
]
