import { type ReactNode, useId, useRef } from 'react'
import type { Day } from '#domain/ids'
import { event, setting, view } from '#page/core'
import { UiTextField } from '../fields/text-field'
import { UiAnchoredPopover } from '../popover/popover'
import { dayAt, formatDay } from './day'
import { UiDayPicker, type UiDayPickerProps } from './day-picker'

interface UiDateFieldProps extends Pick<UiDayPickerProps, 'disabled' | 'modifiers' | 'defaultMonth'> {
  value: Day | undefined
  onChange: (day: Day | undefined) => void
  label?: ReactNode
  off?: boolean
  'aria-label'?: string
  className?: string
}

/** A day in a field, with a month to choose it from. */
export const UiDateField = view<UiDateFieldProps>('kit/ui-date-field', (props, context) => {
  const { value, onChange, label, off = false, className, 'aria-label': name, ...picker } = props
  const { dispatch, subscribe } = context
  const timeZone = subscribe('user-setting', setting('timeZone'))
  const key = ['date-popover', useId()]
  const anchor = useRef<HTMLDivElement>(null)
  const open = () => dispatch(event('open-ui-flag', { key }))
  const close = () => dispatch(event('close-ui-flag', { key }))
  return (
    <div ref={anchor} className={className}>
      <UiTextField
        readOnly
        disabled={off}
        label={label}
        aria-label={name}
        aria-haspopup="dialog"
        icon="phosphor/calendar-blank"
        // Nobody types it.
        className="tw:[&_input]:font-ui tw:[&_input]:text-sm tw:[&_input]:tracking-normal"
        value={value === undefined ? '' : formatDay(value)}
        placeholder={formatDay(dayAt(Date.now(), timeZone))}
        onClick={open}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' && event.key !== ' ' && event.key !== 'ArrowDown') return
          event.preventDefault()
          open()
        }}
      />
      <UiAnchoredPopover
        open={key}
        anchor={anchor}
        initialFocus={false}
        // It closes slowly: whoever is in another field by then stays there.
        finalFocus={() =>
          document.activeElement?.matches('body, [data-closed] *') === true && anchor.current?.querySelector('input')
        }
        aria-label={name ?? (typeof label === 'string' ? label : '')}
      >
        <UiDayPicker
          {...picker}
          autoFocus
          selected={value}
          onSelect={(day) => {
            onChange(day)
            if (day !== undefined) close()
          }}
        />
      </UiAnchoredPopover>
    </div>
  )
})
