/*
 * Draws a labelled text box whose text can live with the caller, in the UI values or in the
 * element itself. Text comes in from `value` or from what is stored under `valueKey`, passes
 * through `useOwnText` and is drawn as `own.shown`; each change goes out to the stored value, then
 * to `onChange`, then to `own.heard`. Beside that, an observer reports the height of the box, and
 * `press` sees each key before the caller's `onKeyDown` does.
 */
import { type ComponentProps, type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import { event, type ParamsOf, type UiKey, view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { Field, FieldDescription, FieldError, FieldLabel, fieldBox, typedText } from '../parts/field'
import { parseShortcut, shortcutMatches } from '../shortcut/shortcut'
import { useOwnText } from './own-text'

const Textarea = ({ className, ...props }: ComponentProps<'textarea'>) => (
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
  /**
   * Changes are written here even when `value` is given too, though `value` then decides what is
   * shown.
   */
  valueKey?: UiKey
  /**
   * Merely passing this prop makes the box controlled: `undefined` falls back to the stored text,
   * or to an empty box.
   */
  value?: string
  /**
   * Counts only where neither `value` nor `valueKey` is passed, and React reads it just once, on
   * mount.
   */
  initialValue?: string
  onChange?: (text: string) => void
  /** The UI value that its height in pixels is written to, each time that it grows or shrinks. */
  heightKey?: UiKey
  /** What a combination such as 'M-Enter' does while the caret is in the box. */
  keys?: Readonly<Record<string, Events | ((element: HTMLTextAreaElement) => void)>>
  className?: string
}

/** A box to type into; it grows with its text unless `rows` fixes its height. */
export const UiTextarea = view<UiTextareaProps>('kit/ui-textarea', (props, context) => {
  const { label, description, error, valueKey, value, initialValue, onChange, keys = {}, ...more } = props
  const { heightKey, className, ...rest } = more
  const { dispatch, subscribe } = context
  const ownId = useId()
  const id = rest.id ?? ownId
  const stored = valueKey === undefined ? undefined : subscribe('ui-value', valueKey as never)
  const own = useOwnText(value ?? (stored as string | undefined) ?? '')
  // Missing parts are filtered out below: with id `note` and only an error, the box is described
  // by `note-error`.
  const ids = [description && `${id}-description`, error && `${id}-error`, rest['aria-describedby']]

  const box = useRef<HTMLTextAreaElement>(null)
  // Compared as a string, so a key that is built anew on each draw but says the same doesn't
  // reconnect the observer.
  const heightPath = JSON.stringify(heightKey)
  useLayoutEffect(() => {
    const element = box.current
    if (!element || heightPath === undefined) return
    // No element is -1 high, so the first observation is always reported.
    let known = -1
    const observer = new ResizeObserver(() => {
      // The observer also fires when only the width changes.
      if (element.offsetHeight === known) return
      known = element.offsetHeight
      dispatch(event('set-ui-value', { key: JSON.parse(heightPath), value: known } as ParamsOf<'set-ui-value'>))
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [heightPath, dispatch])

  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    const found = Object.entries(keys).find(([combination]) => shortcutMatches(parseShortcut(combination), event))
    // The caller's own handler runs only for keys that match no combination; of several matches
    // the first entry wins.
    if (!found) return rest.onKeyDown?.(event)
    // Without this, a combination with Enter could also break the line.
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
        ref={box}
        id={id}
        data-autofocus={rest.autoFocus || undefined}
        aria-invalid={error ? true : undefined}
        aria-describedby={ids.filter(Boolean).join(' ') || undefined}
        className={cn(rest.rows !== undefined && 'tw:field-sizing-fixed tw:min-h-0', className)}
        {...('value' in props || valueKey !== undefined ? { value: own.shown } : { defaultValue: initialValue })}
        onKeyDown={press}
        onChange={({ target }) => {
          if (valueKey !== undefined)
            dispatch(event('set-ui-value', { key: valueKey, value: target.value } as ParamsOf<'set-ui-value'>))
          onChange?.(target.value)
          own.heard(target.value)
        }}
      />
      {description && <FieldDescription id={`${id}-description`}>{description}</FieldDescription>}
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </Field>
  )
})
