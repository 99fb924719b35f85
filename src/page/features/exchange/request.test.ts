/*
 * Checks how exportRequest turns the screen's colouring and the exported area into star and text
 * colour flags.
 */
import { expect, test } from 'vitest'
import type { EventContext } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { exportRequest } from './request'

test('revised pages are black unless somebody asks for colours', () => {
  const colored = (coloring: 'by-author' | 'by-type' | 'by-revision', area: 'full' | 'revisions') => {
    const { db, read } = testPage({}, {}, { 'mark-coloring': coloring, 'mark-settings': {} })
    return exportRequest({ db, read, now: 0 } as EventContext, { area })
  }
  // No changemarks option is passed, so the marks follow the screen: by-author and by-type lose
  // their text colour when the area is revisions.
  expect(colored('by-author', 'revisions')).toMatchObject({ showStars: true, colorText: false })
  expect(colored('by-type', 'revisions')).toMatchObject({ showStars: true, colorText: false })
  expect(colored('by-author', 'full')).toMatchObject({ colorText: true })
  expect(colored('by-revision', 'revisions')).toMatchObject({ colorText: true })
})
