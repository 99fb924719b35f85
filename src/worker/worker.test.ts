import { expect, test, vi } from 'vitest'
import { seededChoices } from '#domain/choices'
import { buildDocumentFormat, type DocumentState, mainOrder } from '#domain/document'
import { paginate } from '#domain/layout'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { freshNames, randomDocument, randomEdit } from '#domain/operations/simulation/random-edits'
import { decode, encode, type WorkerAnswer, type WorkerMessage } from '#protocol'
import { throttle } from './throttle'
import { startWorker, type WorkerScope } from './worker'

const topic = ['drafts', 'draft'] as const

function started() {
  const answers: WorkerAnswer[] = []
  const scope: WorkerScope = {
    postMessage: (text) => text.startsWith('[') && answers.push(decode(text) as WorkerAnswer),
    onmessage: null,
    onerror: null,
    onunhandledrejection: null,
  }
  startWorker(scope)
  const tell = (...message: WorkerMessage) => scope.onmessage?.({ data: encode(message) } as MessageEvent<string>)
  const open = ({ document }: DocumentState) => {
    const { paragraphs, ...rest } = document!
    tell('analyzer/clean', { topic, edition: 'velmorapro', document: { ...rest, paragraphs: {} } })
    tell('analyzer/paragraphs', { paragraphs, last: true })
  }
  return { answers, tell, open }
}

test('the copy follows the page through everything that can happen to a document', () => {
  vi.useFakeTimers()
  const { answers, tell, open } = started()
  const hand = { choose: seededChoices(3), names: freshNames('A') }
  let state: DocumentState = { document: randomDocument(hand) }
  open(state)
  for (let step = 0; step < 300; step++) {
    const ops = randomEdit(state, hand)
    state = applyOps(state, ops)
    tell(step % 3 ? 'local-ops' : 'remote-ops', { ops })
    if (step % 20) continue
    vi.advanceTimersByTime(256)
    tell('analyzer.layout/run', {})
    const { lastPage, totals } = paginate(state.document!, buildDocumentFormat('velmorapro', state.document!))
    expect(answers.at(-1)).toEqual(['layout-finished', { topic, lastPage, totals }])
  }
  vi.useRealTimers()
})

test('whoever waits for an order of strips is told when there will be none', async () => {
  const { answers, tell } = started()
  tell('analyzer.schedule/sort', { boardId: 'board' })
  await vi.waitFor(() => expect(answers.at(-1)).toMatchObject(['strip-sort-failed', { name: 'Error' }]))
})

test('a copy that could not follow says nothing more until it is told anew', () => {
  const { answers, tell, open } = started()
  const state = { document: randomDocument({ choose: seededChoices(1), names: freshNames('A') }) }
  open(state)
  const unknown: ParagraphOp = ['change-content', { id: 'nobody', textOps: [{ pos: 0, insert: 'x' }] }]
  expect(() => tell('remote-ops', { ops: [unknown] })).toThrow()
  tell('analyzer.layout/tweaks', { targetPages: 1 })
  expect(answers.at(-1)).toEqual(['reset-analyzer', {}])
  open(state)
  tell('analyzer.layout/tweaks', { targetPages: 1 })
  expect(answers.at(-1)).toEqual(['layout-tweaks-found', { topic, suggestions: {}, lastPage: 0 }])
})

test('a search answers in the order of the script, and a newer one silences it', () => {
  vi.useFakeTimers()
  const { answers, tell, open } = started()
  const paragraphs = Object.fromEntries(
    Array.from({ length: 120 }, (_, index) => [
      `p${index}`,
      { id: `p${index}`, kind: 'action', content: { text: 'gull' } },
    ]),
  )
  open({ document: { order: Object.keys(paragraphs), paragraphs } })
  const sections = [{ id: 'script', orderPath: mainOrder }]
  const start = (searchId: string, text: string) =>
    tell('analyzer.search/start', { searchId, query: { text }, sections, withoutKinds: [] })
  const heard = (id: string) => answers.filter(([, params]) => (params as { searchId?: string }).searchId === id)
  start('first', 'gull')
  start('second', 'gull')
  vi.runAllTimers()
  expect(heard('first').map(([kind]) => kind)).not.toContain('search-done')
  const found = heard('second').flatMap((answer) => (answer[0] === 'search-batch' ? answer[1].results : []))
  expect(found.map(({ id }) => id)).toEqual(Object.keys(paragraphs))
  expect(heard('second').at(-1)).toEqual(['search-done', { searchId: 'second' }])
  start('third', 'gull')
  tell('analyzer.search/cancel', {})
  vi.runAllTimers()
  expect(heard('third')).toEqual([])
  start('fourth', '')
  vi.runAllTimers()
  expect(heard('fourth')).toEqual([['search-done', { searchId: 'fourth' }]])
  vi.useRealTimers()
})

test('what comes too fast becomes one, and nothing of it is forgotten', () => {
  vi.useFakeTimers()
  const passed: number[][] = []
  const run = throttle<number[]>(
    (value) => passed.push(value),
    (waiting, newer) => [...waiting, ...newer],
  )
  for (const value of [1, 2, 3]) run([value])
  expect(passed).toEqual([[1]])
  vi.advanceTimersByTime(256)
  run([4])
  vi.advanceTimersByTime(1000)
  run([5])
  expect(passed).toEqual([[1], [2, 3], [4], [5]])
  vi.useRealTimers()
})
