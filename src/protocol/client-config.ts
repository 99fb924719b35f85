import { parseEDNString } from 'edn-data'
import { mergeDeep } from '#domain/document/merge-deep'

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

const parse = (text: string) => parseEDNString(text, { mapAs: 'object', keywordAs: 'string' })

export const parseClientConfig = (text: string): ClientConfig => validateClientConfig(parse(text))

/** The configuration with what a user wants otherwise; an override names only that. */
export const overrideClientConfig = (base: ClientConfig, override: string): ClientConfig =>
  validateClientConfig(mergeDeep(base, parse(override) as object))

const services = ['apiUrl', 'webUrl', 'socketUrl', 'filesUrl'] as const

/** The services that stand where the API does, at another host; those elsewhere stay where they are. */
export function withAppHost(config: ClientConfig, host: string): ClientConfig {
  const own = new URL(config.apiUrl).host
  const moved = services.flatMap((service) => {
    const url = new URL(config[service])
    if (url.host !== own) return []
    url.host = host
    return [[service, url.href.replace(/\/$/, '')] as const]
  })
  return { ...config, ...Object.fromEntries(moved) }
}
