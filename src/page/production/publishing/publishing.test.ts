/*
 * Opens the publish dialog with and without unsent changes and checks its status and what it asks
 * for.
 */
import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { publishing } from '.'

const values = {
  'current-project-id': 'estuary',
  'current-draft-id': 'd',
  'current-script-id': 'film',
  'draft-snapshots': [{ changeId: 7, info: { published: true as const } }],
  'breakdown-tags': [],
  'named-categories': {},
}

test('what is on its way to the server is no published version, and the schedule is asked once it is there', () => {
  const pending = [[['set-fields', { id: 'scene', old: {}, new: {} }]]] as never
  // Both sessions stand on change 7, which the snapshots mark as published, so only the pending
  // change can account for the different status.
  for (const [session, status] of [
    [{ baseId: 7, pending: [] }, 'published'],
    [{ baseId: 7, pending }, 'loading'],
  ] as const) {
    const page = testPage(publishing, { syncSession: session }, values)
    page.send('open-publish-dialog')
    expect(page.read('publish-dialog')).toMatchObject({ status })
    expect(page.heard('once-sent').map(({ next: [name] }) => name)).toEqual(['ask-for-schedule'])
    // Opening the dialog fetches nothing by itself; the question waits behind once-sent.
    expect(page.effects('remoteFetches')).toEqual([])
  }
})
