/*
 * Draws the shot list window: tools in its title, a trail line under it, and a body that holds
 * either one open shot or a table or storyboard of several. Tools, AddShot, Crumbs and Body take
 * no props and ask shownOf for the same group, shots and open shot, so they agree with one
 * another. A click on a row, a card, a step or a trail link sends 'show-shots' with the group and
 * shot wanted next, and leaving the shot out of that event is what closes it. Table and Storyboard
 * draw the shots that Body hands them and accept dragged shots through the sidebar's shotArea.
 */
import { castOfShot, type NumberedShot, type ShotGroup } from '#domain/shots'
import { event, view } from '#page/core'
import {
  cn,
  dragSource,
  dropArea,
  isDragged,
  type MenuItem,
  StepButtons,
  UiCombobox,
  UiDropdown,
  UiEmptyState,
  UiKitButton,
  UiScriptImage,
  UiToggleGroup,
  UiWindowDialog,
  WindowedList,
} from '#page/kit'
import { ShotDetails, ShotText } from './details'
import { nameOfGroup, nameOfShot } from './names'
import { shotArea } from './sidebar'
import type { ShotView } from './types'

/**
 * With no group the dialog shows everything, and with no open shot it shows the list. The open
 * shot need not be among the shots, because a shot can stay open while another group is chosen.
 */
interface Shown {
  groups: readonly ShotGroup[]
  group: ShotGroup | undefined
  shots: readonly NumberedShot[]
  open: NumberedShot | undefined
}

/** What the dialog shows: a group, or all; in a schedule all are those of its days. */
function shownOf(subscribe: Parameters<Parameters<typeof view>[1]>[1]['subscribe']): Shown {
  // The order of the groups matters to the tools, whose steps go from one group to the next by
  // position.
  const groups = subscribe('shot-groups')
  const { groupId, shotId } = subscribe('shown-shots') ?? {}
  // An id that no group has any more finds nothing, so the dialog falls back to showing everything
  // instead of an empty list.
  const group = groups.find(({ id }) => id === groupId)
  // Sheets are skipped when everything is shown, since a shot that stands under both its day and
  // its sheet would otherwise be listed twice.
  const shots = group ? group.shots : groups.filter(({ kind }) => kind !== 'sheet').flatMap((each) => each.shots)
  const isOpen = ({ shot }: NumberedShot) => shot.id === shotId
  // The shown shots are searched first so that the result is the very object held in that list:
  // Crumbs looks up its position with indexOf, which compares by identity. The second search
  // covers all groups, sheets included, and keeps a shot open that is not in the chosen group.
  return { groups, group, shots, open: shots.find(isOpen) ?? groups.flatMap((each) => each.shots).find(isOpen) }
}

/**
 * Offers either a plain button, when the scene or sheet for the new shot is already clear, or a
 * menu to pick one. Both send 'add-shot', whose handler makes the shot and then opens it.
 */
const AddShot = view('production/add-shot', (_props, { subscribe, translate }) => {
  const { groups, group, open } = shownOf(subscribe)
  const isSchedule = subscribe('document-kind') === 'schedule'
  // The group of the open shot goes before the chosen one. With a day chosen and a shot open, the
  // new shot thus goes to the sheet or scene of that shot without asking.
  const known = (open && subscribe('numbered-shot', open.shot.id)?.group) ?? group
  const label = translate('shots.add', 'Add shot')
  // The handler tells the cases apart by which key is present, so just one of the two is sent.
  const adds = ({ id }: ShotGroup) => event('add-shot', isSchedule ? { sheetId: id } : { sceneId: id })
  const disabled = !subscribe('can-edit-topic?')
  // A day has several sheets and a lost group has no scene to add to, so both go on to the menu,
  // as does the view of everything.
  if (known && (known.kind === 'scene' || known.kind === 'sheet'))
    return <UiKitButton variant="primary" size="sm" label={label} disabled={disabled} event={adds(known)} />
  const offered = groups.filter(({ kind }) => kind === (isSchedule ? 'sheet' : 'scene'))
  // With a day chosen, the menu is narrowed to the sheets of that day; otherwise ofDay is
  // undefined and the filter below lets everything pass.
  const ofDay = group?.kind === 'day' ? subscribe('sheets-of-day', group.id) : undefined
  const items = offered
    .filter(({ id }) => !ofDay || ofDay.includes(id))
    .map((each): MenuItem => ({ key: each.id, label: nameOfGroup(each, translate), written: true, event: adds(each) }))
  // Where nothing can be offered, the menu still opens and holds one disabled line that says a
  // scene is needed first.
  return (
    <UiDropdown
      variant="primary"
      size="sm"
      align="end"
      label={label}
      disabled={disabled}
      // The new shot has the keyboard.
      finalFocus={false}
      filter={
        isSchedule ? translate('shots.select-sheet', 'Select sheet') : translate('shots.select-scene', 'Select scene')
      }
      contentClassName="tw:w-80"
      items={
        items.length > 0
          ? items
          : [{ label: translate('shots.no-scene', 'Add a scene before creating shots.'), disabled: true }]
      }
    />
  )
})

const Tools = view('production/shots-tools', (_props, { subscribe, dispatch, translate }) => {
  const { groups, group, shots, open } = shownOf(subscribe)
  const isSchedule = subscribe('document-kind') === 'schedule'
  // Minus one stands for the view of everything, which comes before the first group when stepping.
  const at = group ? groups.indexOf(group) : -1
  // Sends no shotId, and the handler replaces the whole stored value, so choosing a group also
  // closes the open shot.
  const show = (groupId: string | undefined) => dispatch(event('show-shots', { groupId }))
  // Steps run over "everything" and then the groups. With three groups, forth from -1 shows group
  // 0, back from 0 shows everything, and forth from 2 is disabled. With no groups, -1 equals
  // length - 1, so both directions are disabled.
  const step = (by: 1 | -1, tooltip: string) => ({
    tooltip,
    disabled: by < 0 ? at < 0 : at === groups.length - 1,
    // Back from the first group reads groups[-1], which is undefined in JavaScript, and show takes
    // that as everything.
    onClick: () => show(groups[at + by]?.id),
  })
  // While a shot is open the view toggle has no value, as neither view is on screen then. The
  // export button carries no payload: its handler reads the chosen group and view from the state.
  // It is disabled while offline or when no shots are shown.
  return (
    <>
      <UiCombobox
        className="tw:w-64"
        aria-label={isSchedule ? translate('shots.day-or-sheet', 'Day or sheet') : translate('shots.scene', 'Scene')}
        value={group?.id ?? ''}
        options={[
          {
            value: '',
            label: isSchedule
              ? translate('shots.all-days', 'All Days')
              : translate('breakdown.all-scenes', 'All Scenes'),
          },
          ...groups.map((each) => ({
            value: each.id,
            label: nameOfGroup(each, translate),
            written: each.kind !== 'day',
            ...(each.kind === 'day' && { description: translate('shots.kind-day', 'Day') }),
            ...(each.kind === 'sheet' && { description: translate('shots.kind-sheet', 'Sheet') }),
          })),
        ]}
        onChange={(id) => show(id || undefined)}
      />
      <StepButtons
        back={step(-1, translate('shots.previous', 'Previous'))}
        forth={step(1, translate('shots.next', 'Next'))}
      />
      <UiToggleGroup<ShotView>
        size="sm"
        aria-label={translate('shots.view-mode', 'View mode')}
        value={open ? undefined : subscribe('shot-view')}
        items={[
          { value: 'table', label: translate('shots.title', 'Shot List') },
          { value: 'storyboard', label: translate('shots.storyboard', 'Storyboard') },
        ]}
        onChange={(value) => {
          dispatch(event('set-ui-value', { key: 'shot-view', value }))
          // Showing the same group again without a shot closes the open one; without this, the
          // newly picked view would stay hidden behind its details.
          show(group?.id)
        }}
      />
      <span className="tw:flex-1" />
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('shots.export', 'Export current view')}
        disabled={shots.length === 0 || !subscribe('online?')}
        loading={subscribe('exporting?')}
        event={event('export-shot-list')}
      />
      <AddShot />
    </>
  )
})

/** Where one is, and back to where one came from. */
const Crumbs = view('production/shot-crumbs', (_props, { subscribe, dispatch, translate }) => {
  const { group, shots, open } = shownOf(subscribe)
  const all = translate('shots.all', 'All Shots')
  // When everything is shown, an open shot still gets its own group in the trail. With no shot
  // open this stays undefined, because the chosen group is then the last, bold part of the trail
  // and not a link.
  const above = open ? (group ?? subscribe('numbered-shot', open.shot.id)?.group) : undefined
  // This is -1 also when the open shot lies outside the shown group.
  const at = open ? shots.indexOf(open) : -1
  // A link names a group at most and no shot, so following it leads from an open shot back to a
  // list; without a group it leads to everything.
  const link = (label: string, groupId?: string) => (
    <>
      <button
        type="button"
        className="tw:truncate tw:hover:text-foreground"
        onClick={() => dispatch(event('show-shots', { groupId }))}
      >
        {label}
      </button>
      <span aria-hidden>›</span>
    </>
  )
  // Moves to the neighbour in the list as shown and keeps the chosen group, so one walks through a
  // day or through everything. For shot 0 of 4, shots[-1] is undefined and the back button is
  // disabled; for shot 3, shots[4] does the same to the other.
  const step = (by: 1 | -1, label: string) => (
    <UiKitButton
      variant="quiet"
      size="sm"
      label={label}
      disabled={!shots[at + by]}
      event={event('show-shots', { groupId: group?.id, shotId: shots[at + by]?.shot.id })}
    />
  )
  const here = 'tw:truncate tw:font-semibold tw:text-foreground'
  // With nothing chosen the trail is a bold "All Shots"; with a group it is a link to all and the
  // bold group; with an open shot it is both links, the number and the title, which can be edited
  // in place.
  return (
    <nav className="tw:flex tw:min-h-10 tw:shrink-0 tw:items-center tw:gap-2 tw:px-6 tw:text-muted-foreground">
      {open || group ? link(all) : <b className={here}>{all}</b>}
      {above && link(nameOfGroup(above, translate), above.id)}
      {open ? (
        <>
          <span className="tw:tabular-nums">{open.number}</span>
          <ShotText
            shotId={open.shot.id}
            field="title"
            label={translate('shots.untitled', 'Untitled shot')}
            next="content"
            className="tw:flex-1 tw:font-bold tw:text-foreground"
          />
          {step(-1, translate('shots.previous-shot', 'Prev. Shot'))}
          {step(1, translate('shots.next-shot', 'Next Shot'))}
        </>
      ) : (
        group && <b className={cn(here, group.kind !== 'day' && 'tw:written')}>{nameOfGroup(group, translate)}</b>
      )}
    </nav>
  )
})

/**
 * Shared by the heading and the lines so that their columns align. The seven tracks match the
 * seven cells in each, so a column has to be added in all three places. The zero minimum lets a
 * track shrink below its content, so long text cannot push the grid wider.
 */
const columns =
  'tw:grid tw:grid-cols-[3rem_minmax(0,2fr)_minmax(0,1.5fr)_minmax(0,1.2fr)_minmax(0,1.4fr)_minmax(0,1.2fr)_minmax(0,1.8fr)] tw:gap-x-4 tw:px-3'

/**
 * Shared by the line of the table and the card of the storyboard, which show the same shot in two
 * forms.
 */
interface ItemProps {
  numbered: NumberedShot
}

const ShotLine = view<ItemProps>('production/shot-line', ({ numbered }, context) => {
  const { subscribe, dispatch, translate } = context
  const { shot, number } = numbered
  const document = subscribe('document')
  const name = nameOfShot(shot, translate)
  // The stored value serves as the last part of the translation key and also as the fallback, so a
  // value without a translation is shown as it is stored. A missing value leaves the cell empty.
  const valueText = (value: string | undefined) => value && translate(`shots.value.${value}`, value)
  const cell = 'tw:line-clamp-2 tw:wrap-anywhere'
  // A click spreads the present choice before setting the shot, which keeps the group, so the
  // trail and the steps still know where one came from. Without the right to edit, dragSource is
  // given a falsy value instead of a shot.
  return (
    <button
      type="button"
      data-shot={shot.id}
      className={cn(
        columns,
        'tw:min-h-9 tw:w-full tw:items-center tw:py-1.5 tw:text-left tw:hover:bg-light-ui-off',
        isDragged(shot.id) && 'tw:opacity-50',
      )}
      onClick={() => dispatch(event('show-shots', { ...subscribe('shown-shots'), shotId: shot.id }))}
      {...dragSource(context, subscribe('can-edit-topic?') && { kind: 'shot', id: shot.id, name })}
    >
      <span className="tw:text-right tw:whitespace-nowrap tw:tabular-nums">{number}</span>
      <span className={cn(cell, 'tw:written tw:text-xs')}>{name}</span>
      <span className={cell}>{valueText(shot.shotType)}</span>
      <span className={cell}>{valueText(shot.angle)}</span>
      <span className={cn(cell, 'tw:written tw:text-xs')}>{shot.movement.text}</span>
      <span className={cn(cell, 'tw:written tw:text-xs')}>{shot.equipment.text}</span>
      <span className={cn(cell, 'tw:written tw:text-xs')}>{document && castOfShot(document, shot).join(', ')}</span>
    </button>
  )
})

const Table = view<{ shots: readonly NumberedShot[] }>('production/shot-table', ({ shots }, context) => {
  const { translate } = context
  // The heading stands outside the scrolling list and so stays in view. The key of a line joins
  // the index to the shot's id, which keeps keys distinct even if one shot occurs twice among the
  // shown days.
  return (
    <div className="tw:mx-auto tw:flex tw:min-h-0 tw:w-full tw:max-w-240 tw:flex-1 tw:flex-col tw:overflow-hidden tw:rounded-sm tw:bg-page tw:shadow-page">
      <div className={cn(columns, 'tw:h-9 tw:shrink-0 tw:items-center tw:text-muted-foreground')}>
        <span className="tw:text-right">#</span>
        <span>{translate('shots.name', 'Name')}</span>
        <span>{translate('shots.type', 'Type')}</span>
        <span>{translate('shots.angle', 'Angle')}</span>
        <span>{translate('shots.movement', 'Movement')}</span>
        <span>{translate('shots.equipment', 'Equipment')}</span>
        <span>{translate('shots.cast', 'Cast')}</span>
      </div>
      <div className="tw:min-h-0 tw:flex-1" ref={dropArea(shotArea(context))}>
        <WindowedList
          items={shots}
          itemKey={(index, { shot }) => `${shot.id} ${index}`}
          renderItem={(_index, numbered) => <ShotLine numbered={numbered} />}
        />
      </div>
    </div>
  )
})

const Card = view<ItemProps>('production/shot-card', ({ numbered }, context) => {
  const { subscribe, dispatch, translate } = context
  const { shot, number } = numbered
  const { angle, equipment, shotType, movement, imageKey } = shot
  const scriptId = subscribe('current-script-id')
  const name = nameOfShot(shot, translate)
  // Unset values and empty texts are filtered out, so a shot with an angle and nothing else gets a
  // single badge and not three blank ones.
  const badges = [
    angle && translate(`shots.value.${angle}`, angle),
    equipment.text,
    shotType && translate(`shots.value.${shotType}`, shotType),
    movement.text,
  ].filter(Boolean)
  // A picture needs both its key and the current script's id; lacking either, a panel of the same
  // proportions takes its place so that the cards of a row keep their shape. The badges use their
  // index as key because two of them may have the same text.
  return (
    <button
      type="button"
      data-shot={shot.id}
      className={cn(
        'tw:flex tw:min-w-0 tw:flex-col tw:rounded-sm tw:bg-page tw:pb-3 tw:text-left tw:shadow-page tw:hover:bg-light-ui-off',
        isDragged(shot.id) && 'tw:opacity-50',
      )}
      onClick={() => dispatch(event('show-shots', { ...subscribe('shown-shots'), shotId: shot.id }))}
      {...dragSource(context, subscribe('can-edit-topic?') && { kind: 'shot', id: shot.id, name })}
    >
      <span className="tw:w-full tw:truncate tw:px-3 tw:py-1.5 tw:font-semibold tw:[word-spacing:2px] tw:[font-kerning:none]">
        {number} - <span className="tw:written tw:text-sm tw:font-bold">{name}</span>
      </span>
      {imageKey && scriptId ? (
        <UiScriptImage
          scriptId={scriptId}
          imageKey={imageKey}
          imageClassName="tw:aspect-video tw:rounded-none tw:object-cover"
        />
      ) : (
        <span className="tw:grid tw:aspect-video tw:w-full tw:place-items-center tw:bg-light-ui-off tw:text-faint-foreground">
          {translate('shots.no-image', 'No image')}
        </span>
      )}
      <span className="tw:written tw:mx-3 tw:mt-2.5 tw:line-clamp-3 tw:min-h-13.5 tw:text-xs tw:leading-4.5">
        {shot.content.text}
      </span>
      <span className="tw:mx-3 tw:mt-2 tw:flex tw:flex-wrap tw:gap-1">
        {badges.map((badge, index) => (
          <span
            key={index}
            className="tw:rounded-sm tw:bg-light-ui-off tw:px-1.5 tw:text-xs tw:leading-5 tw:text-muted-foreground"
          >
            {badge}
          </span>
        ))}
      </span>
    </button>
  )
})

/**
 * Has to agree with the three grid columns written in the class of the row below; changing just
 * one of them would leave gaps or wrap cards.
 */
const perRow = 3

const Storyboard = view<{ shots: readonly NumberedShot[] }>('production/storyboard', ({ shots }, context) => {
  // Cuts the shots into rows, as the windowed list works on rows and not on single cards. Seven
  // shots give ceil(7 / 3) = 3 rows, with shots 0 to 2, 3 to 5, and 6 alone.
  const rows = Array.from({ length: Math.ceil(shots.length / perRow) }, (_, row) =>
    shots.slice(row * perRow, (row + 1) * perRow),
  )
  // The area is asked to work across, since cards stand beside one another here. No row is ever
  // empty, as the count is rounded up from the shots there are, so reading row[0] for the key
  // holds.
  return (
    <div className="tw:min-h-0 tw:flex-1" ref={dropArea(shotArea(context, true))}>
      <WindowedList
        items={rows}
        itemKey={(index, row) => `${row[0]!.shot.id} ${index}`}
        renderItem={(_index, row) => (
          <div className="tw:grid tw:grid-cols-3 tw:gap-6 tw:px-6 tw:pt-1 tw:pb-4">
            {row.map((numbered) => (
              <Card key={numbered.shot.id} numbered={numbered} />
            ))}
          </div>
        )}
      />
    </div>
  )
})

const Body = view('production/shots-body', (_props, { subscribe, translate }) => {
  const { shots, open } = shownOf(subscribe)
  // The open shot is tested before the empty list, because it may come from outside the shown
  // group, which can itself be empty. The key by id makes React build the details anew on a step
  // to another shot, so no local state carries over.
  if (open)
    return (
      <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:px-6 tw:pt-1 tw:pb-6">
        <div className="tw:mx-auto tw:max-w-160 tw:rounded-sm tw:bg-page tw:p-4 tw:shadow-page">
          <ShotDetails key={open.shot.id} shotId={open.shot.id} isWide />
        </div>
      </div>
    )
  if (shots.length === 0) return <UiEmptyState title={translate('shots.empty', 'Empty shot list')} />
  // The table is the default: whatever value other than 'storyboard' is stored leads to it.
  return subscribe('shot-view') === 'storyboard' ? <Storyboard shots={shots} /> : <Table shots={shots} />
})

/** All shots, as a list or as pictures. */
export const ShotListDialog = view('production/shot-list-dialog', (_props, { translate }) => (
  <UiWindowDialog
    title={<span className="tw:mr-2">{translate('shots.title', 'Shot List')}</span>}
    tools={<Tools />}
    className="tw:w-[95vw] tw:max-w-275 tw:bg-container"
    bodyClassName="tw:pb-6"
  >
    <Crumbs />
    <Body />
  </UiWindowDialog>
))
