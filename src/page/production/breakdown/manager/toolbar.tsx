/*
 * Draws the bar above the elements: where one is, a search field, and the actions on what is
 * chosen. Everything is read from the 'shown-elements' subscription and changed by events, so the
 * bar and the list agree on the category, the opened element and the chosen ids. Which category
 * name is being edited is in the manager's state too; only the typed draft is local to the field.
 * With an element open, the bar drops the search and offers that element's own actions.
 */
import { useState } from 'react'
import type { Category } from '#domain/breakdown'
import { nameTogether } from '#domain/operations'
import { event, view } from '#page/core'
import { coloredMenuItems, UiColorDot, UiDropdown, UiIcon, UiKitButton, UiSearchField, UiTextField } from '#page/kit'
import { MergeForm } from '../merge-dialog'
import { TaggingActions } from '../tagging-actions'
import { TaggingName } from '../tagging-text'

/**
 * Depends on an ancestor with the class tw:group, which is the outer element of Toolbar; without
 * it, hovering would not reveal the pencil buttons. Keyboard focus and touch reveal them as well.
 */
const onHover = 'tw:opacity-0 tw:group-hover:opacity-100 tw:focus-visible:opacity-100 tw:touch:opacity-100'

const CategoryNameField = view<{ category: Category }>('production/category-name', ({ category }, context) => {
  const { dispatch, translate } = context
  // The draft starts from the label and does not follow it afterwards, so a change from elsewhere
  // does not overwrite what is being typed.
  const [name, setName] = useState(category.label)
  // Keeps the label as it was when the field opened, since this state has no setter. Together with
  // the present label and the typed one, it lets nameTogether see what changed on either side in
  // the meantime.
  const [asked] = useState(category.label)
  // Clearing namedId is what takes the field away; both saving and giving up end with it.
  const done = event('change-elements-manager', { namedId: undefined })
  const save = () => {
    // A name of nothing but spaces trims to an empty one, so no edit is sent and the old label
    // stays. The same goes for a result equal to the present label.
    const label = name.trim() && nameTogether(asked, category.label, name.trim())
    if (label && label !== category.label)
      dispatch(event('edit-breakdown-tag', { categoryId: category.id, changes: { label } }))
    dispatch(done)
  }
  return (
    <>
      <UiTextField
        id="breadcrumb-tag-name"
        size="sm"
        className="tw:w-48"
        autoFocus
        maxLength={100}
        placeholder={translate('breakdown.tag-name', 'Category name')}
        aria-label={translate('breakdown.tag-name', 'Category name')}
        value={name}
        onFocus={({ target }) => target.select()}
        onChange={(text) => setName(String(text ?? ''))}
        onKeyDown={(keyEvent) => {
          const { key, nativeEvent } = keyEvent
          // While an input method is composing, Enter and Escape belong to it: Enter accepts the
          // composed characters and must not save a half-written name.
          if ((key !== 'Enter' && key !== 'Escape') || nativeEvent.isComposing) return
          keyEvent.preventDefault()
          // Enter saves, while Escape closes the field and drops the draft.
          if (key === 'Enter') save()
          else dispatch(done)
        }}
      />
      <UiKitButton variant="outline" size="sm" label={translate('breakdown.save', 'Save')} onClick={save} />
    </>
  )
})

/** Where one is: in a category, or at one of its things. */
const Breadcrumb = view('production/elements-breadcrumb', (_props, { subscribe, dispatch, translate }) => {
  const { category, opened } = subscribe('shown-elements')
  // Two different rights: renaming an opened element is editing the topic, while the name and
  // color of a category belong to the production's settings.
  const canEdit = subscribe(opened ? 'can-edit-topic?' : 'can-edit-production-settings?')
  // There is no category when no tag is enabled, because 'shown-elements' otherwise falls back to
  // the first enabled one.
  if (!category) return <b>{translate('breakdown.elements-word', 'Elements')}</b>
  // With an element open, the category's name becomes the way back: clearing openId returns to the
  // list, and the category, filter and sort in the state stay as they were.
  if (opened)
    return (
      <>
        <UiKitButton
          variant="link"
          className="tw:text-muted-foreground tw:hover:text-foreground"
          label={category.label}
          event={event('change-elements-manager', { openId: undefined })}
        />
        <UiIcon icon="phosphor/caret-right" size={12} className="tw:text-icon" />
        <TaggingName
          taggingId={opened.id}
          placeholder={translate('breakdown.tagging-name', 'Element name…')}
          className="tw:max-w-fit tw:font-semibold"
        />
        {canEdit && (
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/pencil-simple"
            className={onHover}
            tooltip={translate('breakdown.rename', 'Rename')}
            event={event('rename-tagging', { taggingId: opened.id })}
          />
        )}
      </>
    )
  // The name field appears when namedId matches the category shown, so moving to another category
  // hides it. Its key is the category's id, which makes React start a fresh draft for each
  // category instead of reusing the state of the last one.
  return (
    <>
      <span className="tw:-mx-2 tw:flex">
        <UiColorDot
          small
          showNone={false}
          color={category.color}
          disabled={!canEdit}
          onChange={(color) =>
            color && dispatch(event('edit-breakdown-tag', { categoryId: category.id, changes: { color } }))
          }
        />
      </span>
      {subscribe('elements-manager')?.namedId === category.id ? (
        <CategoryNameField key={category.id} category={category} />
      ) : (
        <>
          <b className="tw:truncate tw:font-semibold">{category.label}</b>
          {canEdit && (
            <UiKitButton
              variant="quiet"
              size="xs"
              icon="phosphor/pencil-simple"
              className={onHover}
              tooltip={translate('breakdown.edit-category', 'Edit category')}
              event={event('change-elements-manager', { namedId: category.id })}
            />
          )}
        </>
      )}
    </>
  )
})

/** Says where one is, finds, and changes what is chosen. */
export const Toolbar = view('production/elements-toolbar', (_props, { subscribe, dispatch, translate }) => {
  // The chosen ids are the opened element alone or, in the list, the selected rows that pass the
  // filter. A selected element that the search hides is thus not merged or moved.
  const { category, others, opened, chosenIds, text = '' } = subscribe('shown-elements')
  const disabled = chosenIds.length === 0 || others.length === 0
  return (
    <div className="tw:group tw:flex tw:h-12 tw:shrink-0 tw:items-center tw:gap-2 tw:pr-4 tw:pl-6">
      <div className="tw:flex tw:min-w-0 tw:flex-1 tw:items-center tw:gap-2">
        <Breadcrumb />
      </div>
      {!opened && (
        <UiSearchField
          id="element-filter"
          className="tw:w-70"
          placeholder={translate('breakdown.filter', 'Filter elements...')}
          value={text}
          onChange={(next) => dispatch(event('change-elements-manager', { text: String(next ?? '') }))}
        />
      )}
      {subscribe('can-edit-topic?') && (
        <>
          <UiDropdown
            variant="outline"
            size="default"
            align="end"
            flagKey="elements-merge"
            contentClassName="tw:p-4"
            label={translate('breakdown.merge-button', 'Merge')}
            disabled={disabled}
            content={
              <MergeForm
                taggingIds={chosenIds}
                onClose={() => dispatch(event('close-ui-flag', { key: 'elements-merge' }))}
              />
            }
          />
          <UiDropdown
            variant="outline"
            size="default"
            align="end"
            label={translate('breakdown.change-category', 'Change category')}
            disabled={disabled}
            items={coloredMenuItems(others, category?.id, (categoryId) =>
              event('change-tagging-category', { taggingIds: chosenIds, categoryId }),
            )}
          />
        </>
      )}
      {opened && <TaggingActions taggingId={opened.id} />}
    </div>
  )
})
