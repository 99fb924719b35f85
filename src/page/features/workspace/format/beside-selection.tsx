import { type ReactNode, useEffect, useState } from 'react'
import { type ViewContext, view } from '#page/core'
import { UiAnchoredPopover } from '#page/kit'
import { KeepCaret } from './tool'

/** A selection that is still being made would have the bubble run after the pointer. Its own tools are pressed, too. */
function useSelecting(): boolean {
  const [down, setDown] = useState(false)
  useEffect(() => {
    const press = ({ target }: PointerEvent) =>
      setDown(target instanceof Element && target.closest('#page-container, #note-contents') !== null)
    const release = () => setDown(false)
    window.addEventListener('pointerdown', press, true)
    window.addEventListener('pointerup', release, true)
    window.addEventListener('pointercancel', release, true)
    return () => {
      window.removeEventListener('pointerdown', press, true)
      window.removeEventListener('pointerup', release, true)
      window.removeEventListener('pointercancel', release, true)
    }
  }, [])
  return down
}

/** The selected text as something to stand beside; it is asked anew whenever the page has moved. */
function selectionAnchor({ system }: ViewContext) {
  const { focusState } = system.db.ui
  const field = focusState && system.components.fields.editor(focusState.paragraphId, focusState.field)
  if (!field) return undefined
  return {
    contextElement: field.view.dom,
    getBoundingClientRect: () => {
      const { from, to } = field.view.state.selection
      const start = field.view.coordsAtPos(from)
      const end = field.view.coordsAtPos(to, -1)
      const left = start.top === end.top ? start.left : Math.min(start.left, end.left)
      return new DOMRect(left, start.top, Math.max(0, end.right - left), end.bottom - start.top)
    },
  }
}

/** How far left of the selection the tools begin. */
const lead = 25

/** Something that floats beside the selected text, or the caret, and leaves the keyboard there. */
export const BesideSelection = view<{ side?: 'top' | 'bottom'; children: ReactNode }>(
  'workspace/beside-selection',
  ({ side = 'top', children }, context) => {
    const selecting = useSelecting()
    // The caret moves on within the same text.
    const { paragraphId, offset, length } = context.subscribe('focus-state') ?? {}
    const selection = `${paragraphId} ${offset} ${length}`
    const [closedAt, setClosedAt] = useState('')
    const anchor = selecting || closedAt === selection ? undefined : selectionAnchor(context)
    return (
      <UiAnchoredPopover
        open={anchor !== undefined}
        anchor={anchor}
        side={side}
        align="start"
        alignOffset={-lead}
        sideOffset={6}
        keepFocus
        onClose={() => setClosedAt(selection)}
      >
        <KeepCaret data-takes-escape>{children}</KeepCaret>
      </UiAnchoredPopover>
    )
  },
)
