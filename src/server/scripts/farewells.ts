import type { Id } from '#protocol'
import type { Services } from '../context'
import { logger } from '../log'
import { type FiledVersion, fileBeside, takeSnapshot } from './snapshots'

const log = logger('sync')

/** Most whose line drops are back by then; each snapshot holds the whole script. */
const returnTime = 10 * 60_000

const reportLost = (error: unknown) => log.error('a draft was left without its snapshot', error)

/** Drafts that everybody has left, until they get the snapshot that is left behind. */
export class Farewells {
  private readonly waiting = new Map<Id, NodeJS.Timeout | undefined>()

  constructor(private readonly services: Pick<Services, 'store' | 'drafts' | 'topics' | 'edition' | 'workers'>) {}

  /** Whoever only lost the line will come back, and then nothing has ended. */
  wait(draftId: Id): void {
    clearTimeout(this.waiting.get(draftId))
    this.waiting.set(draftId, setTimeout(() => void this.keep(draftId), returnTime).unref())
  }

  async keep(draftId: Id): Promise<void> {
    const timer = this.waiting.get(draftId)
    clearTimeout(timer)
    this.waiting.set(draftId, timer)
    try {
      const made = this.isLeft(draftId) ? await fileBeside(this.services, `farewell ${draftId}`, draftId) : undefined
      if (this.waiting.has(draftId) && this.isLeft(draftId)) this.take(draftId, made)
    } catch (error) {
      if (this.waiting.has(draftId)) reportLost(error)
    }
    this.waiting.delete(draftId)
  }

  private isLeft(draftId: Id): boolean {
    const { store, topics } = this.services
    return topics.isEmpty(['drafts', draftId]) && store.find('drafts', draftId) !== undefined
  }

  private take(draftId: Id, made?: FiledVersion): void {
    try {
      this.services.store.atomically(() => takeSnapshot(this.services, draftId, { unlessSame: true }, made))
    } catch (error) {
      reportLost(error)
    }
  }

  /** When the server ends, nobody waits for it any more. */
  keepAll(): void {
    for (const [draftId, timer] of this.waiting) {
      clearTimeout(timer)
      if (this.isLeft(draftId)) this.take(draftId)
    }
    this.waiting.clear()
  }
}
