import { type RefObject, useEffect, useState } from 'react'

/** Pixels beyond the window within which things are there already when one gets to them. */
const ahead = 800

/** Whether an element has come near the window since it began to exist. */
export function useSeen(element: RefObject<HTMLElement | null>): boolean {
  const [isSeen, setSeen] = useState(false)
  useEffect(() => {
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && setSeen(true), {
      rootMargin: `${ahead}px 0px`,
    })
    observer.observe(element.current!)
    return () => observer.disconnect()
  }, [element])
  return isSeen
}
