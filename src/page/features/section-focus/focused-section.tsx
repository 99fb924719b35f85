/*
 * Shows a button with the text of the focused part, which on a click dispatches focus-beat-section
 * without an id and so lifts the focus.
 */
import { event, view } from '#page/core'
import { UiIcon, UiKitButton } from '#page/kit'

/** Says which part of the script is on screen, and brings back the rest. */
export const FocusedSection = view('section-focus/focused-section', (_props, { subscribe, translate }) => {
  const { focusId = '' } = subscribe('section-focus') ?? {}
  // A beat is named by its title field, other paragraphs by their content.
  const field = subscribe('paragraph-kind', focusId) === 'outline/beat' ? 'title' : 'content'
  // Text of only spaces becomes empty here and is labelled "Untitled".
  const text = subscribe('paragraph-text', focusId, field)?.text.trim()
  return (
    <UiKitButton
      variant="outline"
      size="sm"
      icon="phosphor/crosshair"
      className="tw:written tw:max-w-80 tw:min-w-25 tw:shrink"
      tooltip={translate('editor.unfocus-section', 'Remove section focus')}
      label={text || translate('contents.untitled', 'Untitled')}
      event={event('focus-beat-section', {})}
    >
      <UiIcon icon="phosphor/x" size={12} />
    </UiKitButton>
  )
})
