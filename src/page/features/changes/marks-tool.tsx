/*
 * Offers a dropdown for marking text as revised and for hiding marks in the focused paragraph. The
 * tool keeps the focus in the text while the menu is open, since its entries work on the paragraph
 * at the caret, and closing sends the event that returns there.
 */
import { event, view } from '#page/core'
import { UiDropdown, UiDropdownContent } from '#page/kit'

const MarksMenu = view('changes/marks-menu', (_props, { subscribe, translate }) => {
  const paragraphId = subscribe('focused-paragraph-id')
  // A new paragraph may have no highlighted text, because its owner's own words are left plain, so
  // `ins` is asked for separately. Without a focused paragraph there is nothing to hide.
  const hasMarks =
    paragraphId !== undefined &&
    (subscribe('text-changes', paragraphId).length > 0 || subscribe('paragraph-mark', paragraphId)?.ins === true)
  return (
    <UiDropdownContent
      items={[
        subscribe('can-edit-topic?') && {
          label: translate('changes.revised', 'Mark revised'),
          event: event('mark-revised', {}),
        },
        {
          label: translate('changes.hide-selected', 'Hide selected marks'),
          event: event('hide-selected-marks'),
          disabled: !hasMarks || subscribe('block-selected?'),
        },
        {
          label: translate('changes.hide-all', 'Hide all marks in paragraph'),
          event: event('hide-paragraph-marks'),
          disabled: !hasMarks,
        },
      ]}
    />
  )
})

/** What the writer says about the marks of the text at the caret. */
export const MarksTool = view('changes/marks-tool', (_props, { translate }) => (
  <UiDropdown
    side="top"
    icon="phosphor/plus-minus"
    tooltip={translate('changes.marks', 'Change marks')}
    finalFocus={false}
    closeEvent={event('return-to-text')}
    keepFocus
    content={<MarksMenu />}
  />
))
