/*
 * Lets one pick or name a department in a popover and hands the trimmed name to onChange. It saves
 * nothing itself, so the same field serves the details of a resource and the form for a new one.
 * The list is worked out on each render from the usual departments and those of resources that
 * aren't deleted.
 */
import { usualDepartments } from '#domain/schedule'
import { event, view } from '#page/core'
import { UiAutocompleter, UiKitButton, UiPopoverToggle } from '#page/kit'

interface DepartmentFieldProps {
  value: string | undefined
  disabled?: boolean
  onChange: (department: string) => void
}

/**
 * The popover toggle and close() have to use the same key, or choosing would leave the popover
 * open.
 */
const flagKey = 'department-popover'

/** One of the usual departments, one that the crew has already, or one with another name. */
export const DepartmentField = view<DepartmentFieldProps>(
  'production/department-field',
  ({ value, disabled = false, onChange }, { subscribe, dispatch, translate }) => {
    // The empty array makes flatMap skip a resource that is deleted or has no department.
    const ofCrew = subscribe('resources').flatMap(({ department, deleted }) =>
      deleted ? [] : (department?.trim() ?? []),
    )
    // A Set keeps first insertions, so the usual departments lead and a crew's "Camera" adds no
    // second entry; "camera" would, since case counts. The filter removes names that were only
    // blanks.
    const names = [...new Set([...usualDepartments, ...ofCrew])].filter(Boolean)
    const label = translate('resources.department', 'Department')
    const close = () => dispatch(event('close-ui-flag', { key: flagKey }))
    // Serves both picking a listed name and creating one, so either way the popover closes before
    // the caller hears of the choice.
    const choose = (department: string) => {
      close()
      onChange(department.trim())
    }
    return (
      <div className="tw:flex tw:flex-col tw:gap-2">
        <span className="tw:font-medium">{label}</span>
        <UiPopoverToggle
          flagKey={flagKey}
          disabled={disabled}
          aria-label={label}
          trigger={
            <UiKitButton
              id="schedule-details-department"
              variant="outline"
              caret
              disabled={disabled}
              className="tw:self-start"
              aria-label={[label, value].filter(Boolean).join(': ')}
              label={value || translate('resources.choose-department', 'Choose...')}
            />
          }
        >
          <UiAutocompleter
            items={names.map((name) => ({ id: name, label: name }))}
            labelKey="label"
            closeAfterChoosing
            {...(value && { selectedIds: new Set([value]) })}
            kindName={translate('resources.departments', 'departments')}
            createKind={translate('resources.a-department', 'department')}
            onSelect={(item) => choose(item.label)}
            onCreate={choose}
            onClose={close}
          />
        </UiPopoverToggle>
      </div>
    )
  },
)
