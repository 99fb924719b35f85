import { openedFile } from '../distributions/distributions'
import { file } from './replies'
import type { Route } from './routes'

/** Where an email leads: to one file, for whoever has the link, and to nothing else. */
export const distributionRoutes: Route[] = [
  {
    method: 'GET',
    path: '/distro/:',
    handle({ context, parts: [linkId = ''] }) {
      const { path, name } = openedFile(context, linkId)
      return file(path, name)
    },
  },
]
