import { type ComponentProps, type KeyboardEvent, type ReactNode, useId } from 'react'
import { type AppEvent, type UiKey, view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { Field, FieldDescription, FieldError, FieldLabel, fieldBox, typedText } from '../parts/field'
import { parseShortcut, shortcutMatches } from '../shortcut/shortcut'

export const Textarea = ({ className, ...props }: ComponentProps<'textarea'>) => (
  <textarea
    data-slot="textarea"
    className={cn(
      fieldBox(),
      'tw:field-sizing-content tw:min-h-16 tw:resize-none tw:px-2.5 tw:py-1.5',
      typedText,
      className,
    )}
    {...props}
  />
)

type Passed = Omit<ComponentProps<'textarea'>, 'value' | 'defaultValue' | 'onChange' | 'className'>

export interface UiTextareaProps extends Passed {
  label?: ReactNode
  description?: ReactNode
  error?: ReactNode
  valueKey?: UiKey
  value?: string | undefined
  initialValue?: string | undefined
  onChange?: (text: string) => void
  /** What a combination such as 'M-Enter' does while the caret is in the box. */
  keys?: Readonly<Record<string, Events | ((element: HTMLTextAreaElement) => void)>>
  className?: string
}

/** A box to type into; it grows with its text unless `rows` fixes its height. */
export const UiTextarea = view<UiTextareaProps>('editor.components.ui.fields/textarea', (props, context) => {
  const { label, description, error, valueKey, value, initialValue, onChange, keys = {}, className, ...rest } = props
  const { dispatch, subscribe } = context
  const ownId = useId()
  const id = rest.id ?? ownId
  const stored = valueKey === undefined ? undefined : subscribe('ui-value', valueKey as never)
  const ids = [description && `${id}-description`, error && `${id}-error`, rest['aria-describedby']]

  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    const found = Object.entries(keys).find(([combination]) => shortcutMatches(parseShortcut(combination), event))
    if (!found) return rest.onKeyDown?.(event)
    event.preventDefault()
    event.stopPropagation()
    const [, action] = found
    if (typeof action === 'function') action(event.currentTarget)
    else dispatchAll(dispatch, action)
  }
  return (
    <Field data-invalid={error ? true : undefined} data-disabled={rest.disabled}>
      {label && <FieldLabel htmlFor={id}>{label}</FieldLabel>}
      <Textarea
        {...rest}
        id={id}
        data-autofocus={rest.autoFocus || undefined}
        aria-invalid={error ? true : undefined}
        aria-describedby={ids.filter(Boolean).join(' ') || undefined}
        className={cn(rest.rows !== undefined && 'tw:field-sizing-fixed tw:min-h-0', className)}
        {...('value' in props || valueKey !== undefined
          ? { value: value ?? (stored as string | undefined) ?? '' }
          : { defaultValue: initialValue })}
        onKeyDown={press}
        onChange={({ target }) => {
          if (valueKey !== undefined) dispatch(['set-ui-value', { key: valueKey, value: target.value }] as AppEvent)
          onChange?.(target.value)
        }}
      />
      {description && <FieldDescription id={`${id}-description`}>{description}</FieldDescription>}
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </Field>
  )
})
