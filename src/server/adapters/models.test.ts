/*
 * Runs `complete` against a scripted model server on this machine and checks what the caller is
 * told, what the server hears and what gets logged. A fresh server starts before each test and is
 * closed after it; a test sets `server.answer` first and then calls `ask`, which builds its
 * settings from that server's address. The small builders `parts`, `refusing` and `ending` make
 * the answers that the tables of cases go through.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { finish, modelServer, speak } from '../testing/model-server'
import { complete, isOnThisMachine, modelFromEnvironment } from './models'

/**
 * The failure test searches for the beginning of this text, `a-key-that`, so the two have to
 * change together.
 */
const key = 'a-key-that-nobody-sees'
let server: Awaited<ReturnType<typeof modelServer>>
beforeEach(async () => {
  server = await modelServer()
})
afterEach(() => server.close())

/**
 * A function, because `server` exists only once `beforeEach` has run. The address carries the
 * whole path, which has to be cut off again, since `complete` appends `/v1/chat/completions`
 * itself.
 */
const service = () =>
  modelFromEnvironment({
    VELMORA_MODEL_URL: `${server.url}/v1/chat/completions/`,
    VELMORA_MODEL: 'ferry',
    VELMORA_MODEL_KEY: key,
  })!
const ask = (more: object = {}) =>
  complete(service(), { system: 'Be brief.', messages: [{ role: 'user', content: 'My secret line.' }], ...more })

test('an answer comes word by word, whatever letters the line cuts in two', async () => {
  const told: string[] = []
  server.answer = () => async (response) => {
    // In UTF-8 "ü" takes two bytes and "海" three, so a cut can fall inside a letter. The decoder
    // must hold the first half back until the rest arrives.
    await speak(response, 'Die Flut käme später – 海 für alle.', 2)
    finish(response)
  }
  expect(await ask({ onText: (text: string) => told.push(text) })).toBe('Die Flut käme später – 海 für alle.')
  // `onText` hears the whole text so far rather than the newest piece, which is why the last call
  // equals the full answer.
  expect(told.length).toBeGreaterThan(3)
  expect(told.at(-1)).toBe('Die Flut käme später – 海 für alle.')
  expect(server.asked).toMatchObject([
    { model: 'ferry', key: `Bearer ${key}`, messages: [{ role: 'system', content: 'Be brief.' }, { role: 'user' }] },
  ])
})

test('a server that answers whole is understood as well', async () => {
  const told: string[] = []
  server.answer = () => (response) => {
    const choices = [{ message: { role: 'assistant', content: 'At noon.' }, finish_reason: 'stop' }]
    // The indentation spreads the JSON over several lines, none of which begins with `data:`. Only
    // the content type tells `readAnswer` to collect the body before parsing it.
    response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify({ choices }, null, 2))
  }
  expect(await ask({ onText: (text: string) => told.push(text) })).toBe('At noon.')
  expect(told).toEqual(['At noon.'])
})

/** What one server sends as content, piece by piece. */
const parts =
  (...contents: unknown[]): Answer =>
  (response) => {
    response.writeHead(200, { 'content-type': 'text/event-stream' })
    for (const content of contents) response.write(`data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`)
    finish(response)
  }

// Marks are split between pieces, such as `<thi` and `nk>`, so a mark has to be recognised across
// calls. The bare `<` in "Not < 6." must not end the thoughts early.
test.each<[string, Answer]>([
  ['in parts', parts([{ type: 'thinking', thinking: [{ type: 'text', text: 'Hm.' }] }], [{ text: 'At ' }, 'noon.'])],
  ['after thinking aloud', parts('<thi', 'nk>When? Not < 6.', '</th', 'ink>\n\nAt ', 'noon.')],
  [
    'with the marks of who talks',
    parts(
      '<|channel|>anal',
      'ysis<|message|>When?<|end|><|start|>assistant<|channel|>',
      'final<|mess',
      'age|>At noon.<|return|>',
    ),
  ],
  ['after thoughts that began before', parts('When? ', 'Hm.\n</think>', 'At noon.')],
])('of an answer its words alone are heard: %s', async (_how, answer) => {
  const told: string[] = []
  server.answer = () => answer
  expect(await ask({ onText: (text: string) => told.push(text) })).toBe('At noon.')
  // Thoughts whose beginning was never marked can be told before `</think>` gives them away, so
  // only the last telling has to be exact. The earlier ones must merely be free of marks.
  expect(told.at(-1)).toBe('At noon.')
  expect(told.join()).not.toMatch(/<|think/)
})

test('however slowly words come, nobody gives up as long as they do', async () => {
  // Only the two functions behind the patience of `complete` are faked; the other timers stay
  // real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  try {
    server.answer = () => async (response) => {
      for (const word of ['At ', 'noon ', 'or ', 'later.']) {
        await speak(response, word)
        // The word must have been heard before the clock moves, or the pause would count against
        // the silence before it.
        await vi.waitFor(() => expect(told.at(-1)).toMatch(word.trim()))
        // Four pauses make 400,000 ms, far beyond the patience of 120,000, yet each alone stays
        // below it. Without the refresh at every piece, the second pause would end the request.
        await vi.advanceTimersByTimeAsync(100_000)
      }
      finish(response)
    }
    const told: string[] = []
    expect(await ask({ onText: (text: string) => told.push(text) })).toBe('At noon or later.')
  } finally {
    vi.useRealTimers()
  }
})

type Answer = Exclude<ReturnType<typeof server.answer>, string>

/**
 * The message repeats the key and the question on purpose: only the single word in `code` may get
 * through to the log.
 */
const refusing =
  (status: number, code = ''): Answer =>
  (response) =>
    void response.writeHead(status).end(JSON.stringify({ error: { code, message: `${key} My secret line.` } }))

/**
 * Words arrive before the stream ends with `data`, so a fault has to win even over an answer that
 * has already begun.
 */
const ending =
  (data: string): Answer =>
  async (response) => {
    await speak(response, 'My secret')
    response.end(data)
  }

// Only the server that never answers gets a short timeout; elsewhere it is undefined, and the
// default of `complete` applies. A 400 counts as too long because of its code, and `<html>` fails
// as JSON.
test.each<[string, Answer, RegExp, timeout?: number]>([
  ['its key is wrong', refusing(401), /key of this server/],
  ['nobody knows the model', refusing(404), /isn’t there/],
  ['its quota is used up', refusing(429), /quota/],
  ['the text is too long', refusing(400, 'context_length_exceeded'), /too long/],
  ['it is out of order', refusing(500), /as it should/],
  ['it says something else', ending('data: <html>\n\n'), /as it should/],
  ['it fails on the way', ending('data: {"error":{"code":"content_filter"}}\n\n'), /refuses/],
  ['it breaks off', ending(''), /broke off/],
  ['it is cut off', ending('data: {"choices":[{"delta":{},"finish_reason":"length"}]}\n\n'), /cut off/],
  ['the line is cut', async (response) => void response.destroy(), /reached/],
  ['it never answers', async () => undefined, /in time/, 100],
])(
  'whoever asked reads why there is no answer, and nobody the key or the question: %s',
  async (_what, answer, told, timeout) => {
    const logged = vi.spyOn(console, 'warn').mockReturnValue()
    server.answer = () => answer
    // The rejection becomes a value to look at. Had an answer come instead, its string would fail
    // the next check.
    const fault = await ask({ timeout }).catch((error: unknown) => error)
    expect(fault).toMatchObject({ code: 'not-available', message: expect.stringMatching(told) })
    expect(`${fault} ${JSON.stringify(logged.mock.calls)}`).not.toMatch(/a-key-that|secret/)
    logged.mockRestore()
  },
)

test('who asked can stop it, and the model hears of that', async () => {
  const stopping = new AbortController()
  const gone = new Promise<void>((resolve) => {
    server.answer = () => (response) => {
      // Nothing is ever answered here, so the connection closes because of the abort. The listener
      // has to be in place before that.
      response.once('close', resolve)
      stopping.abort()
    }
  })
  const asked = ask({ signal: stopping.signal })
  await expect(asked).rejects.toMatchObject({ name: 'AbortError' })
  await gone
})

test('the settings name a whole service, and say whether it is far away', () => {
  expect(modelFromEnvironment({})).toBeUndefined()
  expect(() => modelFromEnvironment({ VELMORA_MODEL: 'ferry' })).toThrow(/belong together/)
  expect(isOnThisMachine(service())).toBe(true)
  // A name may begin with "127." and still lead far away; only a real IPv4 address in that range
  // counts.
  expect(isOnThisMachine({ url: 'https://127.example.org' })).toBe(false)
})
