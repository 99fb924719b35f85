import { constants, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import { newToken } from '../accounts/tokens'

const lifetime = 15 * 60_000

/** Files that were made to be fetched once; whoever has the token gets the file for a quarter of an hour. */
export class Exports {
  private readonly folder: string
  private readonly copies = new Map<string, { token: Promise<string>; since: number }>()

  constructor(dataFolder: string) {
    this.folder = join(dataFolder, 'exports')
    mkdirSync(this.folder, { recursive: true, mode: 0o700 })
  }

  add(content: Uint8Array | string): string {
    this.removeOld()
    const token = newToken()
    writeFileSync(join(this.folder, token), content, { mode: 0o600 })
    return token
  }

  /**
   * The same of a file that stays where it is. It may be long, so nobody waits for it but who asked, and who asks again
   * and again gets the same copy.
   */
  addCopy(path: string): Promise<string> {
    const known = this.copies.get(path)
    if (known && Date.now() - known.since < lifetime / 2) return known.token
    this.removeOld()
    const token = this.copied(path)
    this.copies.set(path, { token, since: Date.now() })
    token.catch(() => this.copies.delete(path))
    return token
  }

  private async copied(path: string): Promise<string> {
    const token = newToken()
    await copyFile(path, join(this.folder, token), constants.COPYFILE_FICLONE)
    return token
  }

  /** Where the file lies, while its token holds. */
  path(token: string): string | undefined {
    if (!/^[A-Za-z0-9]{24}$/.test(token)) return undefined
    const path = join(this.folder, token)
    const stats = statSync(path, { throwIfNoEntry: false })
    return stats && Date.now() - stats.mtimeMs < lifetime ? path : undefined
  }

  removeOld(): void {
    for (const name of readdirSync(this.folder)) if (!this.path(name)) rmSync(join(this.folder, name), { force: true })
  }
}
