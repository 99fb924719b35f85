/*
 * Takes in pictures for scripts, for pasted paragraphs and for profiles. The storing happens in
 * `prepare`, which may wait; `run` then passes the result on or, for a profile, writes the key to
 * the account.
 */
import type { Paragraph } from '#domain/document'
import { id, list, on, oneOf, optional, record, type Shape } from '#protocol/shape'
import { paragraph } from '#protocol/shapes/operations'
import { topic } from '#protocol/shapes/topics'
import { onScript, unlocked, writable } from '../access'
import { call } from '../call'
import type { Context } from '../context'
import { profileChanged } from '../news'
import { keptPicture, withStoredPictures } from '../pictures/picture-sources'
import { Refusal } from '../refusal'

/**
 * Callers can rely on getting a file: a request without one ends in a refusal here.
 */
export function uploaded({ from }: Context): File {
  if (!from.file) throw new Refusal('bad-request', 'The file is missing.')
  return from.file
}

export const pictureCalls = [
  call('upload-image', {
    params: record({
      scriptId: id,
      purpose: oneOf('paragraph', 'title-page', 'call-sheet', 'shot', 'element', 'resource'),
    }),
    right: onScript('author'),
    prepare: (context, _params, { id, ownerId }) => keptPicture(context, 'scripts', id, ownerId, uploaded(context)),
    run: (_context, _params, _script, picture) => picture,
  }),
  call('upload-paragraph-images', {
    params: record({ topic, paragraphs: list(paragraph) as Shape<Paragraph[]> }),
    right: writable(),
    prepare: (context, { paragraphs }, { script }) => withStoredPictures(context, script, paragraphs),
    run: (_context, _params, _found, stored) => stored,
  }),
  call('set-profile-image', {
    params: record({ remove: optional(on) }),
    right: unlocked,
    // With `remove` no file is needed, and `run` gets no picture, so the account's image key
    // becomes undefined.
    prepare: async (context, { remove }, account) =>
      remove ? undefined : keptPicture(context, 'profiles', account.id, account.id, uploaded(context)),
    run(context, _params, account, picture) {
      // `image` is the key before the update. It is kept here because the old picture is removed
      // afterwards, when the account already points to the new one or to none.
      const { id, image } = account
      context.store.update('accounts', id, { image: picture?.imageKey })
      profileChanged(context, id)
      // Whoever takes a photo away doesn't want others to go on seeing it.
      if (image) context.afterwards(() => context.services.pictures.remove('profiles', id, image))
    },
  }),
]
