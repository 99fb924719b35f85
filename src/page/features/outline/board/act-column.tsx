/*
 * Lays out the columns of the board: one for each act and one for beats without a place. Both draw
 * their beats as BeatCards in the order given and end with the same AddBeat button, which differs
 * only in the place it sends along. ActColumn also works out the act's label and its length, and
 * in a series bible offers to make an episode's script instead of showing the length.
 */
import type { Id } from '#domain/ids'
import type { Act } from '#domain/outline'
import { event, view } from '#page/core'
import { leaveField, UiKitButton, UiShortcutKeys, untilLeft, useTyping } from '#page/kit'
import { PageLength } from '../../workspace'
import { addBeatKey } from '../menu'
import { actLabel } from '../series'
import { BeatCard } from './beat-card'

/**
 * The place goes into the event as it is: an act's id from ActColumn, the inbox flag from
 * InboxColumn. Whoever can't edit gets no button.
 */
const AddBeat = view<{ where: { actId?: Id; inbox?: boolean } }>(
  'outline/add-beat',
  ({ where }, { subscribe, translate }) =>
    subscribe('can-edit-topic?') ? (
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/plus"
        className="tw:mt-2 tw:ml-1"
        label={translate('outline.add-beat', 'Add beat')}
        event={event('add-beat', where)}
      />
    ) : null,
)

/** An act's name, to be typed over in place. */
const ActName = view<{ actId: Id; name: string }>('outline/act-name', (props, context) => {
  const { actId, name } = props
  const { subscribe, dispatch, translate } = context
  // Called before the return for readers below, because React needs the same hooks on every
  // drawing, also when the right to edit comes or goes.
  const typing = useTyping(name, (next) => dispatch(event('rename-act', { actId, name: next })), untilLeft)
  if (!subscribe('can-edit-topic?')) return <h2 className="act-name">{name}</h2>
  return (
    <input
      value={typing.value}
      aria-label={translate('outline.act-name', 'Name of the act')}
      className="act-name"
      onChange={({ target }) => typing.onChange(target.value)}
      onBlur={typing.onBlur}
      onKeyDown={leaveField}
    />
  )
})

/** An act is one sheet of beats. */
export const ActColumn = view<{ act: Act; index: number }>('outline/act-column', ({ act, index }, context) => {
  const { subscribe, translate } = context
  const { id, beats, name } = act
  // The name field starts from this label and not from the bare name, so an act without a name of
  // its own still shows one to type over.
  const label = actLabel(context, { name }, index)
  // The first beat stands for the column: it is the column's key for drops and the episode's id
  // for its script. An act without beats has neither, so its name is a plain heading and, for
  // editors, a hint about the shortcut appears.
  const [first] = beats
  const isEpisode = subscribe('series-bible?') && first !== undefined && subscribe('can-edit-topic?')
  const parts = subscribe('script-parts') ?? {}
  // Beats that have no part in the script count as nothing: 30 lines, no part and 12 lines make
  // 42.
  const lines = beats.reduce((sum, id) => sum + (parts[id]?.lineUnits ?? 0), 0)
  return (
    <section className="act-column" aria-label={label} data-column={first ?? 'act'}>
      <header>
        {first ? <ActName key={id} actId={id} name={label} /> : <h2 className="act-name">{label}</h2>}
        {isEpisode ? (
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/file-plus"
            iconSize={16}
            tooltip={translate('series.create-script', 'Create episode script')}
            event={event('create-episode-scripts', { episodeId: first })}
          />
        ) : (
          <span>
            <PageLength lines={lines} />
          </span>
        )}
      </header>
      <ol>
        {beats.map((id) => (
          <BeatCard key={id} beatId={id} />
        ))}
      </ol>
      <AddBeat where={{ actId: id }} />
      {!first && subscribe('can-edit-topic?') && (
        <p data-tells-keys className="tw:mt-2 tw:ml-3 tw:text-xs tw:text-muted-foreground tw:text-pretty">
          {translate('outline.from-script', 'In the script, this makes a beat of the scene that you are in:')}{' '}
          <UiShortcutKeys shortcut={addBeatKey} />
        </p>
      )}
    </section>
  )
})

/** Beats that have no place in the story yet lie loose. */
export const InboxColumn = view<{ beats: readonly Id[] }>('outline/inbox-column', ({ beats }, { translate }) => {
  // An empty inbox shows no number instead of a 0. Its data-column has the same word that
  // beatPlace in drag.ts compares a column's id with, so the two have to change together.
  const label = translate('outline.inbox', 'Inbox')
  return (
    <section className="act-column inbox" aria-label={label} data-column="inbox">
      <header>
        <h2 className="act-name">{label}</h2>
        <span>{beats.length || ''}</span>
      </header>
      <ol>
        {beats.map((id) => (
          <BeatCard key={id} beatId={id} />
        ))}
      </ol>
      <AddBeat where={{ inbox: true }} />
    </section>
  )
})
