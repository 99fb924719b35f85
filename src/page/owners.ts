import type { Events, Subscriptions } from '#page/core'
import type { features } from './features'
import type { desktop } from './features/desktop'
import type { developer } from './features/developer'
import type { production } from './production/door'

// Every name that a feature declares has an owner: the compiler names those without one.

type House = (typeof features)[number] | typeof production | typeof desktop | typeof developer
type InWing<F> = F extends { wing: { load: () => Promise<readonly (infer W)[]> } } ? W : never
type All = House | InWing<House>
type Handled<F> =
  | (F extends { events: infer E } ? keyof E : never)
  | (F extends { laterEvents: () => Promise<infer E> } ? keyof E : never)
type Defined<F> = F extends { subscriptions: infer S } ? keyof S : never
/** Tests and the gallery bring their own. */
type Elsewhere = `test-${string}` | 'gallery-pressed'

export const unhandled: Record<Exclude<keyof Events, Handled<All> | Elsewhere>, never> = {}
export const undefinedSubscriptions: Record<Exclude<keyof Subscriptions, Defined<All> | Elsewhere>, never> = {}
