import { expect, test } from 'vitest'
import { mainOrder, newDocument, newParagraph } from '#domain/document'
import { set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events } from './writing-place'

const positions = {
  ids: ['a', 'b', 'c'],
  tops: Float64Array.of(0, 10, 200, 210),
  textTops: Float64Array.of(0, 10, 200),
  head: 0,
}

const caret = { place: 'document', field: 'content', offset: 0, length: 0, marks: {} } as const

/** One draft of three lines. */
function open() {
  const page = testPage(
    { events },
    {
      env: { window: { size: [1000, 800], narrow: false } },
      document: newDocument(
        'velmorapro',
        positions.ids.map((withId) => newParagraph('action', { withId })),
      ),
      currentAccount: { id: 'ida', userSettings: {} },
      ui: { placedDraft: 'd' },
    },
    { 'page-positions': positions, 'line-pitch': 16 },
  )
  const focus = (paragraphId: string) =>
    page.change(set(['ui', 'focusState'], { ...caret, orderPath: mainOrder, paragraphId }))
  const forget = () => page.change(set(['ui', 'focusState'], undefined))
  /** Where this leads the caret, or the window. */
  const leadsTo = (follows: 'focus-paragraph' | 'scroll-to-paragraph', act: () => void) => {
    const before = page.heard(follows).length
    act()
    return page.heard(follows)[before]?.paragraphId
  }
  return {
    write: (paragraphId: string) => {
      focus(paragraphId)
      page.send('remember-writing-place')
    },
    leave: () => page.send('save-writing-place'),
    elsewhere: (paragraphId: string) =>
      page.change(set(['currentAccount', 'userSettings', 'drafts', 'd', 'viewState'], { caretParagraph: paragraphId })),
    comeBack: () => leadsTo('focus-paragraph', () => page.send('return-to-writing-place')),
    openCopy: () => {
      page.change(set(['topic'], ['drafts', 'copy']))
      return leadsTo('focus-paragraph', () => page.send('begin-at-writing-place'))
    },
    show: (caretIn: string | undefined, paragraphId: string) => {
      if (caretIn === undefined) forget()
      else focus(caretIn)
      return leadsTo('scroll-to-paragraph', () => page.send('show-reading-place', { paragraphId }))
    },
    openAnew: (paragraphId: string) => {
      page.change(set(['ui', 'caretBefore'], { ...caret, orderPath: mainOrder, paragraphId }))
      return leadsTo('focus-paragraph', () => page.send('begin-at-writing-place'))
    },
    forget,
  }
}

test('a writer comes back to where they were last, at whichever machine that was', () => {
  const { write, leave, elsewhere, comeBack } = open()
  write('b')
  leave()
  expect(comeBack()).toBe('b')
  elsewhere('c')
  expect(comeBack()).toBe('c')
  write('a')
  expect(comeBack()).toBe('a')
})

test('the window shows what it showed, unless the caret is in sight there', () => {
  const { show } = open()
  expect(show('c', 'a')).toBe('a')
  expect(show('b', 'a')).toBeUndefined()
  expect(show(undefined, 'a')).toBe('a')
})

test('a copy opens where its writer was, and takes the caret from nobody', () => {
  const { write, forget, openCopy } = open()
  write('b')
  expect(openCopy()).toBeUndefined()
  forget()
  expect(openCopy()).toBe('b')
})

test('a draft that opens anew under its writer has the caret where it was, or nowhere', () => {
  const { write, forget, openAnew } = open()
  write('b')
  forget()
  expect(openAnew('c')).toBe('c')
  expect(openAnew('gone')).toBeUndefined()
})
