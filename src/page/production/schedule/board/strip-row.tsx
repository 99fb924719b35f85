/*
 * Draws the rows for strips and banners, and what goes with a strip: the travel and setup rows in
 * front of it, its warning sign and the colour of its group. A component gets only ids, subscribes
 * to the rest by them and draws nothing when its entry is gone. Edits leave as dispatched events,
 * so no state is kept here. The strip and banner rows take their handlers, classes and grip from
 * the same helpers, which keeps selecting, dragging and menus alike.
 */
import type { CSSProperties } from 'react'
import type { Id } from '#domain/ids'
import { contentDiffOps } from '#domain/operations'
import { durationText, entityById, pausesBefore } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, colorValue, MessageList, UiIcon } from '#page/kit'
import { readDuration, readText } from '../readers'
import { editField, typedField } from '../typed-field'
import type { StripWarning } from '../types'
import { Cell } from './cell'
import { gripState, rowClass, rowProps } from './row'
import { pauseItems, rowMenu } from './row-menu'
import { SceneCells } from './scene-cells'
import { asRowHead } from './table-roles'

export interface RowProps {
  boardId: Id
  id: Id
}

/**
 * Being estimated changes the wording only for the two kinds about time. There is no default case,
 * so a kind added to StripWarning needs its own text here.
 */
function warningText({ translate }: ViewContext, { kind, isEstimated, resourceIds }: StripWarning): string {
  switch (kind) {
    case 'too-long':
      return isEstimated
        ? translate(
            'schedule.fits-nowhere-estimated',
            "There's no day that can fit this strip (based on estimated time).",
          )
        : translate('schedule.fits-nowhere', "There's no day that can fit this strip.")
    case 'no-dates':
      return translate('schedule.no-dates', 'No days available that could accommodate all resources.')
    case 'overflows':
      return isEstimated
        ? translate('schedule.overflows-estimated', "This strip can't fit in the day (based on estimated time).")
        : translate('schedule.overflows', "This strip can't fit in the day.")
    case 'unavailable':
      return unavailableText({ translate }, resourceIds.length)
  }
}

/**
 * Any count but 1 takes the plural, 0 included. It asks for `translate` alone, so it can be called
 * without a whole view context.
 */
export const unavailableText = ({ translate }: Pick<ViewContext, 'translate'>, count: number): string =>
  count === 1
    ? translate('schedule.one-unavailable', 'One resource is unavailable.')
    : translate('schedule.several-unavailable', '%1 resources are unavailable.', [count])

export const ResourceNames = view<{ ids: readonly Id[] }>('production/resource-names', ({ ids }, context) => (
  <MessageList
    messages={ids.map(
      (id) => context.subscribe('resource-name', id) || context.translate('schedule.unnamed', 'Unnamed resource'),
    )}
  />
))

/** What keeps a strip from being shot where it stands. */
export const WarningSign = view<{ id: Id }>('production/strip-warning', ({ id }, context) => {
  const warning = context.subscribe('strip-warning', id)
  if (!warning) return null
  const text = warningText(context, warning)
  const names = warning.resourceIds.map((each) => context.subscribe('resource-name', each)).join(', ')
  // These two kinds say that no day at all can take the strip, and get the circle; the others
  // concern the day it stands in, and get the plain warning sign. The names of the resources are
  // added to the tooltip only for `unavailable`.
  const fails = warning.kind === 'too-long' || warning.kind === 'no-dates'
  return (
    <UiIcon
      className="state"
      size={14}
      icon={fails ? 'phosphor/warning-circle' : 'phosphor/warning'}
      tooltip={warning.kind === 'unavailable' ? `${text} ${names}` : text}
    />
  )
})

/** Setting up and travelling belong to the strip that follows. */
const Before = view<RowProps & { number: string }>('production/before-strip', ({ boardId, id, number }, context) => {
  const { subscribe, dispatch, translate } = context
  const entry = subscribe('strip-entry', id)
  if (!entry) return null
  const { times } = entry
  // This list decides which rows appear. The travel row reads `times` and both sets as present,
  // and the setup row reads `times`, so pausesBefore must not name a pause whose data is missing.
  const pauses = pausesBefore(entry)
  // Travel time is saved for this pair of sets and not for the strip, whereas setup time is a
  // field of the strip itself. Emptying the setup cell saves 0; emptying the travel cell passes on
  // undefined.
  const way = { from: entry.previousSetId!, to: entry.mainSetId! }
  const nameOf = (setId: Id | undefined) => subscribe('set-name', setId)
  // A pause row acts for the strip it precedes: it passes that strip's id, but its menu holds the
  // one item for this pause. Only the role and the two handlers are taken over; the other props of
  // rowProps stay with the strip's own row, so the strip isn't represented twice.
  const propsOf = (pause: keyof typeof pauseItems) => {
    const menu = () => [pauseItems[pause](context, id)]
    const { role, onClick, onContextMenu } = rowProps(context, { boardId, id, name: number, menu, direct: true })
    return { role, onClick, onContextMenu }
  }
  return (
    <>
      {pauses.includes('travel') && (
        <div className="board-row added" {...propsOf('travel')}>
          <span role="cell" />
          <span role="cell" className="wide tw:written">{`${nameOf(way.from)} -> ${nameOf(way.to)}`}</span>
          <Cell
            id={id}
            column="travel"
            className="time"
            text={durationText(times!.travel)}
            label={translate('schedule.travel', 'Travel')}
            read={readDuration}
            save={(minutes) => dispatch(event('set-travel-time', { way, minutes: minutes as number | undefined }))}
          />
        </div>
      )}
      {pauses.includes('setup') && (
        <div className="board-row added" {...propsOf('setup')}>
          <span role="cell" />
          <span role="cell" className="wide">
            {translate('schedule.setup-for', 'Setup for strip %1', [number])}
          </span>
          <Cell
            id={id}
            column="setup"
            className="time"
            text={durationText(times!.setup)}
            label={translate('schedule.setup', 'Setup')}
            read={readDuration}
            save={(minutes) => dispatch(editField(id, 'setupTime', Number(minutes ?? 0)))}
          />
        </div>
      )}
    </>
  )
})

/**
 * The order matters, since a group finds its colour by position: an id beginning with "00000a"
 * gives 10, and 10 % 8 is 2, so orange. Moving an entry recolours existing groups, and the 8 below
 * has to match the length of this list. An id must begin with a hexadecimal digit, or the index is
 * NaN.
 */
const groupColors = ['violet', 'teal', 'orange', 'pink', 'blue', 'lime', 'red', 'cyan']

/** The same on every machine. */
export const groupColor = (groupId: Id): string => colorValue(groupColors[Number.parseInt(groupId.slice(0, 6), 16) % 8])

/**
 * Draws up to three rows for one strip: its pauses first, unless the view hides them, and then the
 * strip itself.
 */
export const StripRow = view<RowProps>('production/strip-row', ({ boardId, id }, context) => {
  const { subscribe, dispatch, translate } = context
  const texts = subscribe('strip-texts', id)
  const entry = subscribe('strip-entry', id)
  const groupId = subscribe('strip-group', id)
  // Hiding colours leaves out only `--strip`; the colour of the group stays, as it shows what
  // belongs together.
  const { hidePauses, hideColors } = subscribe('view-settings', 'board')
  if (!texts || !entry) return null
  const name = translate('schedule.strip', 'Strip %1', [texts.number])
  return (
    <>
      {!hidePauses && <Before boardId={boardId} id={id} number={texts.number} />}
      <div
        {...rowProps(context, { boardId, id, name, menu: () => rowMenu(context, boardId, id) })}
        className={cn(
          'board-row strip',
          rowClass(context, id),
          texts.omitted && 'omitted',
          groupId !== undefined && 'grouped',
          groupId !== undefined && subscribe('group-shown?', groupId) && 'shown',
        )}
        {...(groupId !== undefined && {
          // Entering names the group and leaving sends the same event without one, which clears
          // it. A strip without a group gets neither handler, so passing over it dispatches
          // nothing.
          onPointerEnter: () => dispatch(event('hover-strip-group', { groupId })),
          onPointerLeave: () => dispatch(event('hover-strip-group', {})),
        })}
        style={
          {
            ...(!hideColors && { '--strip': subscribe('strip-color', id) }),
            ...(groupId !== undefined && { '--group': groupColor(groupId) }),
          } as CSSProperties
        }
      >
        <span {...asRowHead()}>
          <button type="button" data-grip aria-label={name} {...gripState(context, id)}>
            {texts.number}
          </button>
        </span>
        <WarningSign id={id} />
        <SceneCells id={id} texts={texts} kind="board" />
      </div>
    </>
  )
})

/** A free row of a day. */
export const BannerRow = view<RowProps>('production/banner-row', ({ boardId, id }, context) => {
  const { subscribe, dispatch, translate } = context
  const document = subscribe('document')
  const banner = document && entityById(document, 'schedule/banner', id)
  // The document may not be there yet, or the banner may be gone while its row is still held.
  if (!banner) return null
  // An empty banner is called "Banner" in its label, while its cell stays empty for typing. A
  // duration of 0 is shown as an empty cell too. A changed text is sent as the difference from
  // `content`, not as a whole new text.
  const { content, shootDuration } = banner
  const name = content.text || translate('schedule.banner', 'Banner')
  return (
    <div
      {...rowProps(context, { boardId, id, name, menu: () => rowMenu(context, boardId, id) })}
      className={cn('board-row banner', rowClass(context, id))}
    >
      <span {...asRowHead()}>
        <button type="button" data-grip aria-label={name} {...gripState(context, id)} />
      </span>
      <Cell
        id={id}
        column="content"
        className="wide tw:written"
        text={content.text}
        label={translate('schedule.banner', 'Banner')}
        read={readText}
        save={(text = '') =>
          dispatch(event('change-content', { id, textOps: contentDiffOps(content, { text: String(text) }) }))
        }
      />
      <Cell
        id={id}
        column="time"
        className="time"
        text={shootDuration ? durationText(shootDuration) : ''}
        label={translate('schedule.column-time', 'Est. time')}
        {...typedField('shootDuration', readDuration)(dispatch, id)}
      />
    </div>
  )
})
