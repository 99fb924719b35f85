import { useEffect, useRef } from 'react'
import { Input } from '../parts/input-group'

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** Minutes as 'HH:mm'. */
export const timeText = (minutes: number | undefined): string =>
  minutes === undefined ? '' : `${twoDigits(Math.trunc(minutes / 60))}:${twoDigits(minutes % 60)}`

interface UiTimeFieldProps {
  /** Minutes after midnight. */
  value: number | undefined
  onChange: (minutes: number | undefined) => void
  disabled?: boolean
  id?: string
  'aria-label'?: string
  className?: string
}

/** A time of day. */
export function UiTimeField({ value, onChange, ...props }: UiTimeFieldProps) {
  const input = useRef<HTMLInputElement>(null)
  // While a time is half typed the browser has no value for it; writing one would throw the digits away.
  useEffect(() => {
    const element = input.current
    if (element && element.value !== timeText(value) && !element.validity.badInput) element.value = timeText(value)
  }, [value])
  return (
    <Input
      ref={input}
      type="time"
      defaultValue={timeText(value)}
      onChange={({ target }) => {
        const [hours, minutes] = target.value.split(':').map(Number)
        if (!target.validity.badInput) onChange(minutes === undefined ? undefined : hours! * 60 + minutes)
      }}
      {...props}
    />
  )
}
