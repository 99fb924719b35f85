import { isIP } from 'node:net'
import { fetchUntil } from '../fetch-until'
import { logger } from '../log'
import { Refusal, StartError } from '../refusal'
import { serviceUrl } from './speech-service'
import { Spoken } from './spoken'

const log = logger('models')

/** A server that speaks an open protocol, such as that of "/v1/chat/completions", and which of its models is asked. */
export interface ModelService {
  url: string
  model: string
  key?: string
}

export interface Message {
  role: 'user' | 'assistant'
  content: string
}

export interface ModelRequest {
  system: string
  messages: readonly Message[]
  /** Milliseconds of silence until nobody waits any more. However slowly words come, they come. */
  timeout?: number
  /** Whoever asked doesn't want to know any more. */
  signal?: AbortSignal
  /** Hears how far the answer has come, each time it grows. */
  onText?: (text: string) => void
}

const patience = 120_000
/** In letters. Nobody wants to read more, and a model may never come to an end. */
const longestAnswer = 200_000

/** Some write the address as far as the version, or all of it. */
const whatIsAsked = /\/v1(?:\/(?:chat\/completions|images\/generations|videos))?$/

/** `setting`: what names the model; the address of its server and the key stand beside it. */
export function modelFromEnvironment(
  environment: NodeJS.ProcessEnv,
  setting = 'VELMORA_MODEL',
): ModelService | undefined {
  const [url, model, key] = [`${setting}_URL`, setting, `${setting}_KEY`].map((name) => environment[name])
  if (!url && !model) return undefined
  if (!url || !model) throw new StartError(`${setting}_URL and ${setting} belong together.`)
  return { url: serviceUrl(`${setting}_URL`, url).replace(whatIsAsked, ''), model, key }
}

/** Whether what is sent there stays on the machine of this server. */
export function isOnThisMachine({ url }: Pick<ModelService, 'url'>): boolean {
  const { hostname } = new URL(url)
  const address = hostname.replace(/^\[|\]$/g, '')
  return hostname === 'localhost' || address === '::1' || (isIP(address) === 4 && address.startsWith('127.'))
}

export const fault = (sentence: string) => new Refusal('not-available', sentence)
export const wrong = () => fault('The AI model doesn’t answer as it should. Please try again later.')

/** What the service calls its reason, if that is a single word: its sentences may hold what people wrote. */
export const reasonIn = (said: string): string => /"(?:code|type)"\s*:\s*"([\w-]{1,60})"/.exec(said)?.[1] ?? ''

export function refused(status: number, reason: string): Refusal {
  if (status === 413 || /context_length|too_large/.test(reason)) return fault('This is too long for the AI model.')
  if (/content_filter|policy/.test(reason)) return fault('The AI model refuses to answer this.')
  if (status === 401 || status === 403)
    return fault('The AI model doesn’t accept the key of this server. Tell whoever runs it.')
  if (status === 404) return fault('The AI model that this server asks for isn’t there. Tell whoever runs it.')
  if (status === 402 || status === 429)
    return fault('The AI model has too much to do, or its quota is used up. Please try again later.')
  return wrong()
}

interface Piece {
  choices?: { delta?: Said; message?: Said; finish_reason?: string | null }[]
  error?: unknown
}

interface Said {
  content?: string | readonly (string | { text?: unknown })[] | null
}

/** Some servers send an answer in parts, of which those with a text are its words. */
const wordsOf = (content: Said['content'] = ''): string =>
  typeof content === 'string'
    ? content
    : (content ?? [])
        .map((part) => (typeof part === 'string' ? part : typeof part?.text === 'string' ? part.text : ''))
        .join('')

/** The lines of a stream of events that carry data. */
async function* dataOf(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  let rest = ''
  for await (const text of body.pipeThrough(new TextDecoderStream() as TransformStream<Uint8Array, string>)) {
    const lines = (rest + text).split(/\r?\n/)
    rest = lines.pop()!
    for (const line of lines) if (line.startsWith('data:')) yield line.slice(5).trim()
  }
  if (rest.startsWith('data:')) yield rest.slice(5).trim()
}

/** Some servers don't know how to answer piece by piece: what they say comes whole. */
async function* wholeOf(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  let text = ''
  for await (const more of body.pipeThrough(new TextDecoderStream() as TransformStream<Uint8Array, string>)) {
    text += more
    if (text.length > 6 * longestAnswer) throw fault('The answer of the AI model is too long, and was cut off.')
  }
  yield text
  yield '[DONE]'
}

async function readAnswer(
  { headers, body }: Response,
  onText: ModelRequest['onText'],
  onSign: () => void,
): Promise<string> {
  const spoken = new Spoken()
  let length = 0
  let ending: string | undefined
  const isWhole = /\bjson\b/.test(headers.get('content-type') ?? '')
  for await (const data of (isWhole ? wholeOf : dataOf)(body!)) {
    onSign()
    if (data === '[DONE]') {
      ending ??= 'stop'
      break
    }
    const { choices, error } = JSON.parse(data) as Piece
    if (error) throw refused(500, reasonIn(JSON.stringify(error)))
    const [{ delta, message, finish_reason: reason } = {}] = choices ?? []
    const words = wordsOf((delta ?? message)?.content)
    ending = reason ?? ending
    if (!words) continue
    length += words.length
    if (length > longestAnswer) ending = 'length'
    if (ending === 'length') break
    spoken.hear(words)
    if (spoken.text) onText?.(spoken.text)
  }
  if (ending === 'content_filter') throw fault('The AI model refuses to answer this.')
  if (ending === 'length') throw fault('The answer of the AI model is too long, and was cut off.')
  if (ending === undefined) throw fault('The AI model broke off in the middle. Please try again.')
  const answer = spoken.end()
  // A page to log in, say, that somebody on the way puts in place of an answer.
  if (answer.trim() === '' || /^\s*<(?:!doctype|html)\b/i.test(answer)) throw wrong()
  return answer
}

/** Asks a model. Nobody but its server ever sees the key, so the answer may not lead elsewhere. */
export async function complete({ url, model, key }: ModelService, request: ModelRequest): Promise<string> {
  const { system, messages, timeout = patience, signal, onText } = request
  const silence = new AbortController()
  const tooLate = silence.signal
  const timer = setTimeout(() => silence.abort(), timeout)
  try {
    const response = await fetchUntil(`${url}/v1/chat/completions`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) },
      body: JSON.stringify({ model, stream: true, messages: [{ role: 'system', content: system }, ...messages] }),
      redirect: 'error',
      signal: signal ? AbortSignal.any([tooLate, signal]) : tooLate,
    })
    if (response.ok && response.body) return await readAnswer(response, onText, () => timer.refresh())
    const reason = reasonIn(await response.text())
    log.warn(`the model's server answered with status ${response.status} ${reason}`)
    throw refused(response.status, reason)
  } catch (error) {
    signal?.throwIfAborted()
    if (error instanceof Refusal) throw error
    if (tooLate.aborted) throw fault('The AI model didn’t answer in time. Please try again.')
    log.warn(`the model could not be asked: ${error instanceof Error ? error.name : 'unknown reason'}`)
    throw error instanceof SyntaxError
      ? wrong()
      : fault('The AI model can’t be reached at the moment. Please try again later.')
  } finally {
    clearTimeout(timer)
  }
}
