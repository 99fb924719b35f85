import { type ReactNode, useState } from 'react'
import { voicesFor } from '#domain/table-read'
import { event, view } from '#page/core'
import {
  DialogFooter,
  DialogTitle,
  dropArea,
  LoadingDots,
  ModalHost,
  UiCheckbox,
  UiKitButton,
  UiRetry,
  UiSearchField,
} from '#page/kit'
import type { Voice } from '#protocol'
import { CharacterRow, narratorId, rowIdOf } from './character-rows'
import { filteredVoices, noFilter } from './filter'
import { VoiceFilters } from './filters'
import { providerName } from './provider'
import type { VoiceRole } from './types'
import { useScriptLanguage } from './use-script-language'
import { useVoiceFilter } from './use-voice-filter'
import { VoiceRow } from './voice-row'

const titleId = 'voice-assignment-title'

interface ColumnProps {
  title: string
  count: number
  toggle: { label: string; checked: boolean; onChange: (checked: boolean) => void }
  children: ReactNode
}

const Column = ({ title, count, toggle, children }: ColumnProps) => (
  <section aria-label={title} className="tw:flex tw:min-h-0 tw:flex-col tw:gap-2">
    <header className="tw:flex tw:h-7 tw:items-center tw:justify-between">
      <h3 className="tw:flex-1 tw:font-semibold">
        {title} <span className="tw:font-normal tw:text-faint-foreground tw:tabular-nums">{count}</span>
      </h3>
      <div>
        <UiCheckbox {...toggle} />
      </div>
    </header>
    {children}
  </section>
)

const list = 'tw:-mx-2 tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:p-0.5'

/** Clears what a column is searched and filtered by. */
const ClearButton = view<{ isOn: boolean; onClear: () => void }>(
  'table-read/voices-clear-button',
  ({ isOn, onClear }, { translate }) => (
    <UiKitButton
      variant="quiet"
      icon="phosphor/x-circle"
      disabled={!isOn}
      tooltip={translate('voices.clear-filters', 'Clear filters')}
      onClick={onClear}
    />
  ),
)

interface CastProps {
  roles: readonly VoiceRole[]
  voices: readonly Voice[] | undefined
  narrator: Voice | undefined
  /** Heard where nobody has chosen another narrator. */
  usual: Voice | undefined
  selected: string
  onSelect: (rowId: string) => void
}

const Characters = view<CastProps>('table-read/voices-characters', (props, context) => {
  const { roles, voices, narrator, usual, selected, onSelect } = props
  const { subscribe, dispatch, translate } = context
  const [query, setQuery] = useState('')
  const [onlyMissing, setOnlyMissing] = useState(false)
  /** Whoever was just given a voice stays in sight. */
  const [latest, setLatest] = useState<string>()
  const words = query.trim().toLowerCase()
  const narratorName = translate('table-read.narrator', 'Narrator')
  const isShown = (name: string, rowId: string, isGiven: boolean) =>
    name.toLowerCase().includes(words) && (!onlyMissing || !isGiven || rowId === latest)
  const shown = roles.filter((role) => isShown(role.name, rowIdOf(role), role.voiceId !== undefined))
  const hasNarrator = isShown(narratorName, narratorId, narrator !== undefined)
  const give = (rowId: string, voiceId: string) => {
    const role = roles.find((each) => rowIdOf(each) === rowId)
    setLatest(rowId)
    onSelect(rowId)
    dispatch(event('assign-voice', { voiceId, name: role?.name }))
  }
  const isComplete = roles.every(({ voiceId }) => voiceId)
  return (
    <Column
      title={translate('voices.characters', 'Characters')}
      count={roles.length + 1}
      toggle={{
        label: translate('voices.unassigned-only', 'Unassigned'),
        checked: onlyMissing,
        onChange: setOnlyMissing,
      }}
    >
      <div className="tw:flex tw:items-center tw:gap-1">
        <UiSearchField
          className="tw:flex-1"
          placeholder={translate('voices.search-characters', 'Search characters')}
          value={query}
          onChange={(text) => setQuery(String(text ?? ''))}
        />
        <ClearButton
          isOn={query !== '' || onlyMissing}
          onClear={() => {
            setQuery('')
            setOnlyMissing(false)
          }}
        />
        <UiKitButton
          variant="outline"
          label={translate('voices.auto-assign', 'Auto-assign missing')}
          disabled={isComplete || !voices || !subscribe('can-edit-topic?')}
          event={event('auto-assign-voices')}
        />
      </div>
      <p className="tw:text-xs tw:text-faint-foreground">
        {translate(
          'voices.based-on',
          "Voices are assigned based on each character's description in their character element card.",
        )}
      </p>
      <ul
        className={list}
        ref={dropArea({
          takes: ['voice'],
          rows: 'voice-role',
          sides: () => ['inside'],
          drop: ({ ids: [voiceId] }, { rowId }) => rowId && voiceId && give(rowId, voiceId),
        })}
      >
        {hasNarrator && (
          <CharacterRow
            voice={narrator}
            usual={usual}
            isSelected={selected === narratorId}
            onSelect={() => onSelect(narratorId)}
          />
        )}
        {shown.map((role) => (
          <CharacterRow
            key={rowIdOf(role)}
            role={role}
            voice={voices?.find(({ voiceId }) => voiceId === role.voiceId)}
            isSelected={selected === rowIdOf(role)}
            onSelect={() => onSelect(rowIdOf(role))}
          />
        ))}
        {!hasNarrator && shown.length === 0 && (
          <li className="tw:p-2 tw:text-muted-foreground">
            {translate('voices.no-characters', 'No characters match. Clear filters to see everyone.')}
          </li>
        )}
      </ul>
    </Column>
  )
})

const Voices = view<CastProps>('table-read/voices-voices', (props, context) => {
  const { roles, voices, narrator, usual, selected } = props
  const { subscribe, dispatch, translate } = context
  const [filter, setFilter] = useVoiceFilter(context, voices ?? [])
  const [added, setAdded] = useState<readonly string[]>([])
  const [onlyUnused, setOnlyUnused] = useState(false)
  const users = new Map<string, string[]>()
  const use = (voiceId: string | undefined, name: string) =>
    voiceId && users.set(voiceId, [...(users.get(voiceId) ?? []), name])
  use((narrator ?? usual)?.voiceId, translate('table-read.narrator', 'Narrator'))
  for (const { voiceId, name } of roles) use(voiceId, name)
  const shown = filteredVoices(voices ?? [], filter).filter(({ voiceId }) => !onlyUnused || !users.has(voiceId))
  const role = roles.find((each) => rowIdOf(each) === selected)
  const chosen = selected === narratorId ? (narrator ?? usual)?.voiceId : role?.voiceId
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
        <ul className={list}>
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

const Content = view('table-read/voices-dialog-content', (_props, context) => {
  const { subscribe, translate } = context
  const roles = subscribe('voice-roles')
  const voices = subscribe('provider-voices')
  const { narrator: narratorVoice } = subscribe('voice-casting') ?? {}
  const language = useScriptLanguage(context)
  const [chosen, onSelect] = useState<string>()
  const selected = roles.some((role) => rowIdOf(role) === chosen) || chosen === narratorId ? chosen! : rowIdOf(roles[0])
  const cast: CastProps = {
    roles,
    voices,
    narrator: voices?.find(({ voiceId }) => voiceId === narratorVoice),
    usual: voices && voicesFor(language, voices)[0],
    selected,
    onSelect,
  }
  const selectedName =
    roles.find((role) => rowIdOf(role) === selected)?.name ?? translate('table-read.narrator', 'Narrator')
  const { next } = subscribe('voice-dialog') ?? {}
  const finish = !next
    ? translate('voices.done', 'Done')
    : next[0] === 'submit-export'
      ? translate('recording.start', 'Export table read')
      : translate('voices.start', 'Start table read')
  return (
    <div
      data-slot="dialog-content"
      className="tw:flex tw:h-[min(784px,calc(var(--visible-height,100dvh)-32px))] tw:w-full tw:max-w-240 tw:flex-col tw:overflow-hidden tw:rounded-xl tw:bg-popover tw:shadow-dialog"
    >
      <header className="tw:flex tw:h-14 tw:shrink-0 tw:items-center tw:gap-2 tw:pr-3 tw:pl-6">
        <DialogTitle id={titleId} className="tw:flex-1">
          {translate('voices.title', 'Assign table read voices')}
        </DialogTitle>
        <UiKitButton
          variant="quiet"
          size="sm"
          aria-haspopup="dialog"
          label={`${translate('table-read.provider', 'Provider')}: ${providerName(subscribe, translate)}`}
          tooltip={translate('voices.switch-provider', 'Switch provider')}
          event={event('open-modal', { modalKey: 'voice-provider' })}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('dialog.close', 'Close')}
          event={event('close-voice-dialog', {})}
        />
      </header>
      <div className="tw:grid tw:min-h-0 tw:flex-1 tw:gap-6 tw:px-6 tw:max-md:overflow-y-auto tw:md:grid-cols-2">
        <Characters {...cast} />
        <Voices {...cast} />
      </div>
      <DialogFooter className="tw:flex-nowrap tw:items-center tw:gap-4 tw:max-md:flex-wrap">
        <p role="status" className="tw:flex-1 tw:text-muted-foreground">
          {translate('voices.hint', 'Drag a voice onto a character, or click a voice to assign it to %1.', [
            selectedName,
          ])}{' '}
          {translate('voices.samples', 'Previews play voice samples from the provider.')}
        </p>
        <span role="status" className="tw:shrink-0 tw:tabular-nums">
          {translate('voices.count', '%1 of %2 characters assigned', [
            roles.filter(({ voiceId }) => voiceId).length,
            roles.length,
          ])}
        </span>
        <UiKitButton label={finish} event={event('close-voice-dialog', { goesOn: true })} />
      </DialogFooter>
    </div>
  )
})

/** Everybody who speaks, and all voices that they could have. */
export const VoiceDialog = view('table-read/voices-dialog', (_props, { subscribe }) => {
  const isOpen = subscribe('voice-dialog') !== undefined
  return (
    <ModalHost open={isOpen} closeEvent={event('close-voice-dialog', {})} aria-labelledby={titleId}>
      {isOpen && <Content />}
    </ModalHost>
  )
})
