/*
 * Draws a text area for student addresses together with its hint. The text isn't held here: it is
 * read from `typed-addresses` and written back by `type-addresses`, both under `typedFor`, so two
 * fields with the same `typedFor` show the same text.
 */
import type { Id } from '#domain/ids'
import { type AppEvent, event, view } from '#page/core'
import { UiTextarea } from '#page/kit'

interface StudentAddressesProps {
  /**
   * Also the stem of the hint's id, so it has to be unique on the page.
   */
  id: string
  /** Of what they are added to. What is typed for it outlasts a reload. */
  typedFor: Id
  /**
   * What assistive technology reads out; the visible label is the same wherever the field is used.
   */
  label: string
  placeholder: string
  hint: string
  rows: number
  disabled: boolean
  autoFocus?: boolean
  /**
   * Bound to M-Enter in the text area.
   */
  sendEvent: AppEvent
}

/** Students who aren't in the class, by their addresses. */
export const StudentAddresses = view<StudentAddressesProps>('assignments/student-addresses', (props, context) => {
  // What remains in `field` is the placeholder, rows, disabled and autoFocus, handed straight to
  // the text area.
  const { id, typedFor, label, hint, sendEvent, ...field } = props
  const { subscribe, dispatch, translate } = context
  return (
    <div className="tw:flex tw:flex-col tw:gap-2">
      <UiTextarea
        {...field}
        id={id}
        label={translate('assignments.add-students', 'Add students')}
        aria-label={label}
        aria-describedby={`${id}-hint`}
        autoComplete="off"
        value={subscribe('typed-addresses', typedFor) ?? ''}
        onChange={(text) => dispatch(event('type-addresses', { id: typedFor, text }))}
        keys={{ 'M-Enter': sendEvent }}
      />
      <p id={`${id}-hint`} className="tw:text-xs tw:text-faint-foreground">
        {hint}
      </p>
    </div>
  )
})
