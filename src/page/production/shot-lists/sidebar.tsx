/*
 * Shows the shots of the current scene beside the script, with one of them at most unfolded for
 * editing in place. A click on a row sends 'open-shot' with its id, the row then finds itself open
 * and draws the editor instead of its button, and the same event without an id folds it again. The
 * rules for dragging live here in shotArea, which the dialog's table and storyboard use too, so
 * that a move is limited in the same way everywhere.
 */
import type { Id } from '#domain/ids'
import type { NumberedShot } from '#domain/shots'
import { event, type ViewContext, view } from '#page/core'
import { cn, type DropArea, dragSource, dropArea, isDragged, oneTabStop, UiKitButton } from '#page/kit'
import { ShotDetails, ShotText } from './details'
import { nameOfShot } from './names'

/** Shots go to another place among those of their scene. */
export const shotArea = ({ subscribe, dispatch }: ViewContext, across = false): DropArea => ({
  takes: ['shot'],
  rows: 'shot',
  across,
  // Decides where a dragged shot may land, looking at the first dragged id alone. Over a row of
  // the same scene both sides are open; a shot of scene A over a row of scene B gets an empty list
  // and cannot be dropped there.
  sides: ({ ids: [id = ''] }, { rowId }) => {
    const key = subscribe('numbered-shot', id)?.sceneKey
    // The key is tested for undefined because two unknown shots would otherwise both give
    // undefined and pass as belonging to one scene.
    const isHome = rowId !== undefined && key !== undefined && subscribe('numbered-shot', rowId)?.sceneKey === key
    return isHome ? ['before', 'after'] : []
  },
  drop: ({ ids: [shotId] }, { side, rowId: otherId }) => {
    // Shots do not nest, so a drop inside a row is ignored, as is one without a dragged shot or a
    // target row.
    if (shotId && otherId && side !== 'inside') dispatch(event('move-shot', { shotId, side, otherId }))
  },
})

/**
 * Takes the place of the row's button while its shot is open. The Done button sends 'open-shot'
 * without an id, which clears the open shot and returns the focus to the writing place.
 */
const OpenShot = view<{ shotId: Id; place: number }>('production/open-shot', ({ shotId, place }, { translate }) => (
  <div className="tw:relative tw:my-1 tw:mr-2 tw:-ml-2 tw:rounded-sm tw:bg-page tw:p-2 tw:pb-3 tw:text-foreground tw:shadow-page tw:before:absolute tw:before:top-2 tw:before:bottom-2 tw:before:-left-2 tw:before:w-[3px] tw:before:bg-mark">
    <header className="tw:mb-2 tw:flex tw:items-center">
      <span className="tw:w-7 tw:shrink-0 tw:tabular-nums">{place}</span>
      <ShotText
        shotId={shotId}
        field="title"
        label={translate('shots.untitled', 'Untitled shot')}
        next="content"
        className="tw:flex-1"
      />
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/check"
        pressed
        tooltip={translate('shots.done', 'Done')}
        event={event('open-shot', {})}
      />
    </header>
    <ShotDetails shotId={shotId} />
  </div>
))

const ShotRow = view<{ numbered: NumberedShot; place: number }>('production/shot-row', (props, context) => {
  const { numbered, place } = props
  const { subscribe, dispatch, translate } = context
  const { id } = numbered.shot
  const name = nameOfShot(numbered.shot, translate)
  // Compares with the sidebar's own open shot, not with the one shown in the dialog.
  const isOpen = subscribe('open-shot-id') === id
  // The list item with its ids stays the same whether open or not, and only its content changes.
  // An open shot has no drag source, so it has to be folded before it can be moved, though others
  // can still be dropped beside it.
  return (
    <li id={`shot-list-drag-header-${id}`} data-shot={id} aria-current={isOpen || undefined}>
      {isOpen ? (
        <OpenShot shotId={id} place={place} />
      ) : (
        <button
          type="button"
          className={cn(
            'tw:flex tw:min-h-8 tw:w-full tw:items-baseline tw:py-1.5 tw:pr-4 tw:text-left tw:text-muted-foreground tw:hover:text-foreground',
            isDragged(id) && 'tw:opacity-50',
          )}
          onClick={() => dispatch(event('open-shot', { shotId: id }))}
          {...dragSource(context, subscribe('can-edit-topic?') && { kind: 'shot', id, name })}
        >
          <span className="tw:w-7 tw:shrink-0 tw:tabular-nums">{place}</span>
          <span className="tw:written tw:truncate tw:text-sm">{name}</span>
        </button>
      )}
    </li>
  )
})

/** The shots of the scene that one is in. */
export const ShotSidebar = view('production/shot-sidebar', (_props, context) => {
  const { subscribe, translate } = context
  const sceneId = subscribe('shot-scene')
  // There may be no such group, for instance when no scene is current. The heading then
  // disappears, the list is empty and the add button is disabled.
  const scene = subscribe('shot-groups').find(({ id }) => id === sceneId)
  // Rows are numbered by their position within the scene, starting from 1, and not by the number
  // that the dialog shows. The button in the header opens the dialog with everything in it, not
  // just this scene.
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <header className="tw:-mt-3 tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:pr-12 tw:pl-4">
        <h2 className="tw:flex-1 tw:font-semibold">{translate('shots.title', 'Shot List')}</h2>
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/arrows-out"
          tooltip={translate('shots.view', 'View shot list')}
          event={event('open-shot-list-dialog', {})}
        />
      </header>
      <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pt-2 tw:pb-4 tw:pl-4">
        {scene && (
          <div className="tw:mb-3 tw:pr-4">
            <span className="tw:text-xs tw:text-faint-foreground">{translate('shots.scene', 'Scene')}</span>
            <p className="tw:flex tw:items-baseline">
              <span className="tw:w-7 tw:shrink-0 tw:tabular-nums">{scene.number}</span>
              <span className="tw:written tw:text-xs">{scene.name}</span>
            </p>
          </div>
        )}
        <ol aria-label={translate('shots.title', 'Shot List')} ref={dropArea(shotArea(context))} {...oneTabStop}>
          {scene?.shots.map((numbered, index) => (
            <ShotRow key={numbered.shot.id} numbered={numbered} place={index + 1} />
          ))}
        </ol>
        <div className="tw:mt-3 tw:pr-4">
          <UiKitButton
            variant="outline"
            className="tw:w-full"
            icon="phosphor/plus"
            label={translate('shots.add', 'Add shot')}
            disabled={!scene || !subscribe('can-edit-topic?')}
            event={event('add-shot', { sceneId: sceneId ?? '' })}
          />
        </div>
      </div>
    </div>
  )
})
