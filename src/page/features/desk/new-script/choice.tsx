import { view } from '#page/core'
import { UiSelect } from '#page/kit'

interface ChoiceProps {
  id: string
  label: string
  value: string | undefined
  options: readonly { id: string; name: string }[]
  onChange: (value: string | undefined) => void
}

/** One of the writer's templates or projects, or none. */
export const Choice = view<ChoiceProps>('desk/choice', (props, { translate }) => (
  <div className="tw:flex tw:items-center tw:justify-between tw:gap-4">
    <label htmlFor={props.id} className="tw:font-medium">
      {props.label}
    </label>
    <UiSelect
      id={props.id}
      value={props.value}
      blank={{ label: translate('new-script.none', 'None'), onClick: () => props.onChange(undefined) }}
      options={props.options.map(({ id, name }) => ({ value: id, label: name, written: true }))}
      onChange={props.onChange}
      align="end"
    />
  </div>
))
