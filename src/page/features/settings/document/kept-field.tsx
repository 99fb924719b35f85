import {
  type FieldValue,
  UiTextarea,
  type UiTextareaProps,
  UiTextField,
  type UiTextFieldProps,
  useTyping,
} from '#page/kit'
import { leaveField } from './leave-field'

/** Several letters are saved together. */
export const pause = 500

type Kept<Props, Value> = Omit<Props, 'value' | 'onChange' | 'onBlur'> & {
  value: Value | undefined
  onSave: (value: Value | undefined) => void
}

/** Spaces around a text don't count, and an empty one is none. */
function useKept<Value extends FieldValue>(value: Value | undefined, onSave: (value: Value | undefined) => void) {
  const save = (typed: Value | undefined) => {
    const next = typeof typed === 'string' ? ((typed.trim() || undefined) as Value | undefined) : typed
    if (next !== (value || undefined)) onSave(next)
  }
  return useTyping(value, save, pause)
}

/** A line that is saved as one types it. */
export const KeptField = ({ value, onSave, ...field }: Kept<UiTextFieldProps, FieldValue>) => (
  <UiTextField {...field} {...useKept(value, onSave)} onKeyDown={leaveField} />
)

/** The same for several lines. */
export const KeptText = ({ value, onSave, ...field }: Kept<UiTextareaProps, string>) => (
  <UiTextarea {...field} {...useKept(value, onSave)} keys={{ Escape: (element) => element.blur() }} />
)
