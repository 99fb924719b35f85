/*
 * Replays short histories of one paragraph and checks which of its versions remain. Texts are
 * turned into real operations first, so applying and comparing them is tested along with the
 * filter.
 */
import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { contentDiffOps, type ParagraphOp } from '#domain/operations'
import { paragraphVersions, withoutTyping } from './paragraph-versions'

type Step = readonly [text: string, minutes: number, accountId?: string]

/** One edit for each text, so many minutes after the one before. */
function edits(...steps: readonly Step[]) {
  let time = 0
  let last = ''
  return steps.map(([text, minutes, accountId = 'ida'], index) => {
    time += minutes * 60_000
    // The first edit has to create the paragraph; each later one holds just the difference from
    // the text before, which is why `last` is carried along.
    const ops: ParagraphOp[] =
      index === 0
        ? [['insert-paragraphs-after', { paragraphs: [newParagraph('action', { withId: 'p', content: { text } })] }]]
        : [['change-content', { id: 'p', textOps: contentDiffOps({ text: last }, { text }) }]]
    last = text
    return { accountId, time, ops }
  })
}

const texts = (...steps: readonly Step[]) =>
  withoutTyping(paragraphVersions('p', edits(...steps))).map(([, { content }]) => content?.text)

// "The lamp" goes both times because the next text merely adds to it. "The lamp goes" stays, since
// the next step deletes from it.
test('typing counts as one version, whatever was taken back in it stays to be found', () => {
  expect(texts(['', 0], ['The lamp', 0], ['The lamp goes', 0], ['The lamp', 0], ['The lamp is out.', 0])).toEqual([
    '',
    'The lamp goes',
    'The lamp is out.',
  ])
})

// The last gap is 60 minutes, beyond the ten that hold a sitting together.
test('what somebody else added, or what was added on another day, is a version of its own', () => {
  expect(texts(['', 0], ['One', 0], ['One two', 0, 'tomas'], ['One two three', 60, 'tomas'])).toEqual([
    '',
    'One',
    'One two',
    'One two three',
  ])
})

test('edits that left the paragraph as it was, and those that took it away, are no versions', () => {
  const [made, changed] = edits(['Rain', 0], ['Rain falls.', 0])
  const gone = {
    ...changed!,
    ops: [['remove-paragraphs-after', { paragraphs: [newParagraph('action', { withId: 'p' })] }]],
  }
  expect(paragraphVersions('p', [made!, { ...made!, ops: [] }, gone as never])).toHaveLength(1)
})
