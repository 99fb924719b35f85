/*
 * Draws the bar that floats at the bottom of the outline, in one version for the treatment and one
 * for the board. Both look at 'focus-state': while the caret is in a beat they show the
 * formatting, otherwise their own buttons. These hold no state; they read flags and the filter
 * through subscriptions and send events that change them. Readers get no bar in the treatment, but
 * on the board they keep the tools that only change the view.
 */
import { event, view } from '#page/core'
import { UiKitButton, UiSearchField } from '#page/kit'
import { FormattingToolbar } from '../../workspace'

/**
 * The field sends only the text and the buttons only "which", so neither repeats what the other
 * has set.
 */
const Filter = view('outline/filter', (_props, { subscribe, dispatch, translate }) => {
  // Without a filter the field is empty and neither button is pressed. As "which" has one value,
  // the two buttons are never pressed together.
  const { which, text = '' } = subscribe('board-filter') ?? {}
  return (
    <>
      <UiSearchField
        id="board-filter"
        size="sm"
        value={text}
        placeholder={translate('outline.find-beats', 'Find beats')}
        onChange={(value) => dispatch(event('highlight-beats', { text: String(value) }))}
      />
      <UiKitButton
        variant="quiet"
        size="sm"
        pressed={which === 'mine'}
        label={translate('outline.mine', 'Assigned to me')}
        event={event('highlight-beats', { which: 'mine' })}
      />
      <UiKitButton
        variant="quiet"
        size="sm"
        pressed={which === 'key'}
        label={translate('outline.key-beats', 'Key beats')}
        event={event('highlight-beats', { which: 'key' })}
      />
    </>
  )
})

/**
 * The strip is as wide as the board, less its margins, and lies over the cards, so it lets the
 * pointer through. The box with the buttons has to switch pointer events on again, or nothing in
 * it could be pressed.
 */
const bar = 'tw:pointer-events-none tw:absolute tw:inset-x-4 tw:bottom-4 tw:z-(--z-bar) tw:flex tw:justify-center'

/**
 * Doesn't ask whether somebody may edit; both bars do so before they draw it. The buttons stay in
 * place and are only disabled when there is nothing to undo or redo, so the others don't shift.
 */
const History = view('outline/history', (_props, { subscribe, translate }) => (
  <>
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/arrow-counter-clockwise"
      tooltip={{ label: translate('format.undo', 'Undo'), side: 'top' }}
      disabled={!subscribe('can-undo?')}
      event={event('undo')}
    />
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/arrow-clockwise"
      tooltip={{ label: translate('format.redo', 'Redo'), side: 'top' }}
      disabled={!subscribe('can-redo?')}
      event={event('redo')}
    />
  </>
))

/** Under a text of the outline: the formatting while somebody writes, before that only a way to begin. */
export const TreatmentTools = view('outline/treatment-tools', (_props, { subscribe, translate }) => {
  if (!subscribe('can-edit-topic?')) return null
  // The button here sends an empty place, unlike those below the columns of the board, which name
  // their act or the inbox.
  return (
    <div className={bar}>
      {subscribe('focus-state')?.place === 'beats' ? (
        <FormattingToolbar onCard />
      ) : (
        <div className="tw:pointer-events-auto tw:flex tw:items-center tw:rounded-lg tw:bg-popover tw:p-0.75 tw:shadow-tool">
          <History />
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/plus"
            label={translate('outline.add-beat', 'Add beat')}
            event={event('add-beat', {})}
          />
        </div>
      )}
    </div>
  )
})

/** The board's own tools; they give way to the formatting while somebody writes. */
export const BoardTools = view('outline/board-tools', (_props, { subscribe, translate }) => {
  const canEdit = subscribe('can-edit-topic?')
  // For a reader this is false even if the focus is said to be in a beat, so the view tools don't
  // give way to formatting.
  const writing = canEdit && subscribe('focus-state')?.place === 'beats'
  // One flag both presses the funnel button and shows the filter's fields, so the two can't
  // disagree. The comparison turns a flag that was never set into a plain false.
  const filtering = subscribe('ui-flag-open?', 'board-filter-open') === true
  // In a series bible "Add act" only changes its label; the event is the same. The button for all
  // scripts needs at least two episodes, and its event names none, whereas the one at the head of
  // a column sends its episode's id.
  return (
    <div className={bar}>
      {writing ? (
        <FormattingToolbar onCard />
      ) : (
        <div
          role="toolbar"
          aria-label={translate('outline.board-tools', 'Board tools')}
          className="tw:pointer-events-auto tw:flex tw:max-w-full tw:items-center tw:gap-0.5 tw:overflow-x-auto tw:rounded-lg tw:bg-popover tw:p-0.75 tw:shadow-tool"
        >
          {canEdit && (
            <>
              <History />
              <UiKitButton
                variant="quiet"
                size="sm"
                icon="phosphor/columns-plus-right"
                label={
                  subscribe('series-bible?')
                    ? translate('series.add-episode', 'Add episode')
                    : translate('outline.add-act', 'Add act')
                }
                event={event('add-act', {})}
              />
              {subscribe('bible-episodes').length > 1 && (
                <UiKitButton
                  variant="quiet"
                  size="sm"
                  icon="phosphor/file-plus"
                  tooltip={{ label: translate('series.create-scripts', 'Create all episode scripts'), side: 'top' }}
                  event={event('create-episode-scripts', {})}
                />
              )}
            </>
          )}
          <UiKitButton
            id="tfm-open-all-beats"
            variant="quiet"
            size="sm"
            icon="phosphor/arrows-out-line-vertical"
            pressed={subscribe('ui-flag-open?', 'all-beats-open') === true}
            tooltip={{ label: translate('outline.open-all', 'Open all beats'), side: 'top' }}
            event={event('toggle-ui-flag', { key: 'all-beats-open' })}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/bird"
            pressed={subscribe('ui-flag-open?', 'birds-eye') === true}
            tooltip={{ label: translate('outline.birds-eye', "Bird's eye view"), side: 'top' }}
            event={event('toggle-birds-eye')}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/funnel-simple"
            pressed={filtering}
            tooltip={{ label: translate('outline.filter', 'Filter'), side: 'top' }}
            event={event('toggle-board-filter')}
          />
          {filtering && <Filter />}
        </div>
      )}
    </div>
  )
})
