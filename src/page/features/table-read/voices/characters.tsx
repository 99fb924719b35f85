/*
 * Shows the narrator and the characters as rows that can be searched, filtered, selected and given
 * a voice by dragging. The cast and the selection come from the parent; the search text, the
 * filter and the row last given a voice are kept here. A drop marks the row, selects it and sends
 * assign-voice, and the new voice then comes back through the props.
 */
import { useState } from 'react'
import { event, view } from '#page/core'
import { dropArea, UiKitButton, UiSearchField } from '#page/kit'
import { CharacterRow, narratorId, rowIdOf } from './character-row'
import { type CastProps, ClearButton, Column, columnList } from './column'

/** Everybody who is heard. They take the voices that are dragged there. */
export const Characters = view<CastProps>('table-read/voices-characters', (props, context) => {
  const { roles, voices, narrator, usual, selected, onSelect } = props
  const { subscribe, dispatch, translate } = context
  const [query, setQuery] = useState('')
  const [onlyMissing, setOnlyMissing] = useState(false)
  /** Whoever was just given a voice stays in sight. */
  const [latest, setLatest] = useState<string>()
  const words = query.trim().toLowerCase()
  const narratorName = translate('table-read.narrator', 'Narrator')
  // An empty search matches everybody. With the filter on, rows that have a voice are hidden
  // except the latest one, which would otherwise vanish at the moment of the drop. Giving a voice
  // to the next row lets the one before go.
  const isShown = (name: string, rowId: string, isGiven: boolean) =>
    name.toLowerCase().includes(words) && (!onlyMissing || !isGiven || rowId === latest)
  const shown = roles.filter((role) => isShown(role.name, rowIdOf(role), role.voiceId !== undefined))
  const hasNarrator = isShown(narratorName, narratorId, narrator !== undefined)
  const give = (rowId: string, voiceId: string) => {
    // The narrator's row matches no role, so the name stays undefined, and that is how
    // assign-voice is told that the narrator is meant.
    const role = roles.find((each) => rowIdOf(each) === rowId)
    setLatest(rowId)
    onSelect(rowId)
    dispatch(event('assign-voice', { voiceId, name: role?.name }))
  }
  // The narrator is not counted here, since the usual voice can speak for it. Without characters
  // this is true, and the button for assigning voices is off.
  const isComplete = roles.every(({ voiceId }) => voiceId)
  // The count includes the narrator and ignores the filters. Just the narrator gets a usual voice;
  // a character whose voiceId is not among the loaded voices gets no voice here and shows its
  // other text.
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
            // The button is on if either filter is set, so both are reset together.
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
        )}{' '}
        <UiKitButton
          variant="link"
          className="tw:text-xs"
          label={translate('voices.cards-help', 'How do I use character element cards?')}
          event={event('open-url', { url: '/help/character-cards' })}
        />
      </p>
      <ul
        className={columnList}
        ref={dropArea({
          takes: ['voice'],
          rows: 'voice-role',
          // A voice lands on a row and not between two, since the order of the rows means nothing
          // here.
          sides: () => ['inside'],
          // The first dragged id counts. A drop that hits no row has no rowId and changes nothing.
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
