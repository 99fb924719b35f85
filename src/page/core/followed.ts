import type { Signal } from '@preact/signals-core'

const followed = new WeakSet<object>()

/** Whether some view, or whatever else draws or acts anew, hears of the signal's changes. */
export const isFollowed = (signal: object): boolean => followed.has(signal)

/** Options for signals that may be let go while nobody follows them. */
export const noticed = {
  watched(this: Signal): void {
    followed.add(this)
  },
  unwatched(this: Signal): void {
    followed.delete(this)
  },
}
