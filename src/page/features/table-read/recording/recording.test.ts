import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { type AppDb, defineFeature, event, System } from '#page/core'
import type { ChannelMessage } from '#page/sync'
import type { ExportStatus } from '#protocol'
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

test.each([
  ['nothing is known yet', undefined, status(7), true],
  ['it came late', status(8), status(7), false],
  ['it is the same, and less is done', status(8), status(8, { progress: 20 }), false],
  ['it is the same, and more is done', status(8), status(8, { progress: 60 }), true],
  ['it was over', status(8, { state: 'ready' }), status(8, { progress: 90 }), false],
])('a message of the server counts or not: %s', (_what, known, next, expected) =>
  expect(isNews(known, next, undefined)).toBe(expected),
)

function studio(...roles: VoiceRole[]) {
  const sent: ChannelMessage['command'][] = []
  const opened: unknown[] = []
  const line = newParagraph('action', { withId: 'One.', content: { text: 'One.' } })
  const values = {
    'voice-roles': roles,
    'voice-provider': 'murf',
    'provider-voices': [{}],
    'script-setting': undefined,
  }
  const feature = defineFeature({
    name: 'test',
    events: {
      ...events,
      'open-voice-dialog': (_context: unknown, { next }: { next: unknown }) => void opened.push(next),
      'auto-assign-voices': () => undefined,
      'load-voices': () => undefined,
    },
    subscriptions: Object.fromEntries(Object.entries(values).map(([name, value]) => [name, () => () => value])),
    effects: {
      channelMessages: (_system: System, messages: readonly ChannelMessage[]) =>
        void sent.push(...messages.map(({ command }) => command)),
      remoteFetches: () => undefined,
      analytics: () => undefined,
    },
  } as never)
  const document = newDocument('velmorapro', [line])
  const ui = { joined: true }
  const system = new System({ features: [feature], db: { topic: ['drafts', 'd'], document, ui } as unknown as AppDb })
  const send = (...args: Parameters<typeof event>) => {
    system.process(event(...args))
    system.flush()
  }
  const job = () => jobOf(system.db.ui.tableReadExports ?? {}, 'd')
  return { sent, opened, send, job }
}

const ines = { name: 'Ines', cues: ['ines'], voiceId: 'hazel' }

test('a recording shows how far it is, and the next one does, too, whatever its messages are numbered', () => {
  const { sent, send, job } = studio(ines)
  for (const round of [1, 2]) {
    send('start-export')
    const token = job()!.token!
    expect(sent.at(-1)).toMatchObject(['read-through-request', { token, provider: 'murf', paragraphIds: ['One.'] }])
    send('export-status', status(1, { token, state: 'queued', progress: 0 }))
    expect(job()).toMatchObject({ state: 'queued', isActive: true })
    send('export-status', status(9 - round, { token, state: 'ready', exportId: `${round}` }))
    expect(job()).toMatchObject({ state: 'ready', isActive: false, exportId: `${round}` })
  }
})

test('whoever waits for an answer that does not come can try again', () => {
  const { sent, send, job } = studio(ines)
  send('start-export')
  const step = { draftId: 'd', token: job()!.token! }
  send('export-refused', { ...step, error: { message: 'Export is disabled for this project.' } })
  expect(job()).toMatchObject({ state: 'failed', isActive: false, message: 'Export is disabled for this project.' })
  send('start-export')
  send('export-watchdog', step)
  expect(job()?.state).toBe('submitting')
  send('export-watchdog', { ...step, token: job()!.token! })
  expect(job()?.state).toBe('failed')
  expect(sent).toHaveLength(2)
})

test('where somebody has no voice yet, the writer looks at the voices first', () => {
  const { sent, opened, send, job } = studio(ines, { name: 'Tomas', cues: ['tomas'] })
  send('start-export')
  expect([job()?.state, sent.length]).toEqual(['reviewing', 0])
  const [next] = opened as [Parameters<typeof event>]
  send(...next)
  expect(sent.at(-1)![0]).toBe('read-through-request')
})
