/*
 * Runs the breakdown page state against an in-memory page and checks what the document holds
 * afterwards. The first test sends one edit through the keepText rule on a wide and on a narrow
 * window. The second moves a selection over one line and tags two pieces of it through the event
 * handlers. The third tags a cue from its suggestion, renames the tagging letter by letter, and
 * checks that the cue still leads to it.
 */
import { expect, test } from 'vitest'
import { acceptSuggestionsOps, breakdownOf, taggingsOf, taggingsOrder } from '#domain/breakdown'
import { newDocument, newParagraph } from '#domain/document'
import { applyOps } from '#domain/operations'
import { testPage } from '#page/core/testing/page'
import { events } from './events'
import * as mode from './mode'
import { keepNames } from './names'
import { keepText, subscriptions } from './state'

test.each([
  ['keeps letters out of the text', [1440, 900], 'Rain.'],
  ['has no room on a phone, where a link into it leaves the text to its writer', [412, 839], 'xRain.'],
] as const)('breakdown mode %s', (_what, size, text) => {
  // The id is fixed, since the edit and the check below find the paragraph by it.
  const line = newParagraph('action', { withId: 'line', content: { text: 'Rain.' } })
  const page = testPage(
    { subscriptions, editRules: { breakdown: keepText } },
    { document: newDocument('velmorapro', [line]), env: { window: { size } } },
    { 'right-sidebar': { mode: 'breakdown' } },
  )
  // The edit has no path, so it counts as one in the main order. On the wide window it is refused
  // and 'Rain.' stays; on the narrow one breakdown mode is off and the x arrives.
  page.edit(['change-content', { id: 'line', textOps: [{ pos: 0, insert: 'x' }] }])
  expect(page.db.document!.paragraphs['line']!.content!.text).toBe(text)
})

test('words that are selected next can be tagged by the same button', () => {
  const line = newParagraph('action', { withId: 'line', content: { text: 'A red car, a lamp.' } })
  const page = testPage(
    { events: { ...mode.events, ...events }, subscriptions },
    { document: newDocument('velmorapro', [line]), ui: { rightSidebar: { mode: 'breakdown' } } },
    { 'can-edit-topic?': true },
  )
  // The focus has to be in place before the event is sent, since the event carries no words of its
  // own.
  const select = (offset: number, length: number) => {
    const focusState = {
      paragraphId: 'line',
      orderPath: ['order'],
      field: 'content',
      place: 'document',
      offset,
      length,
    }
    page.change({ path: ['ui', 'focusState'], set: focusState })
    page.send('breakdown-selection-changed')
  }
  // Offset 2 with length 7 covers 'red car', which ends at 9, where the caret is put next.
  select(2, 7)
  page.send('choose-breakdown-tag', { categoryId: 'props' })
  // The caret goes behind them by itself.
  select(9, 0)
  expect(page.read('chosen-breakdown-tag')).toBe('props')
  // A new selection elsewhere clears the chosen category. Otherwise the same button would still
  // count as pressed, and 'lamp' could not be tagged with it.
  select(13, 4)
  expect(page.read('chosen-breakdown-tag')).toBeUndefined()
  page.send('choose-breakdown-tag', { categoryId: 'props' })
  expect(taggingsOf(page.db.document!).map(({ content }) => content.text)).toEqual(['red car', 'lamp'])
})

test('an element that is called something else goes on standing for the cue that it was made of', () => {
  const cue = newParagraph('character', { withId: 'cue', content: { text: 'PETE' } })
  const scene = newParagraph('scene', { withId: 'scene', content: { text: 'INT. HARBOUR - DAY' } })
  const script = newDocument('velmorapro', [scene, cue])
  const { scenes } = breakdownOf(script, { cast: 'cast' })
  const tagged = applyOps({ document: script }, acceptSuggestionsOps(script, 'scene', scenes.get('scene')!.suggestions))
  const [pete] = taggingsOf(tagged.document!)
  // Offset 4 is the end of the four letters of the name, where the new ones are added.
  const focusState = { paragraphId: pete!.id, orderPath: taggingsOrder, field: 'content', offset: 4, length: 0 }
  const page = testPage({ interceptors: { names: keepNames } }, { document: tagged.document!, ui: { focusState } })
  // Eight edits of one letter each, at positions 4 to 11, turn Pete into Peter Bailey.
  for (const [place, letter] of [...'r Bailey'].entries()) {
    page.edit(['change-content', { id: pete!.id, textOps: [{ pos: 4 + place, insert: letter }] }])
    page.change({ path: ['ui', 'focusState', 'isWriting'], set: true })
  }
  expect(taggingsOf(page.db.document!)).toMatchObject([
    { content: { text: 'Peter Bailey' }, nameKeys: { 'cast pete': true } },
  ])
  // The key 'cast pete' still matches the cue, so the scene lists the renamed tagging and does not
  // suggest PETE a second time.
  expect(breakdownOf(page.db.document!, { cast: 'cast' }).scenes.get('scene')).toMatchObject({
    taggingIds: [pete!.id],
    suggestions: [],
  })
})
