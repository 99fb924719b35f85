/*
 * Lets an item's title be edited in a plain input that holds the typed text apart from the stored
 * name. What was typed is compared with the stored name and sent as one 'set-fields' event with
 * the old and the new value. Enter and Escape both leave the field by blurring it, so neither
 * discards the text.
 */
import { childOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, untilLeft, useTyping } from '#page/kit'

interface StashTitleFieldProps {
  stashId: Id
  className?: string
}

/** An item's title, to be typed over in place. Leaving it keeps what was typed; blanks alone are no title. */
export const StashTitleField = view<StashTitleFieldProps>('stash/stash-title-field', (props, context) => {
  const { stashId, className } = props
  const { subscribe, dispatch, translate } = context
  const name = subscribe('paragraph-by-id', stashId)?.name ?? ''
  const keep = (typed: string, stored: string) => {
    // Typing ' Act ' over a stored 'Act' sends nothing, as the trimmed texts are equal. Typing
    // blanks over 'Act' sends a new name of undefined, because record turns an empty text into no
    // name.
    const next = typed.trim()
    const record = (text: string) => ({ name: text || undefined })
    if (next !== stored) dispatch(event('set-fields', { id: stashId, old: record(stored), new: record(next) }))
  }
  const typing = useTyping(name, keep, untilLeft)
  return (
    <input
      value={typing.value}
      onChange={({ target }) => typing.onChange(target.value)}
      onBlur={typing.onBlur}
      placeholder={translate('stash.untitled', 'Untitled stash')}
      aria-label={translate('stash.title', 'Title')}
      className={cn(
        'tw:written tw:min-w-0 tw:flex-1 tw:touch:h-11 tw:truncate tw:rounded-sm tw:bg-transparent tw:outline-none tw:placeholder:text-faint-foreground tw:placeholder:italic tw:hover:bg-light-ui-off tw:focus:bg-page tw:focus:inset-ring tw:focus:inset-ring-ring',
        className,
      )}
      onKeyDown={(keyboardEvent) => {
        // While an input method is composing, Enter belongs to it and must not end the editing.
        if (keyboardEvent.nativeEvent.isComposing || (keyboardEvent.key !== 'Enter' && keyboardEvent.key !== 'Escape'))
          return
        keyboardEvent.preventDefault()
        keyboardEvent.stopPropagation()
        // Blurring comes first, so onBlur has run before the focus goes on to the item's text.
        // That last step is for Enter in the open item only; Escape just leaves.
        keyboardEvent.currentTarget.blur()
        if (keyboardEvent.key === 'Enter' && subscribe('open-stash-item') === stashId)
          dispatch(event('focus-paragraph', { orderPath: childOrder(stashId) }))
      }}
    />
  )
})
