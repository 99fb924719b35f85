import { type RefObject, useLayoutEffect, useRef, useState } from 'react'

/** Under the lowest line of the window lie the tools. */
const foot = 64

/**
 * For a list that opens under a line: writers are mostly at the foot of the window, where it has to open above. The
 * chosen entry is kept in sight.
 */
export function useListPlace(
  length: number,
  index: number,
): { list: RefObject<HTMLDivElement | null>; above: boolean } {
  const list = useRef<HTMLDivElement>(null)
  const [above, setAbove] = useState(false)
  useLayoutEffect(() => {
    const line = list.current?.parentElement?.getBoundingClientRect()
    if (!list.current || !line) return
    const { offsetHeight } = list.current
    setAbove(line.bottom + offsetHeight > window.innerHeight - foot && line.top > offsetHeight + foot)
  }, [length])
  useLayoutEffect(() => {
    const entry = list.current?.children[index]
    if (!(entry instanceof HTMLElement) || !list.current) return
    const { scrollTop, clientHeight } = list.current
    const { offsetTop, offsetHeight } = entry
    list.current.scrollTop = Math.min(offsetTop, Math.max(scrollTop, offsetTop + offsetHeight - clientHeight))
  }, [index])
  return { list, above }
}
