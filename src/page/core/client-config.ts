import { parseEDNString } from 'edn-data'

/** Where the services are; the same for every page of an installation. */
export interface ClientConfig {
  apiUrl: string
  webUrl: string
  socketUrl: string
  filesUrl: string
  server: { id: string; name: string }
  crashReport: { enabled: boolean; url: string }
  analyticsKey: string
  captchaKey: string
}

declare module './types' {
  interface Environment {
    clientConfig?: ClientConfig
  }
}

type Leaf = 'string' | 'boolean' | 'http-url' | 'socket-url'
interface Schema {
  [key: string]: Leaf | Schema
}

const schema: Schema = {
  apiUrl: 'http-url',
  webUrl: 'http-url',
  socketUrl: 'socket-url',
  filesUrl: 'http-url',
  server: { id: 'string', name: 'string' },
  crashReport: { enabled: 'boolean', url: 'http-url' },
  analyticsKey: 'string',
  captchaKey: 'string',
}

const hasProtocol = (value: unknown, protocols: string[]) =>
  typeof value === 'string' && URL.canParse(value) && protocols.includes(new URL(value).protocol)

const leaves: Record<Leaf, (value: unknown) => boolean> = {
  string: (value) => typeof value === 'string' && value.trim() !== '',
  boolean: (value) => typeof value === 'boolean',
  'http-url': (value) => hasProtocol(value, ['http:', 'https:']),
  'socket-url': (value) => hasProtocol(value, ['ws:', 'wss:']),
}

/** Every key of the schema and no other, each of its kind; the error names the path that isn't. */
export function validateClientConfig(
  value: unknown,
  expected: Leaf | Schema = schema,
  path: string[] = [],
): ClientConfig {
  const fail = () => new Error(`Invalid client configuration at [${path.map((key) => `:${key}`).join(' ')}]`)
  if (typeof expected === 'string') {
    if (!leaves[expected](value)) throw fail()
  } else {
    if (value === null || typeof value !== 'object') throw fail()
    const keys = Object.keys(expected)
    if (Object.keys(value).length !== keys.length || !keys.every((key) => key in value)) throw fail()
    for (const key of keys)
      validateClientConfig((value as Record<string, unknown>)[key], expected[key]!, [...path, key])
  }
  return value as ClientConfig
}

export const parseClientConfig = (text: string): ClientConfig =>
  validateClientConfig(parseEDNString(text, { mapAs: 'object', keywordAs: 'string' }))

export async function loadClientConfig(url = '/client-config.edn'): Promise<ClientConfig> {
  try {
    if (window.electronBridge) return validateClientConfig(await window.electronBridge.clientConfig())
    const response = await fetch(url, { cache: 'no-cache' })
    if (!response.ok) throw new Error('Client configuration asset could not be loaded')
    return parseClientConfig(await response.text())
  } catch (cause) {
    throw new Error('Client configuration could not be loaded', { cause })
  }
}
