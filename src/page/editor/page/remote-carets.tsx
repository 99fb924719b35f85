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

/** How long a name stands above its caret after that moved. */
const nameTime = 2000

const RemoteCaret = view<RemoteCaretProps>('editor/remote-caret', (props, { subscribe }) => {
  const { accountId, offset, text } = props
  const element = useRef<HTMLSpanElement>(null)
  const [moving, setMoving] = useState(true)
  useLayoutEffect(() => {
    const caret = element.current
    const root = caret?.parentElement?.querySelector<HTMLElement>('.field-text')
    if (!caret || !root) return
    const box = root.getBoundingClientRect()
    const next = textRange(root, offset, offset + 1)?.getBoundingClientRect()
    const before = offset > 0 ? textRange(root, offset - 1, offset)?.getBoundingClientRect() : undefined
    caret.style.left = `${(next?.left ?? before?.right ?? box.left) - box.left}px`
    caret.style.top = `${(next ?? before ?? box).top - box.top}px`
  }, [offset, text])
  useEffect(() => {
    setMoving(true)
    const timer = setTimeout(() => setMoving(false), nameTime)
    return () => clearTimeout(timer)
  }, [offset])
  return (
    <span ref={element} className={`remote-caret no-sel collab-${subscribe('collaborator-color', accountId)}`}>
      {moving && <b>{subscribe('account-by-id', accountId)?.name}</b>}
    </span>
  )
})

/** Where collaborators are writing in a paragraph. */
export const RemoteCarets = view<{ paragraphId: Id }>('editor/remote-carets', ({ paragraphId }, { subscribe }) => {
  const carets = subscribe('carets-in', paragraphId)
  const text = subscribe('paragraph-text', paragraphId)?.text
  return carets.map(({ accountId, offset }) => (
    <RemoteCaret key={accountId} accountId={accountId} offset={offset} text={text} />
  ))
})
