import { type ReactNode, useEffect, useState } from 'react'
import { type ViewContext, view } from '#page/core'
import { UiAnchoredPopover } from '#page/kit'
import { LinkMenu, linkPopover, ParagraphLinkMenu } from './link-menus'
import { TextTools } from './text-tools'
import { KeepCaret } from './tool'

/** A selection that is still being made would have the bubble run after the pointer. */
function usePointerDown(): boolean {
  const [down, setDown] = useState(false)
  useEffect(() => {
    const press = () => setDown(true)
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

/** What the selection or the place of the caret asks for. */
function contentFor({ subscribe }: ViewContext): ReactNode {
  const focus = subscribe('focus-state')
  if (!focus || subscribe('narrow-screen?')) return undefined
  const { link, 'paragraph-link': paragraphLink } = focus.marks
  const linkToolOpen = subscribe('ui-flag-open?', linkPopover) === true
  if (focus.length === 0 && !linkToolOpen) {
    if (paragraphLink !== undefined) return <ParagraphLinkMenu targetId={paragraphLink} />
    return link === undefined ? undefined : <LinkMenu link={link} />
  }
  if (focus.length === 0 || !subscribe('format-bubble-mode?')) return undefined
  return (
    <div role="toolbar" className="tw:flex tw:items-center tw:p-0.75">
      <TextTools />
    </div>
  )
}

/** How far left of the selection the tools begin. */
const lead = 25

/** Beside the text: where its link leads or, for those who want them there, the formatting tools. */
export const Bubble = view('editor.components.page.text-format/bubble', (_props, context) => {
  const pressed = usePointerDown()
  const content = contentFor(context)
  const anchor = content && !pressed ? selectionAnchor(context) : undefined
  return (
    <UiAnchoredPopover
      open={anchor !== undefined}
      anchor={anchor}
      side="top"
      align="start"
      alignOffset={-lead}
      sideOffset={6}
      keepFocus
    >
      <KeepCaret>{content}</KeepCaret>
    </UiAnchoredPopover>
  )
})
