/*
 * Draws a radio group with a label and an optional description per item. The choice can be held by
 * the caller, by a UI value named with `valueKey`, or by both. A change is written to the UI
 * value, if there is one, and then reported to `onChange`.
 */
import { Radio } from '@base-ui/react/radio'
import { RadioGroup } from '@base-ui/react/radio-group'
import { type ReactNode, useId } from 'react'
import { event, type ParamsOf, type UiKey, view } from '#page/core'
import { cn } from '../class-names'
import { FieldContent, FieldDescription, FieldLabel } from '../parts/field'

export interface UiRadioGroupProps {
  /** The UI value that holds the choice. */
  valueKey?: UiKey
  /**
   * Wins over the stored UI value when both are given.
   */
  value?: string
  /** Shown as chosen while there is no value. */
  defaultValue?: string
  onChange?: (value: string) => void
  /**
   * Each `value` must be unique in the group, since it serves as the React key and as part of the
   * element ids.
   */
  items: readonly { value: string; label: ReactNode; description?: ReactNode; disabled?: boolean }[]
  'aria-label'?: string
  'aria-labelledby'?: string
  className?: string
}

/** One of several that need a line each. */
export const UiRadioGroup = view<UiRadioGroupProps>('kit/ui-radio-group', (props, context) => {
  const { valueKey, value, defaultValue, onChange, items, className, ...rest } = props
  // Keeps ids apart when several groups share item values. With the prefix "x", the item "pdf"
  // gets the id "x-pdf", which its label points to, and "x-pdf-description" for its description.
  const id = useId()
  const stored = valueKey === undefined ? undefined : context.subscribe('ui-value', valueKey as never)
  // The order is `value`, stored value, `defaultValue`, then null. Null means that nothing is
  // chosen, whereas undefined would leave the group uncontrolled. The default is display only and
  // isn't stored until somebody picks it.
  return (
    <RadioGroup
      value={value ?? (stored as string | undefined) ?? defaultValue ?? null}
      onValueChange={(next) => {
        if (valueKey !== undefined)
          context.dispatch(event('set-ui-value', { key: valueKey, value: next } as ParamsOf<'set-ui-value'>))
        onChange?.(next as string)
      }}
      className={cn('tw:flex tw:flex-col tw:gap-3', className)}
      {...rest}
    >
      {items.map((item) => (
        <div key={item.value} className="tw:group tw:flex tw:gap-2.5" data-disabled={item.disabled}>
          <Radio.Root
            value={item.value}
            id={`${id}-${item.value}`}
            disabled={item.disabled ?? false}
            aria-describedby={item.description ? `${id}-${item.value}-description` : undefined}
            className="tw:finger tw:mt-0.5 tw:grid tw:size-4 tw:shrink-0 tw:place-items-center tw:rounded-full tw:bg-page tw:inset-ring tw:inset-ring-input tw:transition-colors tw:data-checked:bg-primary tw:data-checked:inset-ring-transparent tw:data-disabled:opacity-50"
          >
            <Radio.Indicator className="tw:size-1.5 tw:rounded-full tw:bg-primary-foreground" />
          </Radio.Root>
          <FieldContent>
            <FieldLabel
              htmlFor={`${id}-${item.value}`}
              className={cn(item.description === undefined && 'tw:font-normal')}
            >
              {item.label}
            </FieldLabel>
            {item.description && (
              <FieldDescription id={`${id}-${item.value}-description`}>{item.description}</FieldDescription>
            )}
          </FieldContent>
        </div>
      ))}
    </RadioGroup>
  )
})
