/*
 * Checks through a test page that beginScenes clears the omitted state only once the typed text
 * reads as a scene heading.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import { beginScenes } from './typed-over'

test('a heading that is written over the line of an omitted scene begins a new one', () => {
  const line = newParagraph('scene', {
    withId: 'line',
    content: { text: 'OMITTED' },
    omitted: true,
    omittedItemId: 'x',
    sceneNumber: { number: 4 },
  })
  const page = testPage({ interceptors: { omitted: beginScenes } }, { document: newDocument('velmorapro', [line]) })
  const heading = () => page.db.document!.paragraphs['line']
  page.edit([
    'change-content',
    {
      id: 'line',
      textOps: [
        { pos: 0, delete: 'OMITTED' },
        { pos: 0, insert: 'I' },
      ],
    },
  ])
  // A lone "I" has no heading prefix yet, so the line still counts as omitted.
  expect(heading()).toMatchObject({ content: { text: 'I' }, omitted: true })
  page.edit(['change-content', { id: 'line', textOps: [{ pos: 1, insert: 'NT. PIER' }] }])
  expect(heading()).toMatchObject({ content: { text: 'INT. PIER' } })
  // "INT. PIER" has one, so the interceptor adds a set-fields operation to the same edit; the old
  // number goes too, as it belongs to the omitted scene.
  expect(heading()).not.toHaveProperty('omitted')
  expect(heading()).not.toHaveProperty('sceneNumber')
})
