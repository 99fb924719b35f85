/*
 * Checks how the revisions of a document are merged with those of a file that another program has
 * changed: which changes are reported, and which revisions remain in what order. `order` builds
 * both sides from short names, and the results are compared by their labels.
 */
import { expect, test } from 'vitest'
import { mergeRevisionOrder } from './merge-revisions'
import { type RevisionEntry, type RevisionOrder, revisionEntries } from './revision-order'

/** "Pink 2": the revision that files know by this number. */
function order(side: string, ...names: string[]): RevisionOrder {
  const entries = names.map((name): RevisionEntry => {
    const [label = '', fdxId] = name.split(' ')
    // The side is part of the id, so no revision has the same id on both sides. They can only be
    // matched by number or by name.
    return { id: `${side} ${label}`, label, color: label.toLowerCase(), ...(fdxId && { fdxId }) }
  })
  const [start, ...others] = entries.map(({ id }) => id)
  return { start: start!, order: others, entries: Object.fromEntries(entries.map((entry) => [entry.id, entry])) }
}

const all = ['White', 'Blue 1', 'Pink 2', 'Yellow 3']

// Unless a row says otherwise, the merged order is the file's. Tan has the highest number and
// still stays second, so the place in the file decides, not the number.
test.each([
  ['nothing', all, all, [], all],
  ['one in the middle was taken out', all, ['White', 'Blue 1', 'Yellow 3'], [{ kind: 'removed', label: 'Pink' }]],
  [
    'one has another name',
    all,
    ['White', 'Blue 1', 'Rose 2', 'Yellow 3'],
    [
      { kind: 'name', from: 'Pink', to: 'Rose' },
      { kind: 'color', from: 'pink', to: 'rose' },
    ],
  ],
  [
    'without numbers they go by their names',
    ['White', 'Blue', 'Pink'],
    ['White 1', 'Pink 3'],
    [{ kind: 'removed', label: 'Blue' }],
  ],
  ['one came between', all, ['White', 'Blue 1', 'Tan 4', 'Pink 2', 'Yellow 3'], [{ kind: 'added', label: 'Tan' }]],
])('revisions that another program has changed: %s', (_what, own, file, changes, merged = file) => {
  const result = mergeRevisionOrder(order('own', ...own), order('file', ...file))
  expect(result.changes).toEqual(changes)
  expect(revisionEntries(result.revisionOrder).map(({ label }) => label)).toEqual(
    merged.map((name) => name.split(' ')[0]),
  )
})

test('what was filed stays, in its place', () => {
  const own = order('own', ...all)
  // Locked is all that sets Blue apart here: in the table above, the same file without it has it
  // removed.
  own.entries['own Blue'] = { ...own.entries['own Blue']!, locked: true }
  const { revisionOrder } = mergeRevisionOrder(own, order('file', 'White', 'Pink 2', 'Yellow 3'))
  expect(revisionEntries(revisionOrder).map(({ label }) => label)).toEqual(['White', 'Blue', 'Pink', 'Yellow'])
})
