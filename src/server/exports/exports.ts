import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Id, Time } from '#protocol'
import { demandExport, draftFor } from '../access'
import { newToken } from '../accounts/tokens'
import type { Context } from '../context'
import { Refusal } from '../refusal'
import type { SessionRow } from '../store/rows'

const lifetime = 15 * 60_000

interface Lent {
  path: string
  draftId: Id
  /** Of whoever asked for it. */
  session: SessionRow
  until: Time
  wasFetched?: true
}

const gone = () => new Refusal('not-found', 'This file is no longer here. Please export it again.')

/**
 * Files of drafts for whoever asked for them. A link leads there for a quarter of an hour, and only as long as its asker
 * is signed in and may take the draft out of its house.
 */
export class Exports {
  private readonly folder: string
  private readonly lent = new Map<string, Lent>()

  constructor(dataFolder: string) {
    this.folder = join(dataFolder, 'exports')
    mkdirSync(this.folder, { recursive: true, mode: 0o700 })
  }

  /** Keeps what was made, and answers where it can be fetched. */
  async add(context: Context, draftId: Id, name: string, content: Uint8Array | string): Promise<string> {
    await context.services.freeSpace.ask(content.length)
    const path = join(this.folder, newToken())
    const url = this.lend(context, draftId, name, path)
    await writeFile(path, content, { mode: 0o600 })
    return url
  }

  /** The same of a file that stays where it is. */
  lend({ visitor, from }: Context, draftId: Id, name: string, path: string): string {
    this.removeOld()
    const token = newToken()
    this.lent.set(token, { path, draftId, session: visitor.session!, until: Date.now() + lifetime })
    return `${from.url}/exports/${token}/${encodeURIComponent(name.toWellFormed())}`
  }

  /** Where the file lies, if the visitor may have it now. */
  path({ store, services, visitor }: Context, token: string): string {
    const lent = this.lent.get(token)
    if (!lent || lent.until < Date.now() || !services.sessions.holds(lent.session.id)) throw gone()
    const { accountId } = lent.session
    // The desktop program fetches a file without its session: once, so that nobody else can do so after it.
    if (visitor.session ? visitor.session.accountId !== accountId : lent.wasFetched) throw gone()
    demandExport(store, accountId, draftFor(store, accountId, lent.draftId, 'readonly').script)
    if (!existsSync(lent.path)) throw gone()
    lent.wasFetched = true
    return lent.path
  }

  removeOld(): void {
    for (const [token, { until }] of this.lent) if (until < Date.now()) this.lent.delete(token)
    const kept = new Set(Array.from(this.lent.values(), ({ path }) => path))
    for (const name of readdirSync(this.folder)) {
      const path = join(this.folder, name)
      if (!kept.has(path)) rmSync(path, { force: true })
    }
  }
}
