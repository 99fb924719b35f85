/*
 * Edits a duration in minutes through two boxes, one for hours and one for minutes. Both are drawn
 * from the single total in the value property, and typing or an arrow key makes a new total, which
 * is clamped and reported. The owner has to pass it back for the boxes to follow. Leaving the
 * group as a whole, after a change, reports the value once more.
 */
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react'
import { event, type ParamsOf, type UiKey, view } from '#page/core'
import { cn } from '../class-names'
import { Field, FieldLabel, typedText } from '../parts/field'
import { InputGroup } from '../parts/input-group'

export interface UiDurationFieldProps {
  /** Whole minutes. */
  value: number | undefined
  /**
   * Changes are written there but not read back: what is shown comes from the value property.
   */
  valueKey?: UiKey
  onChange?: (minutes: number | undefined) => void
  /** When the keyboard leaves the whole field. */
  onBlur?: (minutes: number | undefined) => void
  label?: ReactNode
  /** The longest duration, in minutes. */
  max?: number
  disabled?: boolean
  className?: string
}

const twoDigits = (value: number) => String(value).padStart(2, '0')
/**
 * The last two digits count. After a first 0 the box shows 00, so a following 1 makes 001, which
 * is read as 01. An empty box gives 0.
 */
const digits = (text: string) => Number(text.replace(/\D/g, '').slice(-2) || 0)

/** Hours and minutes, each in a box of its own. */
export const UiDurationField = view<UiDurationFieldProps>('kit/ui-duration-field', (props, context) => {
  const { value, valueKey, onChange, onBlur, label, max = 24 * 60 - 1, disabled, className } = props
  const id = useId()
  const group = useRef<HTMLDivElement>(null)
  const [changed, setChanged] = useState(false)
  /** Digits since the box was entered: after two hours come minutes, so that 0130 can be typed at one go. */
  const typedDigits = useRef(0)
  // Undefined means cleared and is passed on as it is. With the default limit of 1439, an hour
  // added to 23:59 makes 1499 and is cut to 1439.
  const set = (minutes: number | undefined) => {
    const next = minutes === undefined ? undefined : Math.max(0, Math.min(max, minutes))
    setChanged(true)
    if (valueKey !== undefined)
      context.dispatch(event('set-ui-value', { key: valueKey, value: next } as ParamsOf<'set-ui-value'>))
    onChange?.(next)
  }
  const total = value ?? 0
  const hours = Math.trunc(total / 60)
  const minutes = total % 60
  // Here each is the arrow key's step in minutes, 60 or 1, and update turns the typed number into
  // a new total that keeps the other box's part.
  const box = (name: string, shown: number, each: number, update: (typed: number) => number, boxId?: string) => (
    <input
      id={boxId}
      inputMode="numeric"
      aria-label={name}
      disabled={disabled}
      data-slot="input-group-control"
      className={cn(typedText, 'tw:w-5 tw:bg-transparent tw:text-center tw:outline-none')}
      value={value === undefined ? '' : twoDigits(shown)}
      placeholder="00"
      onFocus={({ target }) => {
        typedDigits.current = 0
        target.select()
      }}
      onChange={({ target, nativeEvent }) => {
        // With 30 in the minutes, typing 2 as hours gives 150. Minutes above 59 become 59 and
        // don't carry over.
        const next = update(digits(target.value))
        const deleted = (nativeEvent as InputEvent).inputType?.startsWith('delete')
        // Deleting clears the field when the whole total is 0; emptying the hours of 01:30 leaves
        // 30 minutes.
        set(deleted && next === 0 ? undefined : next)
        if (!deleted && ++typedDigits.current === 2)
          group.current?.querySelector<HTMLElement>('input:last-of-type')?.focus()
      }}
      onKeyDown={(event: KeyboardEvent) => {
        // Steps go by the total, so one minute down from 01:00 is 00:59. Other keys keep their
        // usual work.
        const step = { ArrowUp: each, ArrowDown: -each }[event.key]
        if (step === undefined) return
        event.preventDefault()
        set(total + step)
      }}
    />
  )
  return (
    <Field className={className} data-disabled={disabled}>
      {label && (
        <FieldLabel id={`${id}-label`} htmlFor={id}>
          {label}
        </FieldLabel>
      )}
      <InputGroup
        ref={group}
        aria-labelledby={label ? `${id}-label` : undefined}
        className="tw:w-fit tw:gap-0.5 tw:px-2.5"
        onBlur={({ relatedTarget }) => {
          // Moving between the two boxes is no leaving, and without a change there is nothing to
          // report.
          if (group.current?.contains(relatedTarget as Node | null) || !changed) return
          setChanged(false)
          onBlur?.(value)
        }}
      >
        {box(context.translate('duration.hours', 'Hours'), hours, 60, (typed) => typed * 60 + minutes, id)}
        <span aria-hidden>:</span>
        {box(context.translate('duration.minutes', 'Minutes'), minutes, 1, (typed) => hours * 60 + Math.min(59, typed))}
      </InputGroup>
    </Field>
  )
})
