import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { isIconId, UiIcon } from '#page/kit'

/** The glyph in the margin that shows what a paragraph is; the one beside the caret takes the mark's colour. */
export const ElementIcon = view<{ paragraphId: Id }>(
  'editor.components.page/element-icon',
  ({ paragraphId }, { subscribe, dispatch, translate }) => {
    const kind = subscribe('paragraph-kind', paragraphId)
    const icon = `elements/${kind}`
    const here = subscribe('focused-paragraph-id') === paragraphId
    return (
      <button
        type="button"
        id={`element-menu-icon-${paragraphId}`}
        className={here ? 'element-icon no-sel here' : 'element-icon no-sel'}
        tabIndex={-1}
        aria-label={translate('editor.change-element', 'Change element')}
        onMouseDown={(event) => {
          event.preventDefault()
          event.stopPropagation()
        }}
        onClick={() => dispatch(['toggle-element-picker', { paragraphId, byButton: true }])}
      >
        <UiIcon icon={isIconId(icon) ? icon : 'elements/general'} size={16} />
      </button>
    )
  },
)
