import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { reImport, writeFinalDraft } from '#domain/exchange/final-draft'
import type { ParagraphOp } from '#domain/operations'
import { type AppDb, type AppEvent, defineFeature, event, System } from '#page/core'
import type { WorkerMessage } from '#protocol'
import { events } from './re-import'

test('what somebody writes while the changes are read stays', () => {
  const asked: string[] = []
  const jobs: { id: string; text: string }[] = []
  let message: unknown
  const elsewhere = ['add-toast', 'open-modal', 'close-modal']
  const feature = defineFeature({
    name: 'exchange',
    events: {
      ...events,
      ...Object.fromEntries(elsewhere.map((name) => [name, () => void asked.push(name)])),
      'set-ui-value': (_context: unknown, { value }: { value: unknown }) => {
        message = value
      },
      'somebody-writes': (_context: unknown, op: ParagraphOp) => ({ docOps: [op] }),
    },
    subscriptions: {
      'current-script': () => () => undefined,
      'current-script-id': () => () => undefined,
      'current-draft-id': () => () => 'd',
    },
    effects: {
      localDb: () => undefined,
      workerMessages: (_system: System, messages: readonly WorkerMessage[]) => {
        for (const [, params] of messages) jobs.push(params as (typeof jobs)[number])
      },
    },
  } as never)
  const paragraphs = ['One.', 'Two.'].map((text) => newParagraph('action', { content: { text } }))
  const document = newDocument('velmorapro', paragraphs)
  const db = { topic: ['drafts', 'd'], appId: 'velmorapro', env: {}, document, ui: {} } as unknown as AppDb
  const system = new System({ features: [feature], db })
  const run = (event: AppEvent) => {
    system.process(event)
    system.flush()
  }
  const answer = () => {
    const { id, text } = jobs.shift()!
    const { ops, exported } = reImport(system.db.document!, text)
    const part = { scenes: 0, lines: 0 }
    const summary = { added: part, deleted: part, edited: part }
    run(event('re-import-fdx/preview-ready', { id, preview: { ops, summary, isOlder: false, exported } }))
  }
  const texts = () => system.db.document!.order.map((id) => system.db.document!.paragraphs[id]!.content!.text)

  run(
    event('re-import-fdx/start', {
      file: { name: 'x.fdx', text: writeFinalDraft({ document }).replace('Two', 'Three') },
    }),
  )
  run(event('reimport-progress', { id: jobs[0]!.id, done: 30 * 54, total: 120 * 54 }))
  expect(message).toBe('30/ ~120 pages (25%)')
  answer()
  expect(asked).toContain('open-modal')
  const write = (insert: string) => {
    const op: ParagraphOp = ['change-content', { id: paragraphs[0]!.id, textOps: [{ pos: 0, insert }] }]
    run(['somebody-writes', op] as never)
  }
  write('Not ')
  run(event('re-import-fdx/confirm'))
  expect(texts()).toEqual(['Not One.', 'Three.'])
})
