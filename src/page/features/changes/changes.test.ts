import { beforeEach, expect, test } from 'vitest'
import type { Document, Paragraph } from '#domain/document'
import { type AppDb, type AppEvent, core, event, type Feature, System, uiState } from '#page/core'
import { subscriptions } from './marks'
import * as stepping from './stepping'
import * as tracking from './tracking'

const line = (id: string, text: string): Paragraph => ({ id, kind: 'action', content: { text } })
const script = (...lines: Paragraph[]): Document =>
  ({ order: lines.map(({ id }) => id), paragraphs: Object.fromEntries(lines.map((own) => [own.id, own])) }) as Document

const white = script(line('a', 'A gull.'), line('b', 'The tide turns.'), line('c', 'Night.'), line('d', 'Boats.'))
const now = script(line('a', 'A gull.'), line('b', 'The old tide turns.'), line('new', 'Gulls.'), line('d', 'Boats.'))

/** What other features know, as far as marks ask for it. */
const surroundings = {
  name: 'surroundings',
  subscriptions: {
    document: () => ['document'],
    'order-ids': () => ['document', 'order'],
    'paragraph-by-id': (id: string) => ['document', 'paragraphs', id],
    'paragraph-kind': (id: string) => ['document', 'paragraphs', id, 'kind'],
    'paragraph-text': (id: string, field: string) => ['document', 'paragraphs', id, field],
    'current-draft': () => ['ui', 'draft'],
    'current-draft-id': () => () => 'draft',
    'current-script': () => () => undefined,
    'draft-snapshots': () => () => [],
    'shown-snapshot': () => () => undefined,
    'version-view': () => ['ui', 'versionView'],
    'collaborator-color': () => () => 'teal',
  },
  events: { 'scroll-to-paragraph': () => undefined },
} as unknown as Feature

let system: System

beforeEach(() => {
  const events = { ...stepping.events, ...tracking.events }
  system = new System({
    features: [core, uiState, surroundings, { name: 'changes', events, subscriptions }],
    db: {
      topic: ['drafts', 'draft'],
      appId: 'velmorapro',
      env: { platform: 'other', appName: 'Velmora', version: 'test' },
      document: now,
      snapshots: { white: { id: 'white', draftId: 'draft', changeId: 1, document: white } },
      ui: { draft: { id: 'draft', trackingBaseId: 'white' }, changeAuthors: { b: 'samuel' } },
    } as unknown as AppDb,
  })
})

test('a draft marks what changed since its version, and whose change it is', () => {
  expect(system.read('paragraph-mark', 'a')).toBeUndefined()
  expect(system.read('paragraph-mark', 'b')).toMatchObject({ changed: true, deletionFollows: true, owner: 'samuel' })
  expect(system.read('paragraph-mark', 'new')).toMatchObject({ ins: true })
  const [change] = system.read('text-changes', 'b')
  expect('The old tide turns.'.slice(change!.start, change!.end).trim()).toBe('old')
  expect(change!.className).toContain('collab-teal')
})

test('steps lead through all changes and begin again, also to the place of what was taken out', () => {
  const steps = [0, 1, 2, 3].map(() => {
    system.process(event('step-change', {}))
    const { changes, index } = system.db.ui.changeList!
    return [changes[index]!.kind, changes[index]!.at]
  })
  expect(
    steps
      .slice(0, 3)
      .map(([kind]) => kind)
      .sort(),
  ).toEqual(['change', 'insert', 'remove'])
  expect(steps[3]).toEqual(steps[0])
  expect(steps.every(([, at]) => now.order.includes(at!))).toBe(true)
  system.process(event('step-change', { backwards: true }))
  expect(system.db.ui.changeList!.index).toBe(2)
})

test('a draft that was opened from this machine, or was cut off, asks since when changes are marked', () => {
  const joined = (trackingBaseId: string | undefined, ops: object[] = []): AppEvent =>
    ['topic-joined', { response: { topic: ['drafts', 'draft'], participants: [], trackingBaseId, ops } }] as never
  const asks = (event: AppEvent) => {
    const asked: AppEvent[] = []
    tracking.followJoinedBase({ db: system.db, dispatch: (next: AppEvent) => asked.push(next) } as never, event)
    return asked.length > 0
  }
  expect([joined('white'), joined('white', [{}]), joined('blue'), joined(undefined)].map(asks)).toEqual([
    false,
    true,
    true,
    true,
  ])
})
