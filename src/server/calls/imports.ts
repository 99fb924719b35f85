import { id, oneOf, optional, record } from '#protocol/shape'
import { scriptFor, signedIn } from '../access'
import { call } from '../call'
import { withPicturesOfFile } from '../pictures/picture-sources'
import { Refusal } from '../refusal'
import { readBeside } from '../scripts/imports'

export const importCalls = [
  call('read-import', {
    params: record({ edition: oneOf('velmorapro', 'quorvel'), scriptId: optional(id) }),
    right(context, { scriptId }) {
      signedIn(context)
      return scriptId === undefined ? undefined : scriptFor(context.store, context.accountId, scriptId, 'author')
    },
    async prepare(context, { edition }, script) {
      const { file } = context.from
      if (!file) throw new Refusal('bad-request', 'The file is missing.')
      const { paragraphs, leftOut = [] } = await readBeside(context, file, edition, 'read-import')
      if (!script) return { paragraphs, leftOut }
      const kept = await withPicturesOfFile(context, script, paragraphs)
      return { ...kept, leftOut: [...new Set([...leftOut, ...kept.leftOut])] }
    },
    run: (_context, _params, _account, read) => read,
  }),
]
