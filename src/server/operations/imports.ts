/*
 * Turns an uploaded file into paragraphs for a signed-in account: prepare refuses a request
 * without a file and reads it as the given edition, then run hands on just the paragraphs.
 */
import { oneOf, record } from '#protocol/shape'
import { operation } from '../calls'
import { readImport } from '../imports'
import { Refusal } from '../refusal'
import { signedIn } from '../rights'

export const importOperations = [
  operation('read-import', {
    params: record({ edition: oneOf('velmorapro', 'quorvel') }),
    right: signedIn,
    prepare({ from }, { edition }) {
      if (!from.file) throw new Refusal('bad-request', 'The file is missing.')
      return readImport(from.file, edition)
    },
    run: (_context, _params, _account, { paragraphs }) => ({ paragraphs }),
  }),
]
