/*
 * Draws one paragraph as a row: the head registered for its kind, if there is one, then a list
 * marker for list kinds, then the editable field with the carets of others. A citation's field is
 * given 'lines', that of the other kinds 'line'. A paragraph whose kind is unknown draws nothing.
 */
import { listKinds, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { paragraphPointerHandlers } from '../caret/pointer'
import { textElementId } from '../caret/text-dom'
import { ListMarker } from './list-marker'
import { ParagraphField } from './paragraph-field'
import { RemoteCarets } from './remote-carets'
import { kindClass } from './text-style'

interface FreeParagraphProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean
  placeholder?: string
}

/** A paragraph of a text that has no pages: its lines end where the box does. */
export const FreeParagraph = view<FreeParagraphProps>('editor/free-paragraph', (props, context) => {
  const { paragraphId, orderPath, readOnly = false, placeholder } = props
  const { subscribe, system } = context
  const kind = subscribe('paragraph-kind', paragraphId)
  if (!kind) return null
  const Head = system.registry('paragraphHeads')[kind]
  // Level 0 and no level both leave the margin out; level 2 gives calc(6 * var(--cell)). The
  // margin is at the inline start, so it moves to the right side when the row's dir is rtl.
  const level = listKinds.has(kind) ? subscribe('paragraph-list-level', paragraphId) : undefined
  // Without a placeholder the text is not subscribed to here, so typing does not redraw the whole
  // paragraph on this account.
  const isEmpty = placeholder !== undefined && !subscribe('paragraph-text', paragraphId)?.text
  return (
    <div
      id={`p${paragraphId}`}
      className={cn('paragraph free-paragraph', kindClass(kind))}
      {...paragraphPointerHandlers(context, { paragraphId, orderPath })}
    >
      <div
        className="paragraph-row"
        dir={subscribe('from-the-right?', paragraphId) ? 'rtl' : undefined}
        style={level ? { marginInlineStart: `calc(${3 * level} * var(--cell))` } : undefined}
      >
        {Head && <Head {...{ paragraphId, orderPath, readOnly }} />}
        {listKinds.has(kind) && <ListMarker {...{ paragraphId, orderPath, readOnly }} />}
        <div id={textElementId(paragraphId)} className="paragraph-text">
          <ParagraphField {...{ paragraphId, orderPath, readOnly }} free={kind === 'citation' ? 'lines' : 'line'} />
          <RemoteCarets paragraphId={paragraphId} />
          {isEmpty && <span className="line-hint no-sel">{placeholder}</span>}
        </div>
      </div>
    </div>
  )
})
