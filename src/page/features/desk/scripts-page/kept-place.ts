import { type RefObject, useEffect, useRef } from 'react'
import { isKeyboardFree } from '#page/kit'

/** Menus and dialogs give the keyboard back when they have gone. */
const settled = 200

const linkOf = (row: Element | null) => row?.querySelector('a') ?? undefined

/**
 * Whoever moves a script by keyboard goes with it, and whoever files it away stays at its place in the list: the link
 * there gets the keyboard that went with the row. To be told whenever the list is another one.
 */
export function useKeptPlace(list: RefObject<HTMLElement | null>, scripts: unknown): void {
  const place = useRef<{ address: string | undefined; index: number }>(undefined)
  useEffect(() => {
    const element = list.current
    if (!element) return
    const note = ({ target }: FocusEvent) => {
      const row = (target as Element).closest('li')
      const index = [...element.querySelectorAll('li')].indexOf(row as HTMLLIElement)
      place.current = { address: linkOf(row)?.href, index }
    }
    element.addEventListener('focusin', note)
    return () => element.removeEventListener('focusin', note)
  }, [list])
  useEffect(() => {
    const timer = setTimeout(() => {
      if (!place.current || !isKeyboardFree()) return
      const { address, index } = place.current
      const rows = [...(list.current?.querySelectorAll('li') ?? [])]
      const moved = rows.map(linkOf).find((link) => link?.href === address)
      ;(moved ?? linkOf(rows[Math.min(index, rows.length - 1)] ?? null))?.focus()
    }, settled)
    return () => clearTimeout(timer)
  }, [scripts])
}
