import { mkdirSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { isUuid } from '#domain/ids'
import type { Id } from '#protocol'
import { keepFile } from '../kept-files'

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
  keep = (scriptId: Id, audioId: Id, bytes: Uint8Array): Promise<void> => keepFile(this.path(scriptId, audioId), bytes)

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
