/*
 * Shows the provider's voices as a searchable column in which one can be given to the selected
 * role or to the narrator. The filter and the "Unused" toggle narrow the list, while the roles and
 * the narrator tell who uses each voice already. A row's button dispatches `assign-voice` and
 * changes nothing here itself: the new state comes back through the props.
 */
import { useState } from 'react'
import { event, view } from '#page/core'
import { LoadingDots, UiRetry, UiSearchField } from '#page/kit'
import { narratorId, rowIdOf } from './character-row'
import { type CastProps, ClearButton, Column, columnList } from './column'
import { filteredVoices, noFilter } from './filter'
import { VoiceFilters } from './filters'
import { useVoiceFilter } from './use-voice-filter'
import { VoiceRow } from './voice-row'

/** All voices of the provider, to be listened to and given. */
export const Voices = view<CastProps>('table-read/voices-voices', (props, context) => {
  const { roles, voices, narrator, usual, selected } = props
  const { subscribe, dispatch, translate } = context
  const [filter, setFilter] = useVoiceFilter(context, voices ?? [])
  const [added, setAdded] = useState<readonly string[]>([])
  const [onlyUnused, setOnlyUnused] = useState(false)
  // Voice id to the names of those heard with it. Two roles on one voice give one entry with two
  // names, and whoever has no voice is left out.
  const users = new Map<string, string[]>()
  const use = (voiceId: string | undefined, name: string) =>
    voiceId && users.set(voiceId, [...(users.get(voiceId) ?? []), name])
  // The narrator falls back on the usual voice, so that voice counts as used even when none was
  // chosen for the narrator. The narrator is entered first and so leads the names of a shared
  // voice.
  use((narrator ?? usual)?.voiceId, translate('table-read.narrator', 'Narrator'))
  for (const { voiceId, name } of roles) use(voiceId, name)
  const shown = filteredVoices(voices ?? [], filter).filter(({ voiceId }) => !onlyUnused || !users.has(voiceId))
  // Stays undefined when no role's row is selected; `assign-voice` then goes out with `name`
  // undefined.
  const role = roles.find((each) => rowIdOf(each) === selected)
  const chosen = selected === narratorId ? (narrator ?? usual)?.voiceId : role?.voiceId
  // Without this right the rows get no `onGive`, but are still listed.
  const canGive = subscribe('can-edit-topic?')
  return (
    <Column
      title={translate('table-read.voices', 'Voices')}
      count={shown.length}
      toggle={{ label: translate('voices.unused-only', 'Unused'), checked: onlyUnused, onChange: setOnlyUnused }}
    >
      <div className="tw:flex tw:items-center tw:gap-1">
        <UiSearchField
          className="tw:flex-1"
          placeholder={translate('voices.search', 'Search voices')}
          value={filter.query}
          onChange={(text) => setFilter({ ...filter, query: String(text ?? '') })}
        />
        <ClearButton
          isOn={filter.query !== '' || Object.values(filter.labels).some(Boolean) || onlyUnused}
          onClear={() => {
            // The toggle is not part of the filter, so both have to be reset for the full list to
            // return.
            setFilter(noFilter)
            setOnlyUnused(false)
          }}
        />
      </div>
      <VoiceFilters voices={voices ?? []} filter={filter} onChange={setFilter} added={added} onAdd={setAdded} />
      {voices?.length === 0 || subscribe('voice-library-failed?') ? (
        <UiRetry
          text={translate('voices.failed', 'Voices could not be loaded.')}
          onRetry={() => dispatch(event('load-voices', { again: true }))}
        />
      ) : !voices ? (
        <LoadingDots size={20} />
      ) : shown.length === 0 ? (
        <p className="tw:text-muted-foreground">
          {translate('voices.none', 'No voices match. Try fewer tags or clear filters.')}
        </p>
      ) : (
        <ul className={columnList}>
          {shown.map((voice) => (
            <VoiceRow
              key={voice.voiceId}
              voice={voice}
              usedBy={users.get(voice.voiceId) ?? []}
              isChosen={voice.voiceId === chosen}
              onGive={
                canGive
                  ? () => dispatch(event('assign-voice', { voiceId: voice.voiceId, name: role?.name }))
                  : undefined
              }
            />
          ))}
        </ul>
      )}
    </Column>
  )
})
