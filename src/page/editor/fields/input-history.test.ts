/*
 * Types a comment letter by letter, takes its second sentence out again, then checks what each
 * step back and forward returns.
 */
import { expect, test } from 'vitest'
import { applyTextOps, type TextOp } from '#domain/operations'
import { InputHistory } from './input-history'

test('words that were deleted from a comment come back first, and go again', () => {
  const history = new InputHistory()
  const told = 'The tide is out. Why now?'
  let content = { text: '', ranges: [] as const }
  let now = 0
  const edit = (textOp: TextOp) => {
    // The history needs the text from before the edit, so content may change only after this call.
    history.changed(content, [textOp], (now += 80))
    content = { ...content, ...applyTextOps(content, [textOp]), ranges: [] }
  }
  for (const letter of told) edit({ pos: content.text.length, insert: letter })
  for (const letter of [...'Why now?'].reverse()) edit({ pos: content.text.length - 1, delete: letter })
  // The third step back reaches the empty text, so the fourth finds nothing and content stays.
  const seen = [true, true, true, true, false, false].map((backwards) => {
    const text = history.step(content, backwards)
    if (text) content = { text: text.text, ranges: [] }
    return text?.text
  })
  expect(seen).toEqual([told, 'The tide is out. ', '', undefined, 'The tide is out. ', told])
})
