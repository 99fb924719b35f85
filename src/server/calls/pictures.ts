import type { Paragraph } from '#domain/document'
import type { Id } from '#protocol'
import { id, list, on, oneOf, optional, record, type Shape } from '#protocol/shape'
import { paragraph } from '#protocol/shapes/operations'
import { topic } from '#protocol/shapes/topics'
import { call } from '../call'
import type { Context } from '../context'
import { profileChanged } from '../news'
import { fetchPicture } from '../picture-sources'
import type { PictureOwner } from '../pictures'
import { Refusal } from '../refusal'
import { onScript, unlocked, writable } from '../rights'

function uploaded({ from }: Context): File {
  if (!from.file) throw new Refusal('bad-request', 'The file is missing.')
  return from.file
}

/** Keeps a picture, on the account of whoever owns the place that it goes to. */
async function kept({ services }: Context, owner: PictureOwner, id: Id, accountId: Id, file: File) {
  await services.uploadRoom.take(accountId, file.size)
  return services.pictures.add(owner, id, file)
}

/** More than a writer pastes at once; the rest keeps its address. */
const mostPictures = 100

export const pictureCalls = [
  call('upload-image', {
    params: record({
      scriptId: id,
      purpose: oneOf('paragraph', 'title-page', 'call-sheet', 'shot', 'element', 'resource'),
    }),
    right: onScript('author'),
    prepare: (context, _params, { id, ownerId }) => kept(context, 'scripts', id, ownerId, uploaded(context)),
    run: (_context, _params, _script, picture) => picture,
  }),
  call('upload-paragraph-images', {
    params: record({ topic, paragraphs: list(paragraph) as Shape<Paragraph[]> }),
    right: writable(),
    async prepare(context, { paragraphs }, { script }) {
      let pictures = 0
      const stored: Paragraph[] = []
      // One after the other: a page full of pictures should not keep the line from others.
      for (const { imageSource, ...rest } of paragraphs) {
        const file = imageSource && pictures++ < mostPictures ? await fetchPicture(context, imageSource) : undefined
        const picture = file && (await kept(context, 'scripts', script.id, script.ownerId, file).catch(() => undefined))
        stored.push({ ...rest, ...(picture ?? (imageSource?.startsWith('http') && { imageSource })) })
      }
      return stored
    },
    run: (_context, _params, _found, paragraphs) => ({ paragraphs }),
  }),
  call('set-profile-image', {
    params: record({ remove: optional(on) }),
    right: unlocked,
    prepare: async (context, { remove }, account) =>
      remove ? undefined : kept(context, 'profiles', account.id, account.id, uploaded(context)),
    run(context, _params, account, picture) {
      const { id, image } = account
      context.store.update('accounts', id, { image: picture?.imageKey })
      profileChanged(context, id)
      // Whoever takes a photo away doesn't want others to go on seeing it.
      if (image) context.afterwards(() => context.services.pictures.remove('profiles', id, image))
    },
  }),
]
