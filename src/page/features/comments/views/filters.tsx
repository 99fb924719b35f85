import { untagged } from '#domain/comments'
import { event, saveSetting, setting, view } from '#page/core'
import { UiCheckbox, UiCombobox, UiKitButton, UiSelect } from '#page/kit'

const fieldsKey = 'comment-filter-fields'
const fieldsId = 'comments-filter-fields'

const FilterFields = view('comments/filter-fields', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { author, tag, mentioningMe, resolved } = subscribe('comments-ui')?.filter ?? {}
  const authors = [...new Set([...subscribe('comment-threads').values()].map(({ root }) => root.author))]
  const withoutGone = subscribe('comment-filter').withoutDeletedText === true
  const people = authors
    .map((id) => ({ value: id, label: subscribe('account-by-id', id)?.name ?? '?' }))
    .sort((a, b) => a.label.localeCompare(b.label))
  const labels = {
    author: translate('comments.written-by', 'Written by'),
    tag: translate('comments.tag-filter', 'Tag'),
    accounts: translate('comments.all-accounts', 'All accounts'),
    tags: translate('comments.all-tags', 'All tags'),
  }
  return (
    <div id={fieldsId} className="tw:grid tw:grid-cols-2 tw:gap-2 tw:pt-2 tw:pr-5 tw:pb-3 tw:pl-12">
      <div className="tw:grid tw:gap-1 tw:font-medium">
        {labels.author}
        <UiCombobox
          aria-label={labels.author}
          className="tw:w-full tw:min-w-0"
          placeholder={labels.accounts}
          value={author}
          options={[{ value: '', label: labels.accounts }, ...people]}
          onChange={(value) => dispatch(event('set-comment-filter', { changes: { author: value || undefined } }))}
        />
      </div>
      <div className="tw:grid tw:gap-1 tw:font-medium">
        {labels.tag}
        <UiCombobox
          aria-label={labels.tag}
          className="tw:w-full tw:min-w-0"
          placeholder={labels.tags}
          value={tag}
          options={[
            { value: '', label: labels.tags },
            ...subscribe('comment-tags').map(({ id, name, color }) => ({
              value: id,
              label: name,
              color: color ?? 'gray',
            })),
            { value: untagged, label: translate('comments.untagged', 'Untagged') },
          ]}
          onChange={(value) => dispatch(event('set-comment-filter', { changes: { tag: value || undefined } }))}
        />
      </div>
      <div className="tw:col-span-2 tw:-ml-7 tw:grid tw:gap-2 tw:pt-1">
        <UiCheckbox
          label={translate('comments.mentioning-me', 'Only mentioning me')}
          checked={mentioningMe}
          onChange={(checked) => dispatch(event('set-comment-filter', { changes: { mentioningMe: checked } }))}
        />
        <UiCheckbox
          label={translate('comments.include-resolved', 'Include resolved comments')}
          checked={resolved}
          onChange={(checked) => dispatch(event('set-comment-filter', { changes: { resolved: checked } }))}
        />
        <UiCheckbox
          label={translate('comments.include-deleted', 'Include comments in deleted text')}
          checked={!withoutGone}
          event={saveSetting(setting('comments', 'excludeDeletedText'), withoutGone ? undefined : true)}
        />
      </div>
    </div>
  )
})

/** What is left out of the list, and in which order the rest stands. */
export const CommentFilters = view('comments/comment-filters', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const open = subscribe('ui-flag-open?', fieldsKey) === true
  const { author, tag, mentioned, resolved, withoutDeletedText } = subscribe('comment-filter')
  const active = [
    author !== undefined && (subscribe('account-by-id', author)?.name ?? '?'),
    tag !== undefined &&
      (subscribe('comment-tags').find(({ id }) => id === tag)?.name ?? translate('comments.untagged', 'Untagged')),
    mentioned !== undefined && translate('comments.mentioning-me', 'Only mentioning me'),
    resolved && translate('comments.resolved-included', 'Resolved included'),
    withoutDeletedText && translate('comments.deleted-excluded', 'Deleted text excluded'),
  ].filter((text): text is string => typeof text === 'string')
  const sort = translate('comments.sort', 'Sort')
  return (
    <>
      <div className="tw:flex tw:h-8 tw:items-center tw:px-3 tw:touch:h-11">
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/funnel-simple"
          label={translate('comments.filters', 'Filters')}
          aria-expanded={open}
          aria-controls={fieldsId}
          className="tw:gap-3"
          event={event('toggle-ui-flag', { key: fieldsKey })}
        >
          {active.length > 0 && (
            <span className="tw:-ml-1 tw:rounded-sm tw:bg-primary-wash tw:px-1 tw:text-xs tw:text-primary-text">
              {active.length}
            </span>
          )}
        </UiKitButton>
        <span className="tw:ml-auto tw:text-faint-foreground">{sort}</span>
        <UiSelect
          look="bare"
          size="sm"
          align="end"
          aria-label={sort}
          value={subscribe('user-setting', setting('comments', 'sort')) ?? 'last-reply'}
          options={[
            { value: 'last-reply', label: translate('comments.by-reply', 'Last reply') },
            { value: 'date', label: translate('comments.by-date', 'Date') },
            { value: 'page', label: translate('comments.by-page', 'Page') },
          ]}
          onChange={(value) => dispatch(saveSetting(setting('comments', 'sort'), value))}
        />
      </div>
      {open && <FilterFields />}
      {!open && active.length > 0 && (
        <p className="tw:truncate tw:pr-5 tw:pl-12 tw:text-xs tw:text-faint-foreground">{active.join(' · ')}</p>
      )}
    </>
  )
})
