/*
 * Builds an outline of one beat with a proposal for it, then has two people accept that proposal
 * from the same state. Their operations are brought together as a server would order them, and one
 * acceptance is taken back.
 */
import { expect, test } from 'vitest'
import { type DocumentState, newDocument, paragraphById } from '#domain/document'
import { applyOps, completeOps, followServer, takeBack } from '#domain/operations'
import { newBeat, placeBeatOps, placedBeats, readBoard } from '#domain/outline'
import { acceptSuggestions, setOutlineItems } from './outline'

test('two who accept the same suggestions at once have each of them once, and one takes them back', () => {
  const beat = newBeat({ withId: 'ferry', title: { text: 'The ferry' }, content: { text: 'It is late.' } })
  const empty: DocumentState = { document: newDocument('velmorapro') }
  const begun = applyOps(empty, placeBeatOps(empty, beat, { end: true }))
  const proposed = applyOps(begun, [
    setOutlineItems({
      advice: {
        since: 1,
        beatId: 'ferry',
        suggestions: [
          { kind: 'rewrite', text: 'Nobody waits, and it still comes.', was: 'It is late.' },
          { kind: 'add', title: 'The pier', text: 'Mara stays.' },
        ],
      },
    }),
  ])
  // Each call starts from `proposed`, so neither acceptance sees the other. The added beat still
  // gets one id, made of `advice` and its index 1.
  const accepted = () => completeOps(proposed, acceptSuggestions(proposed.document!, 'advice'))
  const [own, others] = [accepted(), accepted()]
  const both = followServer(applyOps(proposed, own), [others], [own])
  const said = (state: DocumentState) =>
    placedBeats(readBoard(state)).map((id) => paragraphById(state, id)!.content!.text)
  expect(said(both.state)).toEqual(['Nobody waits, and it still comes.', 'Mara stays.'])
  // Taking back one acceptance is enough to lose both changes.
  const { ops } = takeBack(both.state, others, both.waiting)
  expect(said(applyOps(both.state, ops))).toEqual(['It is late.'])
})
