import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, defineFeature, type Events, event, System } from '#page/core'
import type { ChannelMessage } from '#page/sync'
import { events, stopsOnEdit } from './reading'
import type { PlayerCommand } from './types'

declare module '#page/core' {
  interface Events {
    'test-type': { paragraphId: string }
    'test-remote': { ops: readonly ParagraphOp[] }
  }
}

/** A script of these lines, whose sound the server makes when the test says so. */
function listener(...texts: string[]) {
  const document = newDocument(
    'velmorapro',
    texts.map((text) => newParagraph('action', { withId: text, content: { text } })),
  )
  const asked: string[][] = []
  const played: string[] = []
  const told: string[] = []
  const values = {
    'prose-edition?': false,
    'table-read-open?': true,
    'script-setting': undefined,
    'current-script-id': 's',
    'voice-provider': 'eleven-labs',
  }
  const feature = defineFeature({
    name: 'test',
    events: {
      ...events,
      'auto-assign-voices': () => undefined,
      'add-toast': (_context: unknown, { text }: { text: string }) => void told.push(text),
      'test-type': (_context: unknown, { paragraphId: id }: Events['test-type']) => ({
        docOps: [['change-content', { id, textOps: [{ pos: 0, insert: 'So: ' }] }]],
      }),
      'test-remote': (_context: unknown, { ops }: Events['test-remote']) => ({ docOps: ops }),
    },
    interceptors: { 'table-read': stopsOnEdit },
    subscriptions: Object.fromEntries(Object.entries(values).map(([name, value]) => [name, () => () => value])),
    effects: {
      analytics: () => undefined,
      reportError: () => undefined,
      audioPlayer: (_system: System, [command, params]: PlayerCommand) =>
        command === 'play' && played.push(params.paragraphId),
      channelMessages: (_system: System, messages: readonly ChannelMessage[]) => {
        for (const { command } of messages) if (command[0] === 'audio-request') asked.push(command[1].paragraphIds)
      },
    },
  } as never)
  const db = { topic: ['drafts', 'd'], appId: 'velmorapro', env: {}, document, ui: {} } as unknown as AppDb
  const system = new System({ features: [feature], db })
  const send = (...sent: Parameters<typeof event>) => {
    system.process(event(...sent))
    system.flush()
  }
  const made = (paragraphId: string, audioId = `${paragraphId} aloud`) => {
    send('load-clips', { topic: ['drafts', 'd'], paragraphIds: [paragraphId], audioIds: [{ paragraphId, audioId }] })
    return audioId
  }
  const ready = (paragraphId: string) => send('clip-loaded', { audioId: made(paragraphId) })
  return { system, asked, played, told, send, made, ready, status: () => system.db.ui.tableRead?.status }
}

test('one line follows the other as soon as it can be heard, and stops when somebody writes', () => {
  const { asked, played, send, ready, status } = listener('One.', 'Two.', 'Three.')
  send('start-table-read', { paragraphId: 'One.' })
  expect(asked).toEqual([['One.', 'Two.', 'Three.']])
  ready('Two.')
  expect(status()).toBe('loading')
  ready('One.')
  expect(played).toEqual(['One.'])
  send('play-paragraph', { next: true, after: 'One. aloud' })
  send('play-paragraph', { next: true, after: 'One. aloud' })
  expect(played).toEqual(['One.', 'Two.'])
  send('test-type', { paragraphId: 'One.' })
  expect(status()).toBe('stopped')
  ready('Three.')
  expect(played).toHaveLength(2)
})

test('what was changed ahead of the reading is made anew', () => {
  const { system, asked, played, send, ready } = listener('One.', 'Two.')
  send('start-table-read', { paragraphId: 'One.' })
  ready('One.')
  ready('Two.')
  const change = ['change-content', { id: 'Two.', remote: true, textOps: [{ pos: 0, insert: 'No. ' }] }] as const
  system.process(event('test-remote', { ops: [change] }))
  send('play-paragraph', { next: true })
  expect(asked.at(-1)).toEqual(['Two.'])
  expect(played).toEqual(['One.'])
  ready('Two.')
  expect(played).toEqual(['One.', 'Two.'])
})

test('a clip that fails is asked for once more, then left out, and the reading goes on', () => {
  const { asked, played, send, made, ready, status } = listener('One.', 'Two.', 'Three.')
  send('start-table-read', { paragraphId: 'One.' })
  ready('One.')
  ready('Three.')
  send('play-paragraph', { next: true })
  send('clip-failed', { audioId: made('Two.') })
  expect(asked.at(-1)).toEqual(['Two.'])
  send('clip-failed', { audioId: made('Two.') })
  expect(played).toEqual(['One.', 'Three.'])
  expect(status()).toBe('playing')
})

test('a line ahead that has no sound keeps nobody from hearing the first', () => {
  const { played, send, ready } = listener('One.', '海が来る。', 'Three.')
  send('start-table-read', { paragraphId: 'One.' })
  const failure = { message: 'English only.', paragraphId: '海が来る。' }
  send('server-stopped-reading', { topic: ['drafts', 'd'], ...failure })
  ready('One.')
  ready('Three.')
  send('play-paragraph', { next: true })
  expect(played).toEqual(['One.', 'Three.'])
})

test('where the first line has no sound, the listener hears why, and nothing else is tried', () => {
  const { told, played, send, status } = listener('海が来る。', 'Two.')
  send('start-table-read', { paragraphId: '海が来る。' })
  const message = 'English only.'
  send('server-stopped-reading', { topic: ['drafts', 'd'], message, paragraphId: '海が来る。' })
  expect(status()).toBe('stopped')
  expect(played).toEqual([])
  expect(told).toEqual([message])
})
