/*
 * Checks the picture events on a small page without a real upload: events are sent by hand, and
 * the tests look at what was dispatched and at the order of paragraphs. `open` makes a fresh page
 * for each test, so they share no state but the constant answer.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import { withParams } from '#page/sync'
import { largestPicture } from '#protocol'
import { events } from './events'
import { events as pasted } from './pasted-images'

/** Pictures alone, on a script of two lines. */
function open() {
  const paragraphs = ['a', 'b'].map((id) => newParagraph('action', { withId: id, content: { text: id } }))
  const document = newDocument('velmorapro', paragraphs)
  const page = testPage({ events: { ...events, ...pasted } }, { document, ui: { loading: 'done' } })
  // Shows a paragraph's image key once it has one and its id until then, so one list tells both
  // place and state.
  const order = () => page.db.document!.order.map((id) => page.db.document!.paragraphs[id]!.imageKey ?? id)
  return Object.assign(page, { order })
}

const response = { imageKey: 'sea.png', imageSize: [400, 200] as [number, number] }

test('what is no picture, or too large a one, is refused with the reason', () => {
  const { system, send, heard, effects, order } = open()
  send('image-add', { file: new File(['x'], 'notes.pdf', { type: 'application/pdf' }), afterId: 'a' })
  expect(heard('add-toast')).toMatchObject([
    { text: "“notes.pdf” can't be added: pictures are PNG, JPEG or GIF files." },
  ])
  expect(effects('analytics').flat()).toEqual([
    ['file_upload_rejected', { type: 'application/pdf', name: 'notes.pdf', target: 'script-image', prose: false }],
  ])
  const home = { topic: system.db.topic, scriptId: 'lighthouse', baseId: 1 }
  // One byte over the limit, the smallest size that must be refused.
  const file = new File([new Uint8Array(largestPicture + 1)], 'sea.gif')
  send('image-loaded', { home, file, size: [400, 200], afterId: 'a' })
  expect(heard('add-toast').at(-1)).toMatchObject({ text: 'Pictures can have up to 20 MB.' })
  expect(order()).toEqual(['a', 'b'])
})

test('a picture stands behind its paragraph at once, or at the end when that is gone', () => {
  const { system, run, send, heard, order } = open()
  const home = { topic: system.db.topic, scriptId: 'lighthouse', baseId: 1 }
  const add = (afterId: string) => {
    send('image-loaded', { home, file: new File(['x'], 'sea.png'), size: [400, 200], afterId })
    const { onSuccess } = heard('upload-to-script').at(-1)!
    // Stands in for the server: the success event of the upload is run with the answer only when
    // the test calls this.
    return () => run(withParams(onSuccess, { response }))
  }
  // Both pictures are added before either answer comes, so the order is seen first with pending
  // ids. 'deleted' is in no order, which sends the second picture to the end.
  const stored = [add('a'), add('deleted')]
  expect(order()).toEqual(['a', expect.any(String), 'b', expect.any(String)])
  for (const arrive of stored) arrive()
  expect(order()).toEqual(['a', 'sea.png', 'b', 'sea.png'])
  expect(system.db.comingPictures).toEqual({})
})

test('whoever pastes a picture that has no room any more hears of it', () => {
  const { send, heard } = open()
  const noRoom = 'There is no more room for pictures.'
  const paste = { afterId: 'a' } as never
  send('paragraph-images-uploaded', { paragraphs: [], paste, response: { paragraphs: [], noRoom } })
  expect(heard('add-toast')).toEqual([{ kind: 'error', text: noRoom }])
})
