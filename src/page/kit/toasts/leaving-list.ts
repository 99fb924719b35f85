/*
 * Keeps removed items in the drawn list for a while, flagged as leaving, so that they can fade out
 * before they go.
 */
import { useEffect, useRef, useState } from 'react'

/** The items together with those that were taken away less than `leaveMs` ago, each in its place. */
export function useLeavingList<T extends { id: string }>(items: readonly T[], leaveMs: number) {
  const shown = useRef<readonly T[]>([])
  const [, drawAgain] = useState(0)
  const present = new Set(items.map(({ id }) => id))
  const gone = shown.current.filter(({ id }) => !present.has(id))

  const merged: { item: T; leaving: boolean }[] = items.map((item) => ({ item, leaving: false }))
  // With a, b, c shown and b removed, b returns at index 1.
  for (const item of gone) merged.splice(shown.current.indexOf(item), 0, { item, leaving: true })
  shown.current = merged.map(({ item }) => item)

  // A string compares by value, so renders with the same leavers don't restart the timer.
  const leaving = gone.map(({ id }) => id).join()
  useEffect(() => {
    if (leaving === '') return
    const timer = setTimeout(() => {
      shown.current = shown.current.filter(({ id }) => !leaving.split(',').includes(id))
      drawAgain((count) => count + 1)
    }, leaveMs)
    return () => clearTimeout(timer)
  }, [leaving, leaveMs])
  return merged
}
