import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { defineSubscriptions } from '#page/core'

interface CaretOfOther {
  accountId: Id
  offset: number
}

declare module '#page/core' {
  interface Subscriptions {
    'remote-selections': () => AppDb['ui']['remoteSelections']
    'carets-in': (paragraphId: Id) => readonly CaretOfOther[]
  }
}

const nobody: readonly CaretOfOther[] = []

export const subscriptions = defineSubscriptions({
  'remote-selections': () => ['ui', 'remoteSelections'],
  'carets-in': (paragraphId) => {
    let last = nobody
    return (subscribe) => {
      const next = Object.entries(subscribe('remote-selections') ?? {}).flatMap(([accountId, selection]) =>
        selection?.paragraphId === paragraphId ? [{ accountId, offset: selection.offset + selection.length }] : [],
      )
      if (!equal(last, next)) last = next.length ? next : nobody
      return last
    }
  },
})
