/*
 * Draws one stashed item as a card: a title row with its buttons, and under it one large button
 * holding the author, the age and the opening paragraphs. Everything shown comes from
 * subscriptions by the item's id, and every change leaves as an event, so the card keeps no state
 * of its own. The paragraphs are looked up as the ordered children of the item, and each is drawn
 * by a small view that subscribes to that paragraph alone. Whether the item is open, omitted or
 * editable decides between a title field and a plain heading, and whether the card can be dragged.
 */
import { childOrder, kindOfText, richTextOf, richtextKeys } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, dragSource, RichTextView, timeAgo, UiKitButton, useClock } from '#page/kit'
import { StashTitleField } from './stash-title'

/** Paragraphs of an item that the list shows. */
const shown = 5

/** Each text of a paragraph as it would stand alone. */
const FirstLines = view<{ paragraphId: Id }>('stash/first-lines', ({ paragraphId }, { subscribe }) => {
  // The format of the paragraph itself, used below for each text that has no other kind of its
  // own.
  const own = subscribe('paragraph-format', paragraphId)
  const { elements } = subscribe('document-format')
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  if (!paragraph) return null
  return richtextKeys(paragraph).map((field) => {
    const kind = kindOfText(paragraph, field)
    // A text whose kind differs from its paragraph's takes that kind's format from the document.
    // With the same kind, or when the document has no entry for it, the paragraph's own format
    // applies. The default of 0 keeps the padding a number when a format names no indent; an
    // indent of 8 becomes 2ch.
    const { indent = 0, caps } = (kind !== paragraph.kind && elements[kind]) || own
    return (
      <span
        key={field}
        className={cn('tw:block tw:truncate tw:whitespace-pre', caps && 'tw:uppercase')}
        style={{ paddingLeft: `${indent / 4}ch` }}
      >
        <RichTextView text={richTextOf(paragraph, field)} />
      </span>
    )
  })
})

const Since = view<{ createdAt: number | undefined }>('stash/since', ({ createdAt }, { translate }) => {
  const now = useClock(60_000)
  // The clock value may be older than an item that was just put away. With now at 1000 and
  // createdAt at 5000 the age is measured to 5001, so it is 1 ms and not negative. Without
  // createdAt the result is false, which React draws as nothing.
  return createdAt !== undefined && timeAgo(createdAt, { translate, now: Math.max(now, createdAt + 1) })
})

/** One item: its title, who put it away and when, and how it begins. It can be dragged into the script. */
export const StashCard = view<{ stashId: Id }>('stash/stash-card', ({ stashId }, context) => {
  const { subscribe, dispatch, translate } = context
  const item = subscribe('paragraph-by-id', stashId)
  const ids = subscribe('order-ids', childOrder(stashId)) ?? []
  if (!item) return null
  const open = subscribe('open-stash-item') === stashId
  const canEdit = subscribe('can-edit-topic?')
  const author = subscribe('account-by-id', item.authorId ?? '')?.name
  // The title is fixed text while the item is open, since the editor has a field for the same
  // title, and also for readers who can't edit and for omitted scenes, whose label is not their
  // own name.
  const still = open || !canEdit || item.omitted
  const title = item.omitted ? translate('stash.omitted-scene', 'Omitted scene') : item.name?.trim()
  // Uses || because a name of blanks is trimmed to an empty text, which must also fall back. The
  // variable title stays empty then, and the heading goes by that to turn faint and italic.
  const name = title || translate('stash.untitled', 'Untitled stash')
  return (
    <article
      id={`stash-item-${stashId}`}
      aria-label={name}
      {...(canEdit && !open && dragSource(context, { kind: 'stash', id: stashId, name }))}
      className={cn(
        'tw:group/card tw:relative tw:pt-2 tw:pr-5 tw:pb-3 tw:pl-12',
        open && 'tw:before:absolute tw:before:inset-y-2 tw:before:left-0 tw:before:w-0.75 tw:before:bg-mark',
      )}
    >
      <div className="tw:flex tw:h-6.5 tw:items-center tw:gap-1 tw:touch:h-10">
        {still ? (
          <h3
            className={cn(
              'tw:written tw:min-w-0 tw:flex-1 tw:truncate',
              !title && 'tw:text-faint-foreground tw:italic',
            )}
          >
            {name}
          </h3>
        ) : (
          <StashTitleField stashId={stashId} className="tw:-ml-2" />
        )}
        {canEdit && item.omitted && (
          <UiKitButton
            variant="quiet"
            size="xs"
            label={translate('stash.un-omit-short', 'Un-omit')}
            event={event('un-omit-scene', { stashId })}
          />
        )}
        {canEdit && (
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/trash"
            iconSize={16}
            tooltip={{ label: translate('stash.delete', 'Delete stash'), side: 'top' }}
            className="tw:opacity-0 tw:group-hover/card:opacity-100 tw:focus-visible:opacity-100 tw:touch:opacity-100"
            event={event('delete-stash-item', { stashId })}
          />
        )}
      </div>
      <button
        type="button"
        aria-expanded={open}
        className="tw:block tw:w-full tw:rounded-sm tw:text-left tw:text-xs tw:text-muted-foreground tw:transition-colors tw:hover:text-foreground"
        onClick={() => dispatch(event('stash-item-open', { stashId, open: true }))}
      >
        <span className="tw:block tw:truncate tw:text-faint-foreground">
          {author} <Since createdAt={item.createdAt} />
        </span>
        <span className="tw:written tw:mt-1 tw:block">
          {ids.slice(0, shown).map((id) => (
            <FirstLines key={id} paragraphId={id} />
          ))}
          {ids.length > shown && '...'}
        </span>
      </button>
    </article>
  )
})
