/*
 * Checks which selection reaches the server when an editing session is opened with a preset. Each
 * case places the caret, sends the event through the page's handlers and looks at the command that
 * comes out.
 */
import { expect, test } from 'vitest'
import { mainOrder, newDocument, newParagraph } from '#domain/document'
import { set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { doors } from './doors'
import { events } from './paragraph/events'

const text = 'The harbour is empty.'

// "The " is 4 characters long and "harbour" 7, so offset 4 and length 7 leave " is empty." after
// it. An undefined selection stands for the whole paragraph.
test.each([
  ['the selected words', 'line', 4, 7, { field: 'content', before: 'The ', after: ' is empty.' }],
  ['all of it where nothing is selected', 'line', 4, 0, undefined],
  ['all of it where that is selected', 'line', 0, text.length, undefined],
  ['all of it where words of another one are selected', 'other', 4, 7, undefined],
])('of a paragraph the assistant edits %s', (_what, paragraphId, offset, length, selection) => {
  const lines = ['line', 'other'].map((withId) => newParagraph('action', { withId, content: { text } }))
  const page = testPage([{ events: doors }, { events }], { document: newDocument('velmorapro', lines) })
  const caret = { orderPath: mainOrder, place: 'document', field: 'content', marks: {} } as const
  // The focus has to be set before the session opens, since the selection is expected to come from
  // it.
  page.change(set(['ui', 'focusState'], { ...caret, paragraphId, offset, length }))
  page.send('new-ai-edit-session', { paragraphId: 'line', presetId: 'synonym' })
  // Takes the first message of the first batch and skips the command's name to reach its wish.
  const [
    [
      {
        command: [, wish],
      } = {} as never,
    ] = [],
  ] = page.effects('channelMessages')
  expect(wish).toMatchObject({ paragraphId: 'line', presetId: 'synonym' })
  expect((wish as { selection?: object }).selection).toEqual(selection)
})
