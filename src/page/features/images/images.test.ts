import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { type AppDb, type AppEvent, defineFeature, type Events, event, System } from '#page/core'
import { withParams } from '#page/sync'
import { events } from './events'
import { events as pasted } from './pasted-images'

/** Pictures alone, on a script of two lines; what they ask of others is kept. */
function images() {
  const asked: AppEvent[] = []
  const counted: unknown[] = []
  const elsewhere = [
    'add-toast',
    'open-modal',
    'close-modal',
    'set-ui-value',
    'focus-paragraph',
    'upload-to-script',
    'paste-paragraphs',
  ]
  const feature = defineFeature({
    name: 'images',
    events: {
      ...events,
      ...pasted,
      ...Object.fromEntries(
        elsewhere.map((name) => [name, (_: unknown, params: object) => void asked.push([name, params] as never)]),
      ),
    },
    effects: { analytics: (_system, happened) => void counted.push(...happened) },
  })
  const paragraphs = ['a', 'b'].map((id) => newParagraph('action', { withId: id, content: { text: id } }))
  const db = {
    topic: ['drafts'],
    appId: 'velmorapro',
    env: {},
    document: newDocument('velmorapro', paragraphs),
    ui: { loading: 'done' },
  }
  const system = new System({ features: [feature], db: db as unknown as AppDb })
  const order = () => system.db.document!.order.map((id) => system.db.document!.paragraphs[id]!.imageKey ?? id)
  return { system, asked, counted, order }
}

const response = { imageKey: 'sea.png', imageSize: [400, 200] as [number, number] }

test('what is no picture is named and refused', () => {
  const { system, asked, counted } = images()
  system.process(event('image-add', { file: new File(['x'], 'notes.pdf', { type: 'application/pdf' }), afterId: 'a' }))
  system.flush()
  expect(asked).toContainEqual(['add-toast', expect.objectContaining({ text: 'application/pdf not supported' })])
  expect(counted).toEqual([
    ['file_upload_rejected', { type: 'application/pdf', name: 'notes.pdf', target: 'script-image', prose: false }],
  ])
})

test('a picture stands behind its paragraph at once, or at the end when that is gone', () => {
  const { system, asked, order } = images()
  const home = { topic: system.db.topic, scriptId: 'lighthouse', baseId: 1 }
  const add = (afterId: string) => {
    system.process(event('image-loaded', { home, file: new File(['x'], 'sea.png'), size: [400, 200], afterId }))
    system.flush()
    const [, upload] = asked.at(-1) as unknown as [string, Events['upload-to-script']]
    return () => system.process(withParams(upload.onSuccess, { response }))
  }
  const stored = [add('a'), add('deleted')]
  expect(order()).toEqual(['a', expect.any(String), 'b', expect.any(String)])
  for (const arrive of stored) arrive()
  expect(order()).toEqual(['a', 'sea.png', 'b', 'sea.png'])
  expect(system.db.comingPictures).toEqual({})
})

test('whoever pastes a picture that has no room any more hears of it', () => {
  const { system, asked } = images()
  const noRoom = 'There is no more room for pictures.'
  const paste = { afterId: 'a' } as never
  system.process(event('paragraph-images-uploaded', { paragraphs: [], paste, response: { paragraphs: [], noRoom } }))
  system.flush()
  expect(asked).toContainEqual(['add-toast', { kind: 'error', text: noRoom }])
})
