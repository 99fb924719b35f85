/*
 * Shows a dropdown for each label key by which voices can be narrowed, with the values found among
 * the given voices. It keeps no state: a choice goes up through `onChange` as a whole new filter,
 * and extra keys go up through `onAdd`. The caller must hand both back for the change to be seen.
 */
import { view } from '#page/core'
import { cn, UiDropdown, UiKitButton } from '#page/kit'
import type { Voice } from '#protocol'
import { filterName, filterOptions, usualFilters, type VoiceFilter, valueLabel } from './filter'

interface VoiceFiltersProps {
  voices: readonly Voice[]
  filter: VoiceFilter
  onChange: (filter: VoiceFilter) => void
  /** Keys beside the usual ones. */
  added?: readonly string[]
  /**
   * Without it the set of keys is fixed: neither the button that adds a filter nor those that
   * remove one are drawn.
   */
  onAdd?: (added: readonly string[]) => void
}

/** What the voices are to be like. */
export const VoiceFilters = view<VoiceFiltersProps>('table-read/voices-filters', (props, { translate }) => {
  const { voices, filter, onChange, added = [], onAdd } = props
  // Taken from `voices` as given, without applying `filter`, so choosing a gender doesn't shorten
  // the list of accents.
  const options = filterOptions(voices)
  // The usual keys keep their place even if no voice has them; their dropdown is then disabled.
  const shown = [...usualFilters, ...added]
  const others = [...options.keys()].filter((key) => !shown.includes(key)).sort()
  // Choosing "All" stores `undefined` under the key instead of removing it. `filteredVoices` skips
  // such entries, so `{ gender: undefined }` lets every gender through.
  const choose = (key: string, value: string | undefined) =>
    onChange({ ...filter, labels: { ...filter.labels, [key]: value } })
  return (
    <div className="tw:flex tw:flex-wrap tw:items-center tw:gap-1">
      {shown.map((key) => (
        <span key={key} className="tw:flex tw:items-center">
          <UiDropdown
            variant="outline"
            size="sm"
            caret
            className={cn(filter.labels[key] && 'tw:inset-ring-2 tw:inset-ring-mark')}
            aria-label={filterName(key)}
            label={filter.labels[key] ? valueLabel(key, filter.labels[key]) : filterName(key)}
            disabled={!options.has(key)}
            items={[undefined, ...(options.get(key) ?? [])].map((value) => ({
              label: value ? valueLabel(key, value) : translate('voices.all', 'All'),
              checked: filter.labels[key] === value,
              radio: true,
              onClick: () => choose(key, value),
            }))}
          />
          {added.includes(key) && onAdd && (
            <UiKitButton
              variant="quiet"
              size="xs"
              icon="phosphor/x"
              tooltip={translate('voices.remove-filter', 'Remove filter')}
              onClick={() => {
                // The value has to go along with the dropdown, or a filter that is no longer
                // visible would still narrow the list.
                choose(key, undefined)
                onAdd(added.filter((each) => each !== key))
              }}
            />
          )}
        </span>
      ))}
      {onAdd && (
        <UiDropdown
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          label={translate('voices.add-filter', 'Add filter')}
          disabled={others.length === 0}
          items={others.map((key) => ({ label: filterName(key), onClick: () => onAdd([...added, key]) }))}
        />
      )}
    </div>
  )
})
