/*
 * Tests how an export moves between the local job and the messages of the server. Events are sent
 * to a test page with the real voice and recording handlers; the tests then read the job through
 * jobOf and the commands from the recorded channel messages. The ordering rules of isNews are
 * tested on their own, without a page.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import type { ExportStatus } from '#protocol'
import { events as voiceEvents } from '../voices/events'
import type { VoiceRole } from '../voices/types'
import { events } from './events'
import { isNews, jobOf } from './status'

const status = (counter: number, fields: Partial<ExportStatus> = {}): ExportStatus => ({
  draft: 'd',
  script: 's',
  counter,
  state: 'generating',
  progress: 50,
  totalLines: 10,
  readyLines: 5,
  reusedLines: 0,
  ...fields,
})

// The status helper starts at 50 percent, so with equal counters 20 is old and 60 is news. In the
// last row the known state is final and the next one differs, so even 90 percent does not count.
test.each([
  ['nothing is known yet', undefined, status(7), true],
  ['it came late', status(8), status(7), false],
  ['it is the same, and less is done', status(8), status(8, { progress: 20 }), false],
  ['it is the same, and more is done', status(8), status(8, { progress: 60 }), true],
  ['it was over', status(8, { state: 'ready' }), status(8, { progress: 90 }), false],
])('a message of the server counts or not: %s', (_what, known, next, expected) =>
  expect(isNews(known, next, undefined)).toBe(expected),
)

/**
 * The one entry in provider-voices matters: with an empty list prepare-export would treat the
 * voices as failed and go to review, whatever the roles have.
 */
function studio(...roles: VoiceRole[]) {
  const line = newParagraph('action', { withId: 'One.', content: { text: 'One.' } })
  const page = testPage(
    [{ events: voiceEvents }, { events }],
    { document: newDocument('velmorapro', [line]), ui: { joined: true, voiceLibrary: [] } },
    { 'voice-roles': roles, 'voice-provider': 'murf', 'provider-voices': [{}] },
  )
  return Object.assign(page, {
    sent: () => page.effects('channelMessages').flatMap((messages) => messages.map(({ command }) => command)),
    job: () => jobOf(page.db.ui.tableReadExports ?? {}, 'd'),
  })
}

const ines = { name: 'Ines', cues: ['ines'], voiceId: 'hazel' }

test('a recording shows how far it is, and the next one does, too, whatever its messages are numbered', () => {
  const page = studio(ines)
  // The first round ends with counter 8. In the second, the queued message has counter 1 and is
  // accepted because its token is that of the local job; after that, ready with counter 7 is
  // higher than 1.
  for (const round of [1, 2]) {
    page.send('start-export')
    const token = page.job()!.token!
    expect(page.sent().at(-1)).toMatchObject([
      'read-through-request',
      { token, provider: 'murf', paragraphIds: ['One.'] },
    ])
    page.send('export-status', status(1, { token, state: 'queued', progress: 0 }))
    expect(page.job()).toMatchObject({ state: 'queued', isActive: true })
    page.send('export-status', status(9 - round, { token, state: 'ready', exportId: `${round}` }))
    expect(page.job()).toMatchObject({ state: 'ready', isActive: false, exportId: `${round}` })
  }
})

test('whoever waits for an answer that does not come can try again', () => {
  const page = studio(ines)
  page.send('start-export')
  const step = { draftId: 'd', token: page.job()!.token! }
  page.send('export-refused', { ...step, error: { message: 'Export is disabled for this project.' } })
  expect(page.job()).toMatchObject({
    state: 'failed',
    isActive: false,
    message: 'Export is disabled for this project.',
  })
  // The second start has a new token, so the watchdog of the first export must leave it alone.
  // With the new token the same event lets it fail.
  page.send('start-export')
  page.send('export-watchdog', step)
  expect(page.job()?.state).toBe('submitting')
  page.send('export-watchdog', { ...step, token: page.job()!.token! })
  expect(page.job()?.state).toBe('failed')
  expect(page.sent()).toHaveLength(2)
})

test('where somebody has no voice yet, the writer looks at the voices first', () => {
  const page = studio(ines, { name: 'Tomas', cues: ['tomas'] })
  page.send('start-export')
  expect([page.job()?.state, page.sent().length]).toEqual(['reviewing', 0])
  // Runs the event the dialog was given to go on with. It submits although Tomas still has no
  // voice, since submit-export does not check the roles.
  page.run(page.heard('open-voice-dialog')[0]!.next!)
  expect(page.sent().at(-1)![0]).toBe('read-through-request')
})
