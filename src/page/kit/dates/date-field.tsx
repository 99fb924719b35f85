import { type KeyboardEvent, type ReactNode, useId, useRef } from 'react'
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
  const former = useRef<{ day: Day | undefined }>(undefined)
  const takeBack = (pressed: KeyboardEvent) => {
    const { key: letter, ctrlKey, metaKey, shiftKey } = pressed
    if (!(ctrlKey || metaKey) || !/^[zy]$/i.test(letter)) return
    pressed.preventDefault()
    pressed.stopPropagation()
    const isRedo = shiftKey || /y/i.test(letter)
    // On the page a choice is a step like any other; a dialog keeps to itself what is chosen there.
    if (!anchor.current?.closest('dialog')) dispatch(event(isRedo ? 'redo' : 'undo', { keepKeyboard: true }))
    else if (!isRedo && former.current) {
      onChange(former.current.day)
      former.current = undefined
    }
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys come from the field, and from the month while it closes
    <div ref={anchor} className={className} onKeyDown={takeBack}>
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
            former.current = { day: value }
            onChange(day)
            if (day !== undefined) close()
          }}
        />
      </UiAnchoredPopover>
    </div>
  )
})
