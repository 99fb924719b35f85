import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { events } from './backups'

test('once there is a folder, nothing asks for one any more', () => {
  const page = testPage({ events })
  page.send('backup-folder-unusable', {})
  page.send('snapshot-write-failed', { message: 'no room' })
  page.send('add-toast', { text: 'Saved' })
  page.send('backup-folder-chosen', { path: '/copies' })
  expect(Object.values(page.db.ui.toasts ?? {}).map(({ text }) => text)).toEqual(['Saved'])
})
