/*
 * Lists the voices of the current provider for one target, a character or the narrator, with
 * search and filters above. The target comes from `voice-target`, the filter is local, and
 * pressing a row's check button sends `assign-voice` for that target. The new voice then comes
 * back through the subscriptions, which is what moves the "Selected" mark.
 */
import { event, view } from '#page/core'
import { cn, UiKitButton, UiSearchField } from '#page/kit'
import { aboutVoice, filteredVoices } from './filter'
import { VoiceFilters } from './filters'
import { PreviewButton } from './preview-button'
import { useVoiceFilter } from './use-voice-filter'

/** In the panel: another voice for whoever is heard. */
export const VoicePicker = view('table-read/voices-picker', (_props, context) => {
  const { subscribe, translate } = context
  // No name means the narrator, and the same undefined `name` goes on to `assign-voice`, which
  // reads it in the same way.
  const { name } = subscribe('voice-target') ?? {}
  // Until the library is loaded this is an empty list, so the panel shows its search field and
  // disabled filters.
  const voices = subscribe('provider-voices') ?? []
  const role = subscribe('voice-roles').find((each) => each.name === name)
  // A character whose name matches no role has no current voice; it must not fall back to the
  // narrator's.
  const current = name ? role?.voiceId : subscribe('voice-casting')?.narrator
  const [filter, setFilter] = useVoiceFilter(context, voices)
  const isCurrent = ({ voiceId }: { voiceId: string }) => voiceId === current
  // The current voice is drawn first and the others keep their order: A, B, C with C in use
  // becomes C, A, B. It is missing from the list if the filter excludes it.
  const shown = filteredVoices(voices, filter)
  return (
    <>
      <UiSearchField
        autoFocus
        placeholder={translate('voices.search-short', 'Search voices...')}
        value={filter.query}
        onChange={(text) => setFilter({ ...filter, query: String(text ?? '') })}
      />
      <VoiceFilters voices={voices} filter={filter} onChange={setFilter} />
      <ul className="tw:-mx-2 tw:grid tw:gap-0.5">
        {[...shown.filter(isCurrent), ...shown.filter((voice) => !isCurrent(voice))].map((voice) => (
          <li
            key={voice.voiceId}
            className={cn(
              'tw:flex tw:items-center tw:gap-1 tw:rounded-lg tw:px-2 tw:py-1.5',
              isCurrent(voice) && 'tw:bg-light-ui-off',
            )}
          >
            <PreviewButton voiceId={voice.voiceId} name={voice.name} />
            <span className="tw:min-w-0 tw:flex-1">
              <span className="tw:block tw:truncate tw:font-medium">{voice.name}</span>
              <span className="tw:line-clamp-2 tw:text-xs tw:text-muted-foreground">{aboutVoice(voice)}</span>
            </span>
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/check"
              disabled={!subscribe('can-edit-topic?')}
              {...(isCurrent(voice)
                ? { label: translate('voices.selected', 'Selected'), pressed: true }
                : { tooltip: translate('voices.select', 'Select %1', [voice.name]) })}
              event={event('assign-voice', { voiceId: voice.voiceId, name })}
            />
          </li>
        ))}
      </ul>
    </>
  )
})
