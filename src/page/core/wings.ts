/*
 * A wing is a folder of features of which nothing is loaded before somebody goes there. To add one:
 *
 * 1. A folder beside `features`, with features like any other.
 * 2. A feature of the house is its door: `wing: { doors, topics, load, french }` names the events and the kinds of topics
 *    that lead in, and what comes then. They wait for it, and so does what is sent right behind them.
 * 3. Menu entries and shortcuts that lead there stand beside the door; no view does.
 */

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

/** Features, and the handlers that they kept for later. */
export async function withLaterEvents(features: readonly Feature[]): Promise<readonly Feature[]> {
  const whole = features.map(async ({ laterEvents, ...feature }) =>
    laterEvents ? [feature, { name: feature.name, events: await laterEvents() }] : [feature],
  )
  return (await Promise.all(whole)).flat()
}

/** An event, and the wings that it waits for; `came`: one of them is there. */
interface Waiting {
  sent: AppEvent
  wings: Set<Wing>
  came?: boolean
}

/** The parts of the page that come when somebody goes to them. */
export class Wings {
  /** Those that aren't there. What belongs to a missing one is lost, until somebody goes there again. */
  readonly #closed = new Map<Wing, 'closed' | 'coming' | 'missing'>()
  #waiting: Waiting[] = []

  constructor(private readonly system: System) {}

  add(features: readonly Feature[]): void {
    for (const { wing } of features) if (wing) this.#closed.set(wing, 'closed')
  }

  /** Keeps an event that leads to a wing, or that nobody knows while wings are on their way. */
  keeps(sent: AppEvent, isUnknown: boolean): boolean {
    const wing = this.#behind(sent)
    if (wing && this.#closed.get(wing) !== 'coming') void this.#open(wing, sent)
    const called = [...this.#closed].filter(([each, state]) => (wing ? each === wing : isUnknown && state !== 'closed'))
    const coming = called.flatMap(([each, state]) => (state === 'coming' ? [each] : []))
    if (coming.length > 0) this.#waiting.push({ sent, wings: new Set(coming) })
    return called.length > 0
  }

  #behind(sent: AppEvent): Wing | undefined {
    const kind = paramsOf(sent, 'switch-topic')?.topic[0]
    return [...this.#closed.keys()].find(
      ({ doors, topics }) => doors.includes(sent[0]) || (kind !== undefined && topics?.includes(kind)),
    )
  }

  async #open(wing: Wing, sent: AppEvent): Promise<void> {
    this.#closed.set(wing, 'coming')
    try {
      const [features] = await Promise.all([wing.load(), wing.french && learnTexts(wing.french)])
      this.system.join(await withLaterEvents(features))
      this.#closed.delete(wing)
      this.#end(wing, true)
    } catch (error) {
      log.warn('a wing did not come', error)
      this.#closed.set(wing, 'missing')
      this.#end(wing, false)
      offerAgain(this.system, [sent])
    }
  }

  /** What has nothing more to wait for goes on, in the order in which it was sent. */
  #end(wing: Wing, came: boolean): void {
    for (const each of this.#waiting) if (each.wings.delete(wing) && came) each.came = true
    const ready = this.#waiting.filter(({ wings }) => wings.size === 0)
    this.#waiting = this.#waiting.filter(({ wings }) => wings.size > 0)
    this.system.goOnWith(ready.flatMap(({ sent, came }) => (came ? [sent] : [])))
  }
}
