/*
 * Takes uploaded pictures for scripts and for profiles. In both cases prepare does the waiting for
 * the picture service, and run gets its result as the last argument.
 */
import { id, on, oneOf, optional, record } from '#protocol/shape'
import { operation } from '../calls'
import type { Context } from '../context'
import { profileChanged } from '../news'
import { Refusal } from '../refusal'
import { onScript, unlocked } from '../rights'

function uploaded({ from }: Context): File {
  if (!from.file) throw new Refusal('bad-request', 'The file is missing.')
  return from.file
}

export const pictureOperations = [
  operation('upload-image', {
    params: record({
      scriptId: id,
      purpose: oneOf('paragraph', 'title-page', 'call-sheet', 'shot', 'element', 'resource'),
    }),
    right: onScript('author'),
    prepare: (context, { scriptId }) => context.services.pictures.add('scripts', scriptId, uploaded(context)),
    run: (_context, _params, _script, picture) => picture,
  }),
  operation('set-profile-image', {
    params: record({ remove: optional(on) }),
    right: unlocked,
    // A request to remove wins over a file sent with it: the result is undefined, which clears the
    // image in run.
    prepare: async (context, { remove }, account) =>
      remove ? undefined : context.services.pictures.add('profiles', account.id, uploaded(context)),
    run(context, _params, account, picture) {
      // Holds on to the old key, because the update replaces it and the old file is later removed
      // by it.
      const { id, image } = account
      context.store.update('accounts', id, { image: picture?.imageKey })
      profileChanged(context, id)
      // Whoever takes a photo away doesn't want others to go on seeing it.
      if (image) context.afterwards(() => context.services.pictures.remove('profiles', id, image))
    },
  }),
]
