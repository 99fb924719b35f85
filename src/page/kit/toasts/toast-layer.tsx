import { useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { type Toast, view } from '#page/core'
import { cn } from '../class-names'
import { topDialog } from '../modal/dialog-stack'
import { useBesideWriting } from './beside-writing'
import { useLeavingList } from './leaving-list'
import { UiToast, UiToastBubble } from './toast'

const leaveMs = 100

/** Moves an element without starting its animations again, where the browser can. */
function moveInto(parent: Element & { moveBefore?: (node: Node, before: Node | null) => void }, element: Element) {
  if (element.parentElement === parent) return
  if (parent.moveBefore && element.isConnected) parent.moveBefore(element, null)
  else parent.append(element)
}

const inOrder = (toasts: readonly Toast[]) => [...toasts].sort((one, other) => one.order - other.order)

/**
 * All notices. Their element lives as long as the page and lies in the topmost dialog, since nothing outside that can
 * be seen over it or pressed.
 */
export const UiToastLayer = view('kit/ui-toast-layer', (_props, { subscribe, translate }) => {
  const [host] = useState(() => document.createElement('div'))
  const dialog = topDialog()
  useLayoutEffect(() => moveInto(dialog ?? document.body, host), [dialog, host])
  useLayoutEffect(() => () => host.remove(), [host])

  const toasts = Object.values(subscribe('toasts') ?? {})
  const bubbles = useLeavingList(inOrder(toasts.filter(({ bubble }) => bubble)), leaveMs)
  const cards = useLeavingList(inOrder(toasts.filter(({ bubble }) => !bubble)), leaveMs)
  const cardList = useRef<HTMLDivElement>(null)
  useBesideWriting(cardList, cards.length, dialog)
  return createPortal(
    <section aria-label={translate('toast.region', 'Notices')} aria-live="polite">
      <div
        className={cn(
          'tw:pointer-events-none tw:fixed tw:inset-x-4 tw:top-13 tw:z-(--z-notice) tw:flex tw:flex-col tw:items-center tw:gap-2',
          // The middle of the bar is free there, and below it stands a title.
          subscribe('topic')[0] === 'desk' && 'tw:md:top-1',
        )}
      >
        {bubbles.map(({ item, leaving }) => (
          <UiToastBubble key={item.id} toast={item} leaving={leaving} />
        ))}
      </div>
      <div
        ref={cardList}
        className="tw:pointer-events-none tw:fixed tw:right-4 tw:bottom-20 tw:left-4 tw:z-(--z-notice) tw:flex tw:flex-col tw:items-end tw:gap-3"
      >
        {cards.map(({ item, leaving }) => (
          <UiToast key={item.id} toast={item} leaving={leaving} />
        ))}
      </div>
    </section>,
    host,
  )
})
