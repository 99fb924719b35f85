import { openDB } from 'idb'
import { equal } from '#domain/equal'
import {
  type ClientConfig,
  overrideClientConfig,
  parseClientConfig,
  validateClientConfig,
  withAppHost,
} from '#protocol/client-config'
import { earlyAnswer } from './early-answers'

declare module './types' {
  interface Environment {
    clientConfig?: ClientConfig
  }
}
declare module './system' {
  interface Components {
    clientConfig: ClientConfigSource
  }
}

const storeName = 'config'
const key = 'overrides'

/** What a user changed, as text. It has a database of its own, which outlives everything that an account leaves. */
async function stored(operation: 'read' | 'write' | 'remove', text?: string): Promise<string | undefined> {
  if (window.electronBridge)
    return (await window.electronBridge.clientConfigStorage(operation, text)) as string | undefined
  const database = await openDB('VelmoraClientConfig', 1, { upgrade: (db) => void db.createObjectStore(storeName) })
  try {
    if (operation === 'read') return await database.get(storeName, key)
    if (operation === 'write') await database.put(storeName, text, key)
    else await database.delete(storeName, key)
    return undefined
  } finally {
    database.close()
  }
}

/** Where this installation's services are: as it came, and as its user wants them. */
class ClientConfigSource {
  constructor(
    readonly base: ClientConfig,
    readonly effective: ClientConfig = base,
  ) {}

  get isOverridden(): boolean {
    return !equal(this.base, this.effective)
  }

  /** Without an id the installation's own server is meant. */
  isBaseServer(id: string = this.base.server.id): boolean {
    return id === this.base.server.id
  }

  isCurrentServer(id: string = this.base.server.id): boolean {
    return id === this.effective.server.id
  }

  /** What a change would lead to. Throws when it leads to no valid configuration. */
  describe(override: string): { config: ClientConfig; name: string; host: string } {
    const config = overrideClientConfig(this.base, override)
    return { config, name: config.server.name, host: new URL(config.apiUrl).hostname }
  }

  /** Holds from the next start on. */
  async writeOverride(override: string): Promise<void> {
    this.describe(override)
    await stored('write', override)
  }

  async removeOverride(): Promise<void> {
    await stored('remove')
  }

  /** Takes this program's sign-in at the present server away; what a browser keeps is the browser's. */
  async clearAuth(): Promise<void> {
    if (!window.electronBridge) throw new Error('Native app required')
    await window.electronBridge.clientConfigStorage('client-config/clear-auth')
  }

  /** Has the desktop program put its backups aside before it turns to another server. */
  async preserveBackups(next: ClientConfig['server']): Promise<void> {
    if (!window.electronBridge) throw new Error('Native backup preservation is unavailable')
    await window.electronBridge.clientConfigBackups({ current: this.effective.server, next })
  }
}

async function readConfig(url: string): Promise<string> {
  const response = await fetch(url, { cache: 'no-cache' })
  if (!response.ok) throw new Error('Client configuration asset could not be loaded')
  return response.text()
}

interface LoadOptions {
  withOverrides?: boolean
  /** Stands in for the host of this installation's own services. */
  appHost?: string
}

async function load(url: string, { withOverrides, appHost }: LoadOptions): Promise<ClientConfigSource> {
  if (window.electronBridge) {
    const { base, effective } = (await window.electronBridge.clientConfig()) as Record<string, unknown>
    return new ClientConfigSource(validateClientConfig(base), validateClientConfig(effective))
  }
  const loaded = parseClientConfig((await earlyAnswer(url)) ?? (await readConfig(url)))
  const base = appHost ? withAppHost(loaded, appHost) : loaded
  const override = withOverrides ? await stored('read') : undefined
  return new ClientConfigSource(base, override === undefined ? base : overrideClientConfig(base, override))
}

/** A page that a server sends belongs to that server; only installed programs and developers may point it elsewhere. */
export async function loadClientConfig(
  url = '/client-config.edn',
  { withOverrides = import.meta.env.DEV, appHost }: LoadOptions = {},
): Promise<ClientConfigSource> {
  try {
    return await load(url, { withOverrides, appHost })
  } catch (cause) {
    throw new Error('Client configuration could not be loaded', { cause })
  }
}
