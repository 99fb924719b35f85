import type { Shape } from '#protocol/shape'
import { fetchUntil } from '../fetch-until'
import { logger } from '../log'
import { checked, StartError } from '../refusal'
import { SpeechFault } from './speech'

const log = logger('speech')

const patience = 30_000

/** A provider of voices, as the settings of this server name it. */
export interface SpeechService {
  name: string
  url: string
  /** The header that carries the key. */
  header: string
  key: string
}

export function serviceUrl(name: string, url: string): string {
  if (!/^https?:\/\//.test(url)) throw new StartError(`${name} must begin with "http://" or "https://".`)
  return url.replace(/(?<!\/)\/+$/, '')
}

/** What the provider calls its reason, if that is a single word: its sentences may hold what people wrote. */
const reasonIn = (said: string): string => /"(?:status|code|errorCode)"\s*:\s*"?([\w-]{1,60})/.exec(said)?.[1] ?? ''

function refused({ name }: SpeechService, status: number, reason: string): SpeechFault {
  if (/policy/i.test(reason)) return new SpeechFault(`${name} refuses to say this.`, false)
  if (status === 402 || /quota|credit/i.test(reason))
    return new SpeechFault(`${name} says that the quota of this server is used up. Tell whoever runs it.`)
  if (status === 401 || status === 403)
    return new SpeechFault(`${name} doesn’t accept the key of this server. Tell whoever runs it.`)
  if (status === 400 || status === 422) return new SpeechFault(`${name} could not say this.`, false)
  return new SpeechFault(`${name} doesn’t answer as it should. Please try again later.`)
}

/** Asks a provider. Nobody but the provider ever sees the key, so the answer may not lead elsewhere. */
export async function ask<T>(
  service: SpeechService,
  path: string,
  read: (response: Response) => Promise<T>,
  body?: object,
): Promise<T> {
  const { name, url, header, key } = service
  try {
    const response = await fetchUntil(`${url}${path}`, {
      method: body ? 'POST' : 'GET',
      headers: { [header]: key, ...(body && { 'content-type': 'application/json' }) },
      ...(body && { body: JSON.stringify(body) }),
      redirect: 'error',
      signal: AbortSignal.timeout(patience),
    })
    if (response.ok) return await read(response)
    const reason = reasonIn(await response.text())
    log.warn(`${name} answered with status ${response.status} ${reason}`)
    throw refused(service, response.status, reason)
  } catch (error) {
    if (error instanceof SpeechFault) throw error
    log.warn(`${name} could not be asked: ${error instanceof Error ? error.name : 'unknown reason'}`)
    throw new SpeechFault(`${name} can’t be reached at the moment. Please try again later.`)
  }
}

export const readAs =
  <T>(shape: Shape<T>) =>
  async (response: Response): Promise<T> =>
    checked(shape, await response.json())

export const bytesOf = async (response: Response): Promise<Uint8Array> => new Uint8Array(await response.arrayBuffer())
