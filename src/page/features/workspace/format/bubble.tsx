import { useEffect, useState } from 'react'
import type { Attributes } from '#domain/document'
import { type ViewContext, view } from '#page/core'
import { UiAnchoredPopover } from '#page/kit'
import { LinkMenu, linkPopover, ParagraphLinkMenu } from './link-menus'
import { TextTools } from './text-tools'
import { KeepCaret } from './tool'

/** A selection that is still being made would have the bubble run after the pointer. Its own tools are pressed, too. */
function useSelecting(): boolean {
  const [down, setDown] = useState(false)
  useEffect(() => {
    const press = ({ target }: PointerEvent) =>
      setDown(target instanceof Element && target.closest('#page-container') !== null)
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

type Wanted = 'link' | 'paragraph-link' | 'tools' | undefined

/** What the selection or the place of the caret asks for. */
function wantedContent({ subscribe }: ViewContext): Wanted {
  const marks = subscribe('marks-at-caret')
  if (!marks || subscribe('narrow-screen?') || subscribe('block-selected?')) return undefined
  if (subscribe('text-selected?')) return subscribe('format-bubble-mode?') ? 'tools' : undefined
  if (subscribe('ui-flag-open?', linkPopover)) return undefined
  return marks['paragraph-link'] !== undefined ? 'paragraph-link' : marks.link === undefined ? undefined : 'link'
}

function Content({ wanted, marks }: { wanted: Wanted; marks: Attributes | undefined }) {
  if (wanted === 'paragraph-link' && marks?.['paragraph-link'])
    return <ParagraphLinkMenu targetId={marks['paragraph-link']} />
  if (wanted === 'link' && marks?.link) return <LinkMenu link={marks.link} />
  return (
    <div role="toolbar" className="tw:flex tw:items-center tw:p-0.75">
      <TextTools />
    </div>
  )
}

/** How far left of the selection the tools begin. */
const lead = 25

const OpenBubble = view<{ wanted: Wanted }>('editor.components.page.text-format/open-bubble', ({ wanted }, context) => {
  const selecting = useSelecting()
  const { marks } = context.subscribe('focus-state') ?? {}
  const anchor = selecting ? undefined : selectionAnchor(context)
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
      <KeepCaret>
        <Content wanted={wanted} marks={marks} />
      </KeepCaret>
    </UiAnchoredPopover>
  )
})

/** Beside the text: where its link leads or, for those who want them there, the formatting tools. */
export const Bubble = view('editor.components.page.text-format/bubble', (_props, context) => {
  const wanted = wantedContent(context)
  return wanted && <OpenBubble wanted={wanted} />
})
