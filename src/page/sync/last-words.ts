import { logger } from '#page/core'

const log = logger('last-words')

const prefix = 'last-words '
/** The page stands still while a copy is made, and there is room for about five million letters in all. */
const longestCopy = 2_000_000
const voidKey = 'void-work'
const keptVoid = 50

export interface Leftover {
  id: string
  text: string
  /** Where the database fails, this is where it is found. */
  outlivesFailure?: boolean
}

/**
 * A browser may take back what a closing page has just written to its database. Until the database has it for certain,
 * a second copy stands here, where a write is done at once.
 */
export class LastWords {
  constructor(private readonly storage: Storage | undefined) {}

  async keep<T>({ id, text, outlivesFailure }: Leftover, store: () => Promise<T>): Promise<T> {
    const key = prefix + id
    const letGo = () => this.storage?.getItem(key) === text && this.storage.removeItem(key)
    try {
      if (text.length < longestCopy) this.storage?.setItem(key, text)
    } catch {
      log.info('no room for a second copy')
    }
    try {
      const stored = await store()
      letGo()
      return stored
    } catch (error) {
      // A page that stays writes again what failed before its eyes, or sends it.
      if (!outlivesFailure) letGo()
      throw error
    }
  }

  /** Notes which records of work nobody may go on from any more, whatever the database still holds. */
  makeVoid(writeIds: readonly string[]): void {
    this.storage?.setItem(voidKey, JSON.stringify([...this.#void(), ...writeIds].slice(-keptVoid)))
  }

  isVoid(writeId: string): boolean {
    return this.#void().includes(writeId)
  }

  #void(): readonly string[] {
    return JSON.parse(this.storage?.getItem(voidKey) ?? '[]')
  }

  left(start: string): Leftover[] {
    const keys = Object.keys(this.storage ?? {}).filter((key) => key.startsWith(prefix + start))
    return keys.map((key) => ({ id: key.slice(prefix.length), text: this.storage?.getItem(key) ?? '' }))
  }

  forget(start: string): void {
    for (const { id } of this.left(start)) this.storage?.removeItem(prefix + id)
  }
}
