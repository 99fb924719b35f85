import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { textRange } from '../caret/text-dom'

interface RemoteCaretProps {
  accountId: Id
  offset: number
  /** Changes whenever the text may have moved under the caret. */
  text: string | undefined
}

interface Place {
  left: number
  top: number
}

/** How long a name stands above its caret. */
const nameTime = 2000

/** Carets that have moved. All are measured before any is set: a page where many write is laid out once in a frame. */
const moved = new Map<HTMLElement, () => Place>()

function placeAll(): void {
  const places = Array.from(moved, ([caret, measure]) => [caret, measure()] as const)
  moved.clear()
  for (const [{ style }, { left, top }] of places) {
    style.left = `${left}px`
    style.top = `${top}px`
  }
}

function placeInFrame(caret: HTMLElement, measure: () => Place): void {
  if (moved.size === 0) requestAnimationFrame(placeAll)
  moved.set(caret, measure)
}

function placeIn(root: HTMLElement, offset: number): Place {
  const box = root.getBoundingClientRect()
  const next = textRange(root, offset, offset + 1)?.getBoundingClientRect()
  const before = next || offset === 0 ? undefined : textRange(root, offset - 1, offset)?.getBoundingClientRect()
  return { left: (next?.left ?? before?.right ?? box.left) - box.left, top: (next ?? before ?? box).top - box.top }
}

/** Its name shows when somebody comes to the line, and under the pointer: it covers the words above. */
const RemoteCaret = view<RemoteCaretProps>('editor/remote-caret', (props, { subscribe }) => {
  const { accountId, offset, text } = props
  const element = useRef<HTMLSpanElement>(null)
  const [isNamed, setNamed] = useState(true)
  const place = useRef(() => {})
  useLayoutEffect(() => {
    place.current = () => {
      const caret = element.current
      const root = caret?.parentElement?.querySelector<HTMLElement>('.field-text')
      if (caret && root) placeInFrame(caret, () => placeIn(root, offset))
    }
    place.current()
  }, [offset, text])
  // The page grows and shrinks with what stands beside it.
  useEffect(() => {
    const sized = new ResizeObserver(() => place.current())
    sized.observe(element.current!.parentElement!)
    return () => sized.disconnect()
  }, [])
  useEffect(() => {
    if (!isNamed) return undefined
    const timer = setTimeout(() => setNamed(false), nameTime)
    return () => clearTimeout(timer)
  }, [isNamed])
  return (
    <span
      ref={element}
      className={`remote-caret no-sel collab-${subscribe('collaborator-color', accountId)}`}
      data-named={isNamed || undefined}
      onPointerEnter={() => setNamed(true)}
    >
      {isNamed && <b>{subscribe('account-by-id', accountId)?.name}</b>}
    </span>
  )
})

interface RemoteCaretsProps {
  paragraphId: Id
  field?: string
}

/** Where collaborators are writing in a text. */
export const RemoteCarets = view<RemoteCaretsProps>('editor/remote-carets', (props, { subscribe }) => {
  const { paragraphId, field = 'content' } = props
  const carets = subscribe('carets-in', paragraphId, field)
  const text = subscribe('paragraph-text', paragraphId, field)?.text
  return carets.map(({ accountId, offset }) => (
    <RemoteCaret key={accountId} accountId={accountId} offset={offset} text={text} />
  ))
})
