/*
 * Draws a labelled set of checkboxes from a list of options and a set of ticked keys. It keeps no
 * state: a press goes to the owner as key and new value, and the boxes change when the owner
 * passes another set.
 */
import type { ReactNode } from 'react'
import { FieldDescription, FieldGroup, FieldLegend, FieldSet } from '../parts/field'
import { UiCheckbox } from './checkbox'

interface UiCheckboxGroupProps<K extends string> {
  legend: ReactNode
  description?: ReactNode
  /**
   * The legend stays in the page for screen readers and is hidden from sight.
   */
  hideLegend?: boolean
  options: readonly { key: K; label: ReactNode; description?: ReactNode; disabled?: boolean }[]
  checked: ReadonlySet<K>
  /**
   * With a in the set, pressing its box calls this with a and false.
   */
  onChange: (key: K, checked: boolean) => void
  className?: string
}

/** A setting of which several choices can be on. */
export function UiCheckboxGroup<K extends string>(props: UiCheckboxGroupProps<K>) {
  const { legend, description, hideLegend = false, options, checked, onChange, className } = props
  return (
    <FieldSet>
      <FieldLegend variant="label" className={hideLegend ? 'tw:sr-only' : undefined}>
        {legend}
      </FieldLegend>
      {description && <FieldDescription>{description}</FieldDescription>}
      <FieldGroup data-slot="checkbox-group" className={className}>
        {options.map(({ key, ...option }) => (
          <UiCheckbox key={key} {...option} checked={checked.has(key)} onChange={(next) => onChange(key, next)} />
        ))}
      </FieldGroup>
    </FieldSet>
  )
}
