/*
 * Works out from the marks at the caret, the selection and the screen what floats beside the text,
 * and draws it there. Bubble mounts the popover only when wantedContent has an answer, so its
 * pointer listeners exist only while something is wanted.
 */
import type { Attributes } from '#domain/document'
import { type ViewContext, view } from '#page/core'
import { BesideSelection } from './beside-selection'
import { LinkMenu, linkPopover, ParagraphLinkMenu } from './link-menus'
import { TextTools } from './text-tools'

type Wanted = 'link' | 'paragraph-link' | 'tools' | undefined

/** What the selection or the place of the caret asks for. */
function wantedContent({ subscribe }: ViewContext): Wanted {
  const marks = subscribe('marks-at-caret')
  if (!marks || subscribe('narrow-screen?') || subscribe('block-selected?')) return undefined
  // A selection doesn't go on to the link menus: outside bubble mode it gets nothing, even within
  // a link.
  if (subscribe('text-selected?')) return subscribe('format-bubble-mode?') ? 'tools' : undefined
  // The link tool's popover shows the same link menus, so the bubble stays away while that is
  // open.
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

const OpenBubble = view<{ wanted: Wanted }>('workspace/open-bubble', ({ wanted }, { subscribe }) => (
  <BesideSelection>
    <Content wanted={wanted} marks={subscribe('focus-state')?.marks} />
  </BesideSelection>
))

/** Beside the text: where its link leads or, for those who want them there, the formatting tools. */
export const Bubble = view('workspace/bubble', (_props, context) => {
  const wanted = wantedContent(context)
  return wanted && <OpenBubble wanted={wanted} />
})
