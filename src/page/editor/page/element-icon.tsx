import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiIcon } from '#page/kit'
import { elementIcon } from '../state/element-names'

/** The glyph in the margin that shows what a paragraph is; the one beside the caret takes the mark's colour. */
export const ElementIcon = view<{ paragraphId: Id; orderPath: OrderPath }>(
  'editor/element-icon',
  ({ paragraphId, orderPath }, { subscribe, dispatch, translate }) => {
    const kind = subscribe('paragraph-kind', paragraphId)
    const here = subscribe('focused-paragraph-id') === paragraphId
    return (
      <button
        type="button"
        id={`element-menu-icon-${paragraphId}`}
        className={here ? 'element-icon no-sel here' : 'element-icon no-sel'}
        tabIndex={-1}
        // Read out before every paragraph it would drown the script; the caret's own one says enough.
        aria-hidden={!here}
        aria-label={translate('editor.change-element', 'Change element')}
        onMouseDown={(event) => {
          event.preventDefault()
          event.stopPropagation()
        }}
        onClick={({ currentTarget }) => {
          const { left, bottom } = currentTarget.getBoundingClientRect()
          dispatch(event('paragraph-context-menu-open', { paragraphId, orderPath, position: [left - 6, bottom] }))
        }}
      >
        <UiIcon icon={elementIcon(kind ?? 'action')} />
      </button>
    )
  },
)
