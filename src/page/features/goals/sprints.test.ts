import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events, leaveOutOthers } from './sprints'

const script = (text: string) => newDocument('velmorapro', [newParagraph('action', { withId: 'a', content: { text } })])

function open() {
  const page = testPage({ events, onDocOps: leaveOutOthers }, { document: script('one two') })
  return Object.assign(page, {
    show: (draftId?: string, text?: string) =>
      page.change(
        set(['topic'], draftId ? ['drafts', draftId] : ['desk']),
        set(['document'], text === undefined ? undefined : script(text)),
      ),
    write: (insert: string, remote?: true) =>
      page.edit(['change-content', { id: 'a', textOps: [{ pos: 0, insert }], remote }]),
    left: () => {
      page.send('check-sprint-words', { run: page.db.ui.sprint!.run })
      return page.db.ui.sprint?.words
    },
  })
}

test('a sprint counts what is written in it, in whichever document', () => {
  const { system, send, show, left } = open()
  send('start-sprint', { words: 100 })
  show('main', 'one two three')
  expect(left()).toBe(99)
  show()
  expect(left()).toBe(99)

  const long = 'word '.repeat(500)
  show('other', long)
  send('take-sprint-along')
  show('other', `${long} four five`)
  expect(left()).toBe(97)

  // After a reload, during which somebody else wrote three words.
  send('resume-sprint', { sprint: system.db.ui.sprint! })
  show('other', `${long} four five six seven eight`)
  send('take-sprint-along')
  expect(left()).toBe(97)
})

test('what others write meanwhile is none of its words', () => {
  const { send, write, left } = open()
  send('start-sprint', { words: 100 })
  write('three ')
  write('four five six ', true)
  expect(left()).toBe(99)
})
