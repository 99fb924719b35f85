import { learnTexts } from './dictionaries/translator'
import { logger } from './log'
import type { Feature, Wing } from './registries'
import type { System } from './system'
import { type AppEvent, event, paramsOf } from './types'

const log = logger('wings')

/** Says that what these events lead to didn't come, and sends them once more when somebody asks for it. */
export function offerAgain({ dispatch, translate }: System, events: readonly AppEvent[]): void {
  if (events.length === 0) return
  const text = translate('wing.missing', 'This could not be loaded. Your work is not affected.')
  const action = { label: translate('wing.again', 'Try again'), events, keepOk: true }
  dispatch(event('add-toast', { kind: 'error', text, action }))
}

/** Of a wing that didn't come: what belongs there is lost with it, until somebody goes there again. */
const missing = Promise.resolve(false)

/** The parts of the page that come when somebody goes to them. */
export class Wings {
  /** Those that aren't there. Where somebody went to one, it says whether it comes. */
  readonly #closed = new Map<Wing, Promise<boolean> | undefined>()

  constructor(private readonly system: System) {}

  add(features: readonly Feature[]): void {
    for (const { wing } of features) if (wing) this.#closed.set(wing, undefined)
  }

  /**
   * What an event has to wait for: the wing that it leads to, or, when nobody knows it, all that are on their way. The
   * promise says whether to go on with it.
   */
  waitFor(sent: AppEvent, isUnknown: boolean): Promise<boolean> | undefined {
    const wing = this.#behind(sent)
    if (wing) return this.#open(wing, sent)
    const coming = isUnknown ? [...this.#closed.values()].filter((each) => each !== undefined) : []
    return coming.length > 0 ? Promise.all(coming).then((came) => came.includes(true)) : undefined
  }

  #behind(sent: AppEvent): Wing | undefined {
    const kind = paramsOf(sent, 'switch-topic')?.topic[0]
    return [...this.#closed.keys()].find(
      ({ doors, topics }) => doors.includes(sent[0]) || (kind !== undefined && topics?.includes(kind)),
    )
  }

  #open(wing: Wing, sent: AppEvent): Promise<boolean> {
    const known = this.#closed.get(wing)
    if (known && known !== missing) return known
    const coming = this.#load(wing).catch((error: unknown) => {
      log.warn('a wing did not come', error)
      this.#closed.set(wing, missing)
      offerAgain(this.system, [sent])
      return false
    })
    this.#closed.set(wing, coming)
    return coming
  }

  async #load(wing: Wing): Promise<boolean> {
    const [features] = await Promise.all([wing.load(), wing.french && learnTexts(wing.french)])
    await this.system.join(features)
    return this.#closed.delete(wing)
  }
}
