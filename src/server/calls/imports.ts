import { oneOf, record } from '#protocol/shape'
import { call } from '../call'
import { readImport } from '../imports'
import { Refusal } from '../refusal'
import { signedIn } from '../rights'

export const importCalls = [
  call('read-import', {
    params: record({ edition: oneOf('velmorapro', 'quorvel') }),
    right: signedIn,
    prepare({ from }, { edition }) {
      if (!from.file) throw new Refusal('bad-request', 'The file is missing.')
      return readImport(from.file, edition)
    },
    run: (_context, _params, _account, { paragraphs }) => ({ paragraphs }),
  }),
]
