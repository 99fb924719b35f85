import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { type ClientConfig, overrideClientConfig, parseClientConfig } from '#protocol/client-config'
import { writeSafely } from './files'

/** Where the program's server is: as it came, and as its user wants it. */
export class ClientConfigFile {
  readonly base: ClientConfig
  readonly effective: ClientConfig

  constructor(
    text: string,
    private readonly overrideFile: string,
  ) {
    this.base = parseClientConfig(text)
    const override = this.read()
    this.effective = override === undefined ? this.base : overrideClientConfig(this.base, override)
  }

  read(): string | undefined {
    return existsSync(this.overrideFile) ? readFileSync(this.overrideFile, 'utf8') : undefined
  }

  /** Refuses a text that leads to no valid configuration before anything is written. Holds from the next start on. */
  async write(override: string): Promise<void> {
    overrideClientConfig(this.base, override)
    mkdirSync(dirname(this.overrideFile), { recursive: true })
    await writeSafely(this.overrideFile, override)
  }

  remove(): Promise<void> {
    return rm(this.overrideFile, { force: true })
  }
}
