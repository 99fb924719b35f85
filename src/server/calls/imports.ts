import { oneOf, record } from '#protocol/shape'
import { call } from '../call'
import { readBeside } from '../imports'
import { Refusal } from '../refusal'
import { signedIn } from '../rights'

export const importCalls = [
  call('read-import', {
    params: record({ edition: oneOf('velmorapro', 'quorvel') }),
    right: signedIn,
    prepare(context, { edition }) {
      const { file } = context.from
      if (!file) throw new Refusal('bad-request', 'The file is missing.')
      return readBeside(context, file, edition)
    },
    run: (_context, _params, _account, { paragraphs }) => ({ paragraphs }),
  }),
]
