import { Checkbox as Primitive } from '@base-ui/react/checkbox'
import { cva } from 'class-variance-authority'
import { type ComponentProps, type ReactNode, useId } from 'react'
import { view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { Field, FieldContent, FieldDescription, FieldLabel } from '../parts/field'

type CheckboxProps = Omit<ComponentProps<typeof Primitive.Root>, 'className'> & { className?: string | undefined }

const box = cva([
  'tw:group/checkbox tw:finger tw:grid tw:size-4 tw:shrink-0 tw:place-items-center tw:rounded-sm tw:bg-page tw:inset-ring tw:inset-ring-input tw:transition-colors',
  'tw:data-checked:bg-primary tw:data-checked:text-primary-foreground tw:data-checked:inset-ring-transparent',
  'tw:data-indeterminate:bg-primary tw:data-indeterminate:text-primary-foreground tw:data-indeterminate:inset-ring-transparent',
  'tw:data-disabled:opacity-50 tw:aria-invalid:inset-ring-destructive',
])

const Checkbox = ({ className, ...props }: CheckboxProps) => (
  <Primitive.Root data-slot="checkbox" className={cn(box(), className)} {...props}>
    <Primitive.Indicator className="tw:grid tw:place-items-center">
      <UiIcon icon="phosphor/check" size={12} className="tw:group-data-indeterminate/checkbox:hidden" />
      <UiIcon icon="phosphor/minus" size={12} className="tw:hidden tw:group-data-indeterminate/checkbox:block" />
    </Primitive.Indicator>
  </Primitive.Root>
)

/** Only the look of a box, for rows that are ticked as a whole. */
export const TickMark = ({ checked }: { checked: boolean }) => (
  <span aria-hidden data-checked={checked || undefined} className={box()}>
    {checked && <UiIcon icon="phosphor/check" size={12} />}
  </span>
)

export interface UiCheckboxProps {
  checked: boolean | undefined
  onChange?: (checked: boolean) => void
  event?: Events
  label?: ReactNode
  description?: ReactNode
  /** Some of what it stands for is on. */
  mixed?: boolean
  disabled?: boolean | undefined
  readOnly?: boolean
  required?: boolean
  id?: string
  name?: string
  className?: string
  'aria-label'?: string
}

/** A box to tick, with its words; pressing the words ticks it too. */
export const UiCheckbox = view<UiCheckboxProps>('kit/ui-checkbox', (props, { dispatch }) => {
  const { checked = false, onChange, event, label, description, mixed = false, className, id: givenId, ...rest } = props
  const ownId = useId()
  const id = givenId ?? ownId
  const control = (
    <Checkbox
      {...rest}
      id={id}
      checked={checked}
      indeterminate={mixed}
      aria-describedby={description ? `${id}-description` : undefined}
      className={cn(description !== undefined && 'tw:mt-0.5')}
      onCheckedChange={(next) => {
        onChange?.(next)
        dispatchAll(dispatch, event)
      }}
    />
  )
  if (label === undefined) return control
  return (
    <Field orientation="horizontal" data-disabled={rest.disabled} className={className}>
      {control}
      {description === undefined ? (
        <FieldLabel htmlFor={id} className="tw:font-normal tw:touch:min-h-11">
          {label}
        </FieldLabel>
      ) : (
        <FieldContent>
          <FieldLabel htmlFor={id}>{label}</FieldLabel>
          <FieldDescription id={`${id}-description`}>{description}</FieldDescription>
        </FieldContent>
      )}
    </Field>
  )
})
