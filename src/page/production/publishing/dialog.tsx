/*
 * Draws the dialog for publishing a script version from the `publish-dialog` subscription. Its
 * `status` decides what shows: a waiting line for `loading` and `publishing`, the choices for
 * `ready`, a closing message for `published`. The components keep no state of their own: inputs
 * dispatch `change-publish-dialog` with just the changed field, and the new value comes back
 * through the subscription. Publishing starts with `submit-publish-dialog`, sent by the button or
 * by Enter in a text field.
 */
import type { ReactNode } from 'react'
import { type AppEvent, event, view } from '#page/core'
import {
  ColorSwatch,
  LoadingDots,
  modalTitleId,
  UiAlert,
  UiCollapsible,
  UiCombobox,
  UiDialogContent,
  UiIcon,
  UiKitButton,
  UiSelect,
  UiTextField,
} from '#page/kit'
import { boardTitle } from '../schedule'
import type { BoardChoice, PublishDialog } from './types'

const bodyId = 'schedule-publish-description'

/**
 * One check before publishing. `text` is shown whether or not the check is done, while `action` is
 * drawn only as long as `isDone` is false.
 */
interface ReadinessProps {
  title: string
  isDone: boolean
  text: string
  action: { label: string; event: AppEvent }
}

/**
 * The check mark takes the place of the button, so a finished action can't be started again from
 * here. `role="status"` lets screen readers announce the new text when the counts change after the
 * button was pressed.
 */
const Readiness = ({ title, isDone, text, action }: ReadinessProps) => (
  <div className="tw:flex tw:min-h-9 tw:items-center tw:gap-3">
    <div className="tw:min-w-0 tw:flex-1">
      <p className={isDone ? 'tw:text-muted-foreground' : 'tw:font-medium'}>{title}</p>
      <p role="status" className="tw:text-sm tw:text-muted-foreground">
        {text}
      </p>
    </div>
    {isDone ? (
      <UiIcon icon="phosphor/check" className="tw:text-icon" />
    ) : (
      <UiKitButton variant="outline" size="sm" label={action.label} event={action.event} />
    )}
  </div>
)

/** What a production office wants to rely on: numbers of scenes and pages that stay. */
const BeforePublishing = view('production/publish-before', (_props, { subscribe, translate }) => {
  // With nothing missing the row counts as done, which includes a script without any scenes.
  // Neither this check nor the one for pages holds back publishing; they only inform and offer a
  // shortcut.
  const scenes = subscribe('number-counts', 'scenes')
  // Locking is done only with at least one locked page and no unlocked one, so zero of both is
  // still open. With 4 locked and 2 unlocked the row reads "2/6 pages are unlocked." and offers
  // "Lock missing"; with none locked it offers "Lock all". Both labels send the same `lock-pages`
  // event.
  const { locked, unlocked } = subscribe('page-locks')
  // The total for the text: 7 assigned and 3 missing give "3/10 scene numbers are unassigned."
  const all = scenes.assigned + scenes.missing
  return (
    <section className="tw:grid tw:gap-1">
      <h3 className="tw:font-semibold">{translate('publishing.before', 'Before publishing')}</h3>
      <Readiness
        title={translate('publishing.scene-numbers', 'Scene numbers')}
        isDone={scenes.missing === 0}
        text={
          scenes.missing === 0
            ? translate('publishing.all-numbered', 'All scene numbers are assigned.')
            : scenes.assigned === 0
              ? translate('publishing.none-numbered', 'No scene numbers assigned.')
              : translate('publishing.some-numbered', '%1/%2 scene numbers are unassigned.', [scenes.missing, all])
        }
        action={{ label: translate('publishing.assign', 'Assign'), event: event('assign-numbers', {}) }}
      />
      <Readiness
        title={translate('publishing.page-locking', 'Page locking')}
        isDone={locked > 0 && unlocked === 0}
        text={
          locked === 0
            ? translate('publishing.none-locked', 'No pages locked.')
            : unlocked === 0
              ? translate('publishing.all-locked', 'All pages are locked.')
              : translate('publishing.some-locked', '%1/%2 pages are unlocked.', [unlocked, locked + unlocked])
        }
        action={{
          label:
            locked === 0
              ? translate('publishing.lock-all', 'Lock all')
              : translate('publishing.lock-missing', 'Lock missing'),
          event: event('lock-pages', {}),
        }}
      />
    </section>
  )
})

/**
 * The collapsible is the choice itself: open means that the elements get created. An unset
 * `addsTags` counts as yes and only an explicit `false` as no. `submit-publish-dialog` makes the
 * same test, and the two must stay alike, or the dialog would show something other than what is
 * done.
 */
const MissingTags = view<{ dialog: PublishDialog }>('production/publish-tags', ({ dialog }, context) => {
  const { dispatch, subscribe, translate } = context
  const { choices, missingTags } = dialog
  // Colours by category id, built once for the whole list. A category without a breakdown tag
  // yields `undefined` as its colour.
  const colors = new Map(subscribe('breakdown-tags').map(({ id, color }) => [id, color]))
  const { length } = missingTags
  return (
    <UiCollapsible
      open={choices.addsTags !== false}
      onChange={(addsTags) => dispatch(event('change-publish-dialog', { addsTags }))}
      header={
        length === 1
          ? translate('publishing.add-tag', 'Add 1 missing element')
          : translate('publishing.add-tags', 'Add %1 missing elements', [length])
      }
    >
      <p className="tw:pt-1 tw:text-sm tw:text-muted-foreground">
        {translate('publishing.tags-text', 'Create elements for the cast and sets listed below.')}
      </p>
      <ul className="tw:max-h-40 tw:overflow-y-auto tw:py-1">
        {missingTags.map(({ suggestion: { key, name, category } }) => (
          <li key={key} className="tw:flex tw:min-h-6 tw:items-center tw:gap-2">
            <ColorSwatch color={colors.get(category)} />
            <span className="tw:written tw:truncate">{name}</span>
          </li>
        ))}
      </ul>
    </UiCollapsible>
  )
})

/**
 * Turns a choice into a string that the select can hold as its value. Board `b1` gives `existing
 * b1`; a choice without a board keeps the trailing space, as in `new `. The option values and the
 * selected value must both come from here, or the select finds no match.
 */
const keyOf = ({ kind, boardId = '' }: BoardChoice): string => `${kind} ${boardId}`

/** Which board gets the strips, or its newer version. */
const Boards = view<{ dialog: PublishDialog }>('production/publish-boards', ({ dialog }, { dispatch, translate }) => {
  // `board` is the choice in force, `dialog.boards` the list to choose from. The same `board`
  // serves both parts below: as the board to update and as the place for new strips.
  const { board, choices, offersBoards } = dialog
  const boards = dialog.boards.map(({ id, label, main }) => ({
    id,
    label: boardTitle({ title: { text: label }, main }, translate),
  }))
  // Stays undefined when the choice names no listed board, as with `new` or `none`; the notice
  // about the replaced board is then left out.
  const updated = boards.find(({ id }) => id === board.boardId)
  // Existing boards come first, then the two choices that need no `boardId`. The translated
  // `label` is there for the list only and is taken off before a choice is dispatched.
  const places: (BoardChoice & { label: string })[] = [
    ...boards.map(({ id, label }) => {
      const text = translate('publishing.existing-board', 'Add strips to existing board: %1', [label])
      return { kind: 'existing' as const, boardId: id, label: text }
    }),
    { kind: 'new', label: translate('publishing.new-board', 'Add strips to a new board') },
    { kind: 'none', label: translate('publishing.no-board', "Don't add strips to any board") },
  ]
  // Updating a board and choosing a place for strips exclude each other: once `updatesBoard` is
  // set, the select goes away. An unset `updatesBoard` counts as no, unlike `addsTags` and
  // `numbersEpisode`, which count as yes. The board to update is asked for only when there is more
  // than one.
  return (
    <>
      <UiCollapsible
        open={choices.updatesBoard === true}
        onChange={(updatesBoard) => dispatch(event('change-publish-dialog', { updatesBoard }))}
        header={translate('publishing.update-board', 'Update schedule board')}
      >
        <div className="tw:grid tw:gap-2 tw:pt-1">
          <p className="tw:text-sm tw:text-muted-foreground">
            {translate('publishing.update-text', 'Apply changes of the script and its elements to the board.')}
          </p>
          {boards.length > 1 && (
            <UiCombobox
              id="schedule-sync-board"
              className="tw:w-full"
              aria-label={translate('publishing.board-to-update', 'Board to update')}
              value={board.boardId}
              options={boards.map(({ id, label }) => ({ value: id, label, written: true }))}
              onChange={(id) => dispatch(event('change-publish-dialog', { updatedBoardId: id }))}
            />
          )}
          {updated && (
            <UiAlert
              role="alert"
              icon="phosphor/info"
              label={translate('publishing.replaces', 'This publish will replace “%1” with an updated version.', [
                updated.label,
              ])}
            />
          )}
        </div>
      </UiCollapsible>
      {offersBoards && !choices.updatesBoard && (
        <div className="tw:grid tw:gap-1.5">
          <span id="schedule-sync-strips" className="tw:font-medium">
            {translate('publishing.board', 'Schedule board')}
          </span>
          <UiSelect
            aria-labelledby="schedule-sync-strips"
            className="tw:w-full"
            value={keyOf(board)}
            options={places.map((place) => ({ value: keyOf(place), label: place.label }))}
            onChange={(key) => {
              // The key comes from an option built out of `places` with the same `keyOf`, so the
              // search finds its entry, and the `!` relies on that. Removing `label` keeps the
              // translated text out of the stored choice, which is later sent along with the
              // publication.
              const { label: _label, ...chosen } = places.find((place) => keyOf(place) === key)!
              dispatch(event('change-publish-dialog', { board: chosen }))
            }}
          />
        </div>
      )}
    </>
  )
})

/**
 * The form of the `ready` status. The episode, the missing elements and the boards appear only
 * when the dialog has something to ask about them; the version name and the checks are there in
 * any case.
 */
const Choices = view<{ dialog: PublishDialog }>('production/publish-choices', ({ dialog }, { dispatch, translate }) => {
  const { choices, asksEpisode, episode, missingTags, boards } = dialog
  // Enter publishes just as the button does. While an input method is composing, Enter confirms
  // the composed characters, so it must not submit then.
  const submit = ({ key, nativeEvent }: React.KeyboardEvent) => {
    if (key === 'Enter' && !nativeEvent.isComposing) dispatch(event('submit-publish-dialog'))
  }
  return (
    <>
      <UiTextField
        id="schedule-sync-snapshot-description"
        label={translate('publishing.version-name', 'Version name')}
        value={choices.description}
        autoFocus
        onChange={(description) => dispatch(event('change-publish-dialog', { description: String(description ?? '') }))}
        onKeyDown={submit}
      />
      {asksEpisode && (
        <UiCollapsible
          open={choices.numbersEpisode !== false}
          onChange={(numbersEpisode) => dispatch(event('change-publish-dialog', { numbersEpisode }))}
          header={translate('publishing.add-episode', 'Add an episode number')}
        >
          <UiTextField
            id="schedule-sync-episode-number"
            className="tw:w-40 tw:pt-1"
            aria-label={translate('publishing.episode', 'Episode number')}
            type="number"
            min={1}
            step={1}
            value={episode}
            onChange={(typed) => {
              // Keeps the episode a whole number from 1 up, since `min` and `step` don't stop
              // other values from being typed: 3.7 becomes 3, while 0.5 and -2 become 1. Anything
              // that isn't a number is stored as `undefined`, so the field can be emptied while
              // typing.
              const number = typeof typed === 'number' ? Math.max(1, Math.trunc(typed)) : undefined
              dispatch(event('change-publish-dialog', { episode: number }))
            }}
            onKeyDown={submit}
          />
        </UiCollapsible>
      )}
      <BeforePublishing />
      {missingTags.length > 0 && <MissingTags dialog={dialog} />}
      {boards.length > 0 && <Boards dialog={dialog} />}
    </>
  )
})

/**
 * Rendered inside the dialog's `role="status"` element, so the text given as children is also
 * announced to screen readers.
 */
const Waiting = ({ children }: { children: ReactNode }) => (
  <p className="tw:flex tw:min-h-16 tw:items-center tw:gap-3">
    <LoadingDots size={20} className="tw:text-mark" />
    {children}
  </p>
)

/** What becomes of the script in its schedule. */
export const PublishDialogView = view('production/publish-dialog', (_props, context) => {
  const { subscribe, translate } = context
  const dialog = subscribe('publish-dialog')
  if (!dialog) return null
  const { status } = dialog
  const projectId = subscribe('current-project-id')
  // The schedule is itself looked up as a script. There may be no current project, no schedule in
  // the project, or no script known under that id; in each case "Open Schedule" is disabled, while
  // the message of success still shows.
  const scheduleId = projectId === undefined ? undefined : subscribe('project-by-id', projectId)?.scheduleId
  const hasSchedule = scheduleId !== undefined && subscribe('script-by-id', scheduleId) !== undefined
  // While loading or publishing the list of buttons is empty, so nothing can be submitted or
  // cancelled with a button in the meantime. The status element stays mounted in all states and is
  // merely hidden when empty, because screen readers announce changes more reliably in an element
  // that was already there.
  return (
    <UiDialogContent
      title={translate('publishing.title', 'Publish script version')}
      titleId={modalTitleId}
      descriptionId={bodyId}
      description={
        status === 'ready' &&
        translate('publishing.text', 'Prepare your script and choose what to include when publishing.')
      }
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={
        status === 'ready'
          ? [
              { variant: 'outline', label: translate('dialog.cancel', 'Cancel'), event: event('close-modal') },
              { label: translate('publishing.publish', 'Publish version'), event: event('submit-publish-dialog') },
            ]
          : status === 'published'
            ? [
                { variant: 'outline', label: translate('dialog.ok', 'OK'), event: event('close-modal') },
                {
                  label: translate('production.open-schedule', 'Open Schedule'),
                  disabled: !hasSchedule,
                  'data-autofocus': true,
                  // A handler instead of a fixed `event`, because the payload depends on the
                  // press: with Shift held the schedule is asked for in a new window. The modal is
                  // closed first, then the move to the schedule follows.
                  onClick: (press) => {
                    context.dispatch(event('close-modal'))
                    context.dispatch(event('go-to-schedule', press.shiftKey ? { newWindow: true } : {}))
                  },
                },
              ]
            : []
      }
    >
      <div role="status" className="tw:empty:hidden">
        {status === 'publishing' && <Waiting>{translate('publishing.busy', 'Publishing to schedule...')}</Waiting>}
        {status === 'loading' && <Waiting>{translate('publishing.loading', 'Loading schedule status...')}</Waiting>}
        {status === 'published' && <p>{translate('publishing.done', 'Current snapshot was published to schedule')}</p>}
      </div>
      {status === 'ready' && <Choices dialog={dialog} />}
    </UiDialogContent>
  )
})
