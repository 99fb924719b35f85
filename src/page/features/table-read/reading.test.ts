/*
 * Runs the reading events against a test page, with the tests playing the part of the server and
 * the audio element by hand. The helper listener builds a document with one paragraph per text and
 * gives access to what was asked of the server and what was played. A clip counts as loaded only
 * when a test calls ready, so each test controls the order in which sound arrives.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document'
import { testPage } from '#page/core/testing/page'
import { events, stopsOnEdit } from './reading'

/** A script of these lines, whose sound the server makes when the test says so. */
function listener(...texts: string[]) {
  // Each paragraph's id is its own text, so the expectations below can be read as spoken lines.
  const document = newDocument(
    'velmorapro',
    texts.map((text) => newParagraph('action', { withId: text, content: { text } })),
  )
  const page = testPage(
    { events, interceptors: { 'table-read': stopsOnEdit } },
    { document },
    { 'table-read-open?': true, 'current-script-id': 's', 'voice-provider': 'eleven-labs' },
  )
  // Answers as the server does, which gives the paragraph an audio id but doesn't yet mark its
  // clip as loaded.
  const made = (paragraphId: string, audioId = `${paragraphId} aloud`) => {
    const audioIds = [{ paragraphId, audioId }]
    page.send('load-clips', { topic: ['drafts', 'd'], paragraphIds: [paragraphId], audioIds })
    return audioId
  }
  return Object.assign(page, {
    asked: () =>
      page
        .effects('channelMessages')
        .flat()
        .flatMap(({ command }) => (command[0] === 'audio-request' ? [command[1].paragraphIds] : [])),
    played: () =>
      page.effects('audioPlayer').flatMap(([command, params]) => (command === 'play' ? [params.paragraphId] : [])),
    made,
    ready: (paragraphId: string) => page.send('clip-loaded', { audioId: made(paragraphId) }),
    type: (id: string, remote?: true) =>
      page.edit(['change-content', { id, remote, textOps: [{ pos: 0, insert: 'So: ' }] }]),
    status: () => page.db.ui.tableRead?.status,
  })
}

test('one line follows the other as soon as it can be heard, and stops when somebody writes', () => {
  const page = listener('One.', 'Two.', 'Three.')
  page.send('start-table-read', { paragraphId: 'One.' })
  expect(page.asked()).toEqual([['One.', 'Two.', 'Three.']])
  page.ready('Two.')
  // Only the current line can start the sound; one further on waits.
  expect(page.status()).toBe('loading')
  page.ready('One.')
  expect(page.played()).toEqual(['One.'])
  page.send('play-paragraph', { next: true, after: 'One. aloud' })
  // The second event still names the first clip, which is no longer the one being heard, so it
  // must not carry the reading past the second line.
  page.send('play-paragraph', { next: true, after: 'One. aloud' })
  expect(page.played()).toEqual(['One.', 'Two.'])
  page.type('One.')
  expect(page.status()).toBe('stopped')
  page.ready('Three.')
  expect(page.played()).toHaveLength(2)
})

test('what was changed ahead of the reading is made anew', () => {
  const page = listener('One.', 'Two.')
  page.send('start-table-read', { paragraphId: 'One.' })
  page.ready('One.')
  page.ready('Two.')
  // A change from elsewhere doesn't stop the reading, yet the loaded clip no longer fits the line.
  page.type('Two.', true)
  page.send('play-paragraph', { next: true })
  expect(page.asked().at(-1)).toEqual(['Two.'])
  expect(page.played()).toEqual(['One.'])
  page.ready('Two.')
  expect(page.played()).toEqual(['One.', 'Two.'])
})

test('a clip that fails is asked for once more, then left out, and the reading goes on', () => {
  const page = listener('One.', 'Two.', 'Three.')
  page.send('start-table-read', { paragraphId: 'One.' })
  page.ready('One.')
  page.ready('Three.')
  page.send('play-paragraph', { next: true })
  page.send('clip-failed', { audioId: page.made('Two.') })
  expect(page.asked().at(-1)).toEqual(['Two.'])
  // The first failure wiped the audio id, so the line needs a new answer before it can fail again.
  page.send('clip-failed', { audioId: page.made('Two.') })
  expect(page.played()).toEqual(['One.', 'Three.'])
  expect(page.status()).toBe('playing')
})

test('a line ahead that has no sound keeps nobody from hearing the first', () => {
  const page = listener('One.', '海が来る。', 'Three.')
  page.send('start-table-read', { paragraphId: 'One.' })
  const failure = { message: 'English only.', paragraphId: '海が来る。' }
  // The refused line stands at place 1 while the reading waits at 0, so only that line goes.
  page.send('server-stopped-reading', { topic: ['drafts', 'd'], ...failure })
  page.ready('One.')
  page.ready('Three.')
  page.send('play-paragraph', { next: true })
  expect(page.played()).toEqual(['One.', 'Three.'])
})

test('where the first line has no sound, the listener hears why, and nothing else is tried', () => {
  const page = listener('海が来る。', 'Two.')
  page.send('start-table-read', { paragraphId: '海が来る。' })
  const message = 'English only.'
  // Here the refused line is the current one and nothing has been played yet, which ends the
  // reading although another line is still queued.
  page.send('server-stopped-reading', { topic: ['drafts', 'd'], message, paragraphId: '海が来る。' })
  expect(page.status()).toBe('stopped')
  expect(page.played()).toEqual([])
  expect(page.heard('add-toast')).toMatchObject([{ text: message }])
})
