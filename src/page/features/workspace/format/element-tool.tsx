/*
 * Shows the kind of the paragraph at the caret and offers the kinds it can become in a menu. A
 * choice goes out as a change of the selected elements. When the menu closes it sends
 * return-to-text, which puts the caret back unless the text is covered.
 */
import { isTitled } from '#domain/document'
import { event, view } from '#page/core'
import { elementIcon, elementName } from '#page/editor'
import { UiDropdown } from '#page/kit'

/** What the paragraph at the caret is, and what it can become. */
export const ElementTool = view('workspace/element-tool', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const paragraphId = subscribe('focused-paragraph-id')
  const kind = paragraphId && subscribe('paragraph-kind', paragraphId)
  const narrow = subscribe('narrow-screen?')
  const elements = subscribe('elements-here')
  // A titled paragraph is labelled as a title and its menu is disabled, so its kind can't be
  // changed here. Without a caret the kind is undefined, and the icon falls back to that of
  // `action`.
  const titled = kind !== undefined && isTitled({ kind })
  const label = titled
    ? translate('format.title', 'Title')
    : kind && elementName(subscribe('element-entry', kind), translate)
  return (
    <UiDropdown
      icon={elementIcon(kind ?? 'action')}
      {...(narrow && { label })}
      tooltip={{ label: translate('format.element', 'Change element'), side: 'top' }}
      side="top"
      align={narrow ? 'start' : 'center'}
      sideOffset={8}
      disabled={!paragraphId || titled}
      finalFocus={false}
      closeEvent={event('return-to-text')}
      items={elements.map((element) => ({
        key: element.kind,
        icon: elementIcon(element.kind),
        label: elementName(element, translate),
        className: element.kind === kind ? 'tw:[&>svg]:text-mark' : undefined,
        onClick: () => dispatch(event('change-selected-elements', { kind: element.kind })),
      }))}
    />
  )
})
