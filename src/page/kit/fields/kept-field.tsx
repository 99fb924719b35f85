import { leaveField } from './leave-field'
import { type FieldValue, UiTextField, type UiTextFieldProps } from './text-field'
import { UiTextarea, type UiTextareaProps } from './textarea'
import { shortPause, untilLeft, useTyping } from './use-typing'

type Kept<Props, Value> = Omit<Props, 'value' | 'initialValue' | 'onChange' | 'onBlur'> & {
  value: Value | undefined
  /** Saved when the writer leaves it, as names are, and not while they type. */
  whenLeft?: boolean
  onSave: (value: Value | undefined) => void
  /** Also where nothing was typed. */
  onLeave?: () => void
}

/** Spaces around a text don't count, and an empty one is none. */
function useKept<Value extends FieldValue>({ value, whenLeft, onSave, onLeave }: Kept<object, Value>, holds?: 'text') {
  const save = (typed: Value | undefined, stored: Value | undefined) => {
    const next = typeof typed === 'string' ? ((typed.trim() || undefined) as Value | undefined) : typed
    if (next !== (stored || undefined)) onSave(next)
  }
  const { forget: _never, ...typing } = useTyping(value, save, whenLeft ? untilLeft : shortPause, holds)
  const onBlur = () => {
    typing.onBlur()
    onLeave?.()
  }
  return { ...typing, onBlur }
}

/** A line that is saved by itself. */
export const KeptField = ({
  value,
  whenLeft = false,
  onSave,
  onLeave,
  ...field
}: Kept<UiTextFieldProps, FieldValue>) => (
  <UiTextField onKeyDown={leaveField} {...field} {...useKept({ value, whenLeft, onSave, onLeave })} />
)

/** The same for several lines. */
export const KeptText = ({ value, whenLeft = false, onSave, onLeave, ...field }: Kept<UiTextareaProps, string>) => (
  <UiTextarea
    {...field}
    {...useKept({ value, whenLeft, onSave, onLeave }, 'text')}
    onKeyDown={(press) => press.key === 'Escape' && leaveField(press)}
  />
)
