import { scriptFor } from '../access'
import type { Context } from '../context'
import type { PictureOwner } from '../pictures'
import { notFound } from '../refusal'
import { signedIn } from '../rights'
import { picture } from './replies'
import type { Route } from './routes'

function send({ services }: Context, owner: PictureOwner, id: string, imageKey: string) {
  const found = services.pictures.find(owner, id, imageKey)
  if (!found) throw notFound()
  return picture(found.path, found.type)
}

export const pictureRoutes: Route[] = [
  {
    method: 'GET',
    path: '/images/scripts/:/:',
    handle({ context, parts: [scriptId = '', imageKey = ''] }) {
      scriptFor(context.store, context.accountId, scriptId, 'readonly')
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
