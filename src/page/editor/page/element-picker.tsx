/*
 * Shows a list box of the elements offered for one paragraph, and only while element-picker-state
 * names that paragraph. The marked row is the choice held in that state, or the paragraph's
 * present kind as long as there is no choice. A press on a row dispatches pick-element with the
 * row's kind.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, popupFrame, UiIcon, UiShortcutKeys } from '#page/kit'
import { elementIcon, elementName } from '../state/element-names'
import { useListPlace } from './use-list-place'

/**
 * The kind must be unique within the list, since it alone makes the DOM id: 'action' gives
 * element-picker-action.
 */
export const pickerOptionId = (kind: string) => `element-picker-${kind}`

const Elements = view<{ paragraphId: Id }>('editor/elements', ({ paragraphId }, { subscribe, dispatch, translate }) => {
  const elements = subscribe('elements-here')
  const chosen = subscribe('element-picker-state')?.choice ?? subscribe('paragraph-kind', paragraphId)
  // This is -1 when the chosen kind is not among the elements offered; then no row is marked as
  // selected.
  const place = elements.findIndex((element) => element.kind === chosen)
  const { list, above } = useListPlace(elements.length, place)
  return (
    <div
      ref={list}
      role="listbox"
      aria-label={translate('editor.choose-element', 'Choose element')}
      className={cn('element-picker no-sel', popupFrame, above && 'above-line')}
    >
      {elements.map((element) => (
        <div
          key={element.kind}
          role="option"
          id={pickerOptionId(element.kind)}
          tabIndex={-1}
          aria-selected={element.kind === chosen}
          className="element-picker-row"
          onMouseDown={(mouseEvent) => {
            // Without this the press would move the focus to the row, and the line's field would
            // lose the keyboard.
            mouseEvent.preventDefault()
            mouseEvent.stopPropagation()
            dispatch(event('pick-element', { kind: element.kind }))
          }}
        >
          <UiIcon icon={elementIcon(element.kind)} />
          <span>{elementName(element, translate)}</span>
          {element.letter && <UiShortcutKeys shortcut={{ key: element.letter }} variant="plain" />}
        </div>
      ))}
    </div>
  )
})

/** What an empty line can become: a letter takes it, arrows and Enter too. The keys go to the line's own field. */
export const ElementPicker = view<{ paragraphId: Id }>(
  'editor/element-picker',
  ({ paragraphId }, { subscribe }) =>
    subscribe('element-picker-state')?.paragraphId === paragraphId && <Elements paragraphId={paragraphId} />,
)
