/*
 * Checks how two edits of one starting text are combined, for running text and for names. Argument
 * order matters: the starting text, then the others' version, then one's own, which decides where
 * both replace the same words.
 */
import { expect, test } from 'vitest'
import { nameTogether, textTogether } from './text-together'

// In 'the same comes twice', both sides insert at 3; own " Road" begins the others' " Road at
// night", so it is dropped and not written twice.
test.each([
  ['nobody else', 'The Sea Road', 'The Sea Road', 'The Old Sea Road', 'The Old Sea Road'],
  ['nobody here', 'The Sea Road', 'The Salt Road', 'The Sea Road', 'The Salt Road'],
  ['another word', 'The Sea Road', 'The Salt Road', 'The Old Sea Road', 'The Old Salt Road'],
  [
    'a full stop behind a new text',
    'A keeper waits',
    'Two sisters wait for a ship',
    'A keeper waits.',
    'Two sisters wait for a ship.',
  ],
  ['both go on', 'A keeper', 'A keeper waits', 'A keeper, Mara,', 'A keeper, Mara, waits'],
  ['both name it', 'Untitled', 'Ocean', 'River', 'River'],
  ['both begin it', '', 'Ocean', 'River', 'RiverOcean'],
  ['both write the same', 'Sea', 'Sea.', 'Sea.', 'Sea.'],
  ['an earlier letter arrives', 'Sea', 'Sea R', 'Sea Road', 'Sea Road'],
  ['the same comes twice', 'Sea', 'Sea Road at night', 'Sea Road', 'Sea Road at night'],
  ['one takes out what the other goes on with', 'Salt and iron', 'Salt and iron, cold', 'Salt', 'Salt, cold'],
  ['一', '古い灯台', '古い白い灯台', '古い灯台の番人', '古い白い灯台の番人'],
  ['a word of a text that is new', 'A keeper waits', 'Two sisters', 'A ferryman waits', 'Two sisters ferryman'],
])('%s', (_name, read, others, own, together) => expect(textTogether(read, others, own)).toBe(together))

// Additions at 4 and 12 don't touch, so both stay. On an empty name both insert at 0, which counts
// as touching: own wins whole, where `textTogether` gives "RiverOcean".
test.each([
  ['Not started', 'Idle', 'Not begun', 'Not begun'],
  ['', 'Ocean', 'River', 'River'],
  ['The Sea Road', 'The Sea Road 2', 'The Old Sea Road', 'The Old Sea Road 2'],
])('of the name "%s" become "%s" and "%s"', (read, others, own, together) =>
  expect(nameTogether(read, others, own)).toBe(together),
)
