/*
 * Draws the settings page for a project's breakdown: its categories with colour, name, shortcut
 * and switch, then the question of merging and the language on paper. BreakdownTagsPage reads the
 * settings and draws a CategoryRow for each category that is not hidden. A row sends its changes
 * as 'edit-breakdown-tag' events with only the fields that differ, and its shortcut is caught by a
 * ShortcutCatcher in a popover. One right, 'can-edit-production-settings?', decides whether the
 * controls work.
 */
import type { Category } from '#domain/breakdown'
import type { PaperLanguageId } from '#domain/reports/papers'
import { event, view } from '#page/core'
import {
  cn,
  Kbd,
  KeptField,
  SettingsRow,
  SwitchRow,
  UiColorDot,
  UiKitButton,
  UiPopoverToggle,
  UiSelect,
  UiSwitch,
} from '#page/kit'

/**
 * The values have to be languages that PaperLanguageId knows, because the picked one is cast to it
 * without a check.
 */
const languages = [
  { value: 'en', label: 'English' },
  { value: 'fr', label: 'Français' },
] as const

interface RowProps {
  category: Category
  canEdit: boolean
}

/** Takes the next key press, whatever it is; letters count. */
const ShortcutCatcher = view<{ categoryId: string }>('production/shortcut-catcher', ({ categoryId }, context) => {
  const { dispatch, translate } = context
  // Has to equal the flagKey of the popover in CategoryRow; with another key the popover would
  // stay open after a key press.
  const key = ['tag-shortcut-editor', categoryId] as const
  // Exactly one letter from a to z, small or capital, becomes the shortcut. 'Escape', '7' or 'é'
  // changes nothing, but the popover closes all the same.
  const assign = (shortcut: string) => {
    if (/^[a-z]$/i.test(shortcut)) dispatch(event('edit-breakdown-tag', { categoryId, changes: { shortcut } }))
    dispatch(event('close-ui-flag', { key }))
  }
  return (
    <label className="tw:block tw:p-3">
      {translate('breakdown.press-key', 'Press a key to assign a new shortcut')}
      <input
        className="tw:absolute tw:w-0 tw:opacity-0"
        value=""
        // A letter that was pressed before this was there.
        onChange={({ target }) => assign(target.value)}
        onKeyDown={(keyEvent) => {
          // Keeps the letter out of the input, where it would arrive a second time through
          // onChange.
          keyEvent.preventDefault()
          // Keeps the key from handlers further up, for which the same letter may have a meaning.
          keyEvent.stopPropagation()
          // For a capital letter Shift comes as a key press of its own. Taking it would close the
          // popover before the letter is there.
          if (keyEvent.key !== 'Shift') assign(keyEvent.key)
        }}
      />
    </label>
  )
})

const CategoryRow = view<RowProps>('production/category-row', ({ category, canEdit }, { dispatch, translate }) => {
  const { id: categoryId, label, color, shortcut, disabled } = category
  // Sends a partial change, so two people who edit different fields of a category do not send each
  // other's values back. An emptied name or no colour is not passed on by the controls below.
  const change = (changes: Partial<Category>) => dispatch(event('edit-breakdown-tag', { categoryId, changes }))
  // Dims the colour, the name and the shortcut of a category that is switched off. The switch
  // itself stays bright, as it is the way to turn the category on again.
  const dimmed = disabled && 'tw:opacity-30 tw:grayscale'
  return (
    <div className="tw:flex tw:h-11 tw:items-center tw:gap-2">
      <span className={cn('tw:flex', dimmed)}>
        <UiColorDot
          showNone={false}
          color={color}
          disabled={!canEdit}
          onChange={(next) => next && change({ color: next })}
        />
      </span>
      <KeptField
        id={`tag-label-${categoryId}`}
        whenLeft
        className={cn('tw:flex-1', dimmed)}
        placeholder={translate('breakdown.tag-name', 'Category name')}
        aria-label={translate('breakdown.tag-name', 'Category name')}
        maxLength={100}
        disabled={!canEdit}
        value={label}
        onSave={(text) => text && change({ label: String(text) })}
      />
      <UiPopoverToggle
        flagKey={['tag-shortcut-editor', categoryId]}
        disabled={!canEdit || disabled === true}
        trigger={
          <button
            type="button"
            disabled={!canEdit || disabled}
            aria-label={translate('breakdown.shortcut', 'Shortcut of %1', [label])}
            className={cn('tw:finger tw:grid tw:size-8 tw:place-items-center', dimmed)}
          >
            <Kbd>{shortcut?.toUpperCase() ?? '?'}</Kbd>
          </button>
        }
      >
        <ShortcutCatcher categoryId={categoryId} />
      </UiPopoverToggle>
      <UiSwitch
        aria-label={label}
        checked={!disabled}
        disabled={!canEdit}
        onChange={(on) => change({ disabled: !on })}
      />
    </div>
  )
})

/** The categories of a project's breakdown. */
export const BreakdownTagsPage = view('production/breakdown-tags-page', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  // Without this right the page can still be read: the button for a new category is left out, and
  // the other controls are disabled.
  const canEdit = subscribe('can-edit-production-settings?')
  const production = subscribe('production-settings')
  // Categories belong to a project, so without its settings there is only a hint. The code below
  // can rely on production being there.
  if (!production) return <p>{translate('breakdown.no-project', 'Add this script to a project to break it down.')}</p>
  return (
    <div className="tw:flex tw:flex-col">
      {canEdit && (
        <UiKitButton
          id="production-tag-new-btn"
          variant="outline"
          size="sm"
          icon="phosphor/plus"
          className="tw:self-end"
          label={translate('breakdown.new-tag', 'New category')}
          event={event('add-breakdown-tag')}
        />
      )}
      {subscribe('breakdown-tags')
        .filter(({ hidden }) => !hidden)
        .map((category) => (
          <CategoryRow key={category.id} category={category} canEdit={canEdit} />
        ))}
      <hr className="tw:h-4 tw:border-0" />
      <SwitchRow
        label={translate('breakdown.no-merge', 'Do not suggest merging elements')}
        description={translate(
          'breakdown.no-merge-hint',
          'Stop asking whether to merge new elements with matching text in the same category.',
        )}
        checked={production.skipMergeSuggestions === true}
        disabled={!canEdit}
        onChange={(skip) => dispatch(event('set-merge-suggestions', { skip }))}
      />
      <SettingsRow
        label={translate('breakdown.paper-language', 'Language on paper')}
        description={translate(
          'breakdown.paper-language-hint',
          'Of call sheets, schedules and reports, for everybody in the project.',
        )}
        htmlFor="paper-language"
      >
        <UiSelect
          id="paper-language"
          disabled={!canEdit}
          value={production.language ?? 'en'}
          options={languages}
          onChange={(language) => dispatch(event('set-paper-language', { language: language as PaperLanguageId }))}
          align="end"
        />
      </SettingsRow>
    </div>
  )
})
