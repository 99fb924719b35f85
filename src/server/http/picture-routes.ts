import { signedIn } from '../access'
import type { Context } from '../context'
import type { PictureOwner } from '../pictures/pictures'
import { notFound } from '../refusal'
import { documentPath } from '../scripts/attachments'
import { scriptView } from '../views'
import { file, picture } from './replies'
import type { Route } from './routes'

function send(context: Context, owner: PictureOwner, id: string, imageKey: string) {
  const found = context.services.pictures.find(owner, id, imageKey)
  if (!found) throw notFound()
  return picture(context, found.path, found.type)
}

export const pictureRoutes: Route[] = [
  {
    method: 'GET',
    path: '/attachments/:/:/:',
    handle({ context, parts: [scriptId = '', fileId = '', name = ''] }) {
      const path = scriptView(context.viewer, scriptId) && documentPath(context, scriptId, fileId)
      if (!path) throw notFound()
      return file(path, name)
    },
  },
  {
    method: 'GET',
    path: '/images/scripts/:/:',
    handle({ context, parts: [scriptId = '', imageKey = ''] }) {
      // Whoever has a share in a single draft sees its pictures; their names can't be guessed.
      if (!scriptView(context.viewer, scriptId)) throw notFound()
      return send(context, 'scripts', scriptId, imageKey)
    },
  },
  {
    method: 'GET',
    path: '/images/profiles/:/:',
    handle({ context, parts: [accountId = '', imageKey = ''] }) {
      signedIn(context)
      return send(context, 'profiles', accountId, imageKey)
    },
  },
]
