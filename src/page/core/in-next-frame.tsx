import { computed, effect, type ReadonlySignal, signal, untracked } from '@preact/signals-core'
import { type ReactNode, useEffect, useMemo } from 'react'
import { afterPaint } from './after-paint'
import type { System } from './system'
import type { Subscribe } from './types'
import { useViewContext, ViewContextProvider } from './view'

/** Reads the state as it was when the page was painted last. */
class LateReader {
  readonly #paints = signal(0)
  readonly #values = new WeakMap<ReadonlySignal<unknown>, ReadonlySignal<unknown>>()

  constructor(private readonly system: System) {}

  readonly subscribe = ((...query: Parameters<Subscribe>) => {
    const now = this.system.subscriptions.resolve(query, true)
    let late = this.#values.get(now)
    if (!late) {
      late = computed(() => {
        void this.#paints.value
        return untracked(() => this.system.subscriptions.resolve(query, false).value)
      })
      this.#values.set(now, late)
    }
    return late.value
  }) as Subscribe

  /** Returns how to end it. */
  follow(): () => void {
    const state = this.system.store.cursor([])
    let isDue = false
    return effect(() => {
      void state.value
      if (isDue) return
      isDue = true
      afterPaint(() => {
        isDue = false
        this.#paints.value++
      })
    })
  }
}

/**
 * For what stands beside a text and tells something of it: what a key does to the text is painted first, and this
 * follows in the next frame. Nothing to write in belongs here, since it would hear of the caret too late.
 */
export function InNextFrame({ children }: { children: ReactNode }) {
  const context = useViewContext()
  const reader = useMemo(() => new LateReader(context.system), [context.system])
  useEffect(() => reader.follow(), [reader])
  const late = useMemo(() => ({ ...context, subscribe: reader.subscribe }), [context, reader])
  return <ViewContextProvider value={late}>{children}</ViewContextProvider>
}
