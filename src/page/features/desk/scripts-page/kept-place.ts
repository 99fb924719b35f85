import { type RefObject, useEffect, useRef } from 'react'

/** Menus and dialogs give the keyboard back when they have gone. */
const settled = 200

/**
 * Whoever files a script away by keyboard stays at its place in the list: the link there gets the keyboard that went with
 * the row. To be told whenever the list is another one.
 */
export function useKeptPlace(list: RefObject<HTMLElement | null>, scripts: unknown): void {
  const place = useRef<number>(undefined)
  useEffect(() => {
    const element = list.current
    if (!element) return
    const note = ({ target }: FocusEvent) => {
      place.current = [...element.children].findIndex((row) => row.contains(target as Node))
    }
    element.addEventListener('focusin', note)
    return () => element.removeEventListener('focusin', note)
  }, [list])
  useEffect(() => {
    const timer = setTimeout(() => {
      const rows = list.current?.children
      if (place.current === undefined || !rows?.length || document.activeElement !== document.body) return
      rows[Math.min(place.current, rows.length - 1)]?.querySelector('a')?.focus()
    }, settled)
    return () => clearTimeout(timer)
  }, [scripts])
}
