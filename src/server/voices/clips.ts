import { mkdirSync, readdirSync, renameSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { isUuid } from '#domain/ids'
import type { Id } from '#protocol'
import { newToken } from '../accounts/tokens'

const month = 30 * 24 * 3_600_000

/** The sound of scripts, line by line. What nobody has heard for a month goes, and is made again when it's needed. */
export class Clips {
  private readonly folder: string

  constructor(readonly dataFolder: string) {
    this.folder = join(dataFolder, 'table-reads')
  }

  private path = (scriptId: Id, audioId: Id): string => join(this.folder, scriptId, `${audioId}.mp3`)

  /** Where a clip lies, if the names are ones that we gave. It stays for another month. */
  find(scriptId: Id, audioId: Id): string | undefined {
    if (!isUuid(scriptId) || !isUuid(audioId)) return undefined
    const path = this.path(scriptId, audioId)
    if (!statSync(path, { throwIfNoEntry: false })?.isFile()) return undefined
    utimesSync(path, new Date(), new Date())
    return path
  }

  /** Whole or not at all: somebody may ask for it in this moment. */
  keep(scriptId: Id, audioId: Id, bytes: Uint8Array): void {
    const path = this.path(scriptId, audioId)
    const unfinished = `${path}.${newToken()}`
    mkdirSync(join(this.folder, scriptId), { recursive: true, mode: 0o700 })
    writeFileSync(unfinished, bytes, { mode: 0o600 })
    renameSync(unfinished, path)
  }

  removeAll(scriptId: Id): void {
    if (isUuid(scriptId)) rmSync(join(this.folder, scriptId), { recursive: true, force: true })
  }

  removeUnheard(): void {
    mkdirSync(this.folder, { recursive: true, mode: 0o700 })
    for (const scriptId of readdirSync(this.folder))
      for (const name of readdirSync(join(this.folder, scriptId))) {
        const path = join(this.folder, scriptId, name)
        if (Date.now() - statSync(path).mtimeMs > month) rmSync(path, { force: true })
      }
  }
}
