import { setTimeout as after } from 'node:timers/promises'
import { fetchUntil } from '../fetch-until'
import { logger } from '../log'
import { Refusal } from '../refusal'
import { fault, type ModelService, reasonIn, refused, wrong } from './models'

const log = logger('models')

/** In milliseconds, for a picture and for a film. Whoever asks for one waits no longer. */
const [pictureTime, filmTime] = [120_000, 9 * 60_000]
const pause = 2_000
const [largestPicture, largestFilm] = [20_000_000, 100_000_000]
/** A picture's bytes are written as letters. */
const largestAnswer = 2 * largestPicture

export interface Wish {
  /** What is to be seen. */
  prompt: string
  /** Whoever asked doesn't want it any more. */
  signal: AbortSignal
}

/** However much a server sends, no more than this is kept. */
async function readUpTo(limit: number, { body }: Response): Promise<Buffer> {
  const pieces: Uint8Array[] = []
  let size = 0
  for await (const piece of body ?? []) {
    size += piece.length
    if (size > limit) throw wrong()
    pieces.push(piece)
  }
  return Buffer.concat(pieces)
}

interface Asked {
  signal: AbortSignal
  limit: number
  /** Sent as JSON, or as a form. Without it something is fetched. */
  body?: object | FormData
}

/** Asks the model's own server, and nobody else: neither its answer nor an address in it leads elsewhere. */
async function ask({ url, key }: ModelService, path: string, { signal, limit, body }: Asked): Promise<Buffer> {
  const isForm = body instanceof FormData
  const address = new URL(path, `${url}/`)
  if (address.origin !== new URL(url).origin) throw wrong()
  const response = await fetchUntil(address, {
    method: body ? 'POST' : 'GET',
    headers: {
      ...(key && { authorization: `Bearer ${key}` }),
      ...(body && !isForm && { 'content-type': 'application/json' }),
    },
    ...(body && { body: isForm ? body : JSON.stringify(body) }),
    redirect: 'error',
    signal,
  })
  if (response.ok) return readUpTo(limit, response)
  const reason = reasonIn((await readUpTo(largestAnswer, response)).toString())
  log.warn(`the model's server answered with status ${response.status} ${reason}`)
  throw refused(response.status, reason)
}

const json = async (answer: Promise<Buffer>): Promise<unknown> => JSON.parse((await answer).toString()) as unknown

/** Ends with the time, and says why in words that a writer understands. */
async function inTime<T>(signal: AbortSignal, time: number, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const tooLate = AbortSignal.timeout(time)
  try {
    return await work(AbortSignal.any([signal, tooLate]))
  } catch (error) {
    signal.throwIfAborted()
    if (error instanceof Refusal) throw error
    if (tooLate.aborted) throw fault('The AI model didn’t answer in time. Please try again.')
    log.warn(`the model could not be asked: ${error instanceof Error ? error.name : 'unknown reason'}`)
    throw error instanceof SyntaxError
      ? wrong()
      : fault('The AI model can’t be reached at the moment. Please try again later.')
  }
}

/** A server that speaks the protocol of "/v1/images/generations". */
export const drawPicture = (service: ModelService, { prompt, signal }: Wish): Promise<Buffer> =>
  inTime(signal, pictureTime, async (signal) => {
    const { model } = service
    const body = { model, prompt, size: '1024x1024', response_format: 'b64_json' }
    const answer = await json(ask(service, 'v1/images/generations', { signal, limit: largestAnswer, body }))
    const [{ b64_json: letters, url } = {}] =
      (answer as { data?: { b64_json?: unknown; url?: unknown }[] } | null)?.data ?? []
    if (typeof letters === 'string') return Buffer.from(letters, 'base64')
    if (typeof url !== 'string' || !URL.canParse(url, service.url)) throw wrong()
    return ask(service, url, { signal, limit: largestPicture })
  })

interface Film {
  id?: unknown
  status?: unknown
  error?: unknown
}

/** A server that speaks the protocol of "/v1/videos": it begins at once, and says when the film is there. */
export const makeFilm = (
  service: ModelService,
  { prompt, signal, picture }: Wish & { picture: File },
): Promise<Buffer> =>
  inTime(signal, filmTime, async (signal) => {
    const body = new FormData()
    body.set('model', service.model)
    body.set('prompt', prompt)
    body.set('input_reference', picture)
    let film = (await json(ask(service, 'v1/videos', { signal, limit: largestAnswer, body }))) as Film
    if (typeof film?.id !== 'string') throw wrong()
    const path = `v1/videos/${encodeURIComponent(film.id)}`
    while (film.status === 'queued' || film.status === 'in_progress') {
      await after(pause, undefined, { signal })
      film = (await json(ask(service, path, { signal, limit: largestAnswer }))) as Film
    }
    if (film?.status === 'completed') return ask(service, `${path}/content`, { signal, limit: largestFilm })
    throw film?.status === 'failed' ? refused(500, reasonIn(JSON.stringify(film.error ?? ''))) : wrong()
  })
