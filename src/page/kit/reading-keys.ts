import { type RefObject, useEffect } from 'react'
import { isWriting } from './keyboard'

/** What one only reads is scrolled by keys as soon as it is there, unless the keyboard is with somebody who writes. */
export function useReadingKeys(scroller: RefObject<HTMLElement | null>, shown: string | undefined): void {
  useEffect(() => {
    if (shown === undefined) return
    // A menu that goes away in the same moment gives the keyboard back first.
    queueMicrotask(() => isWriting() || scroller.current?.focus({ preventScroll: true }))
  }, [shown])
}
