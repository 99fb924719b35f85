/*
 * Provides the editable name and description of a tagging as fields of the page's own editor. Both
 * edit the tagging as a paragraph in taggingsOrder, and both are read-only without the right to
 * edit. Their key handlers lead from one place to the next: from the name to the script or to what
 * the caller names, from the description back to the name or to the script.
 */
import { taggingsOrder } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { type AppEvent, event, view } from '#page/core'
import { atOnce, BlockFieldContainer, InlineFieldContainer } from '#page/editor'
import { cn } from '#page/kit'

interface TaggingNameProps {
  taggingId: Id
  /** What Enter leads to; the script, unless told otherwise. */
  next?: AppEvent
  placeholder?: string
  className?: string
}

/**
 * Shared by both fields as the way back to the script.
 */
const leave = event('return-to-writing-place')

/** What a thing is called. */
export const TaggingName = view<TaggingNameProps>('production/tagging-name', (props, context) => {
  const { subscribe, translate } = context
  const { taggingId, next = leave, className } = props
  const { placeholder = translate('breakdown.edit-title', 'Edit element name…') } = props
  return (
    <InlineFieldContainer
      paragraphId={taggingId}
      orderPath={taggingsOrder}
      readOnly={!subscribe('can-edit-topic?')}
      placeholder={placeholder}
      className={cn('tw:written tw:min-w-0 tw:flex-1', className)}
      keys={(name) => {
        // These keys leave the name instead of breaking the line or moving the focus. The result
        // tells whether the key was used here; other keys give false.
        const leads = ['Enter', 'S-Enter', 'Mod-Enter', 'Tab'].includes(name)
        if (leads) atOnce(context, next)
        return leads
      }}
    />
  )
})

/**
 * Puts the focus into the description. The order path has to go along, since a tagging does not
 * lie in the main order.
 */
export const describeEvent = (taggingId: Id): AppEvent =>
  event('focus-paragraph', { paragraphId: taggingId, orderPath: taggingsOrder, field: 'description' })

/** What else there is to say about it. */
export const TaggingDescription = view<{ taggingId: Id; placeholder: string; className?: string }>(
  'production/tagging-description',
  ({ taggingId, placeholder, className }, context) => (
    <BlockFieldContainer
      paragraphId={taggingId}
      orderPath={taggingsOrder}
      field="description"
      readOnly={!context.subscribe('can-edit-topic?')}
      placeholder={placeholder}
      className={cn('tw:written tw:whitespace-pre-wrap', className)}
      keys={(name) => {
        // Plain Enter is not listed, so it gives false and is left to the field, where a
        // description may have several lines.
        if (name === 'S-Tab') atOnce(context, event('rename-tagging', { taggingId }))
        else if (name === 'Mod-Enter') atOnce(context, leave)
        else return false
        return true
      }}
    />
  ),
)
