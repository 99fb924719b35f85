import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { keptLook } from '.'

test('a window looks as it did, also when what it kept goes by numbers', () => {
  const page = testPage(keptLook)
  page.send('resume-look', {
    look: [
      [1, 'outline'],
      ['right-tab', 'comments'],
    ],
  })
  expect(page.db.ui).toMatchObject({ leftSidebar: { tab: 'outline' }, rightSidebar: { tab: 'comments' } })
})
