/*
 * Edits the tags of a script with a text field that suggests known tags, and shows the script's
 * own tags as chips. The typed text and whether the list is open are local; the tags themselves
 * change only through events and come back with the script. Typed text is cleaned first, then used
 * to filter the suggestions, and it becomes a tag on Enter or when a suggestion is chosen.
 */
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { event, view } from '#page/core'
import { cn, Listbox, optionId, UiAnchoredPopover, UiTextField } from '#page/kit'
import type { Script } from '#protocol'

/**
 * Letters and digits of any script may stand in a tag, and so may "_", "/" and "-". Spaces are
 * removed and not replaced: "Season 2!" becomes "Season2".
 */
const notInTags = /[^\p{L}\p{N}_/-]/gu

/**
 * Spreads into a new array first, so the sort leaves the caller's collection as it was.
 */
const byName = (tags: Iterable<string>) => [...tags].sort((a, b) => a.localeCompare(b))

/**
 * Without `onRemove` the chips are disabled and only show the tags.
 */
export const TagChips = view<{ tags: Iterable<string>; onRemove?: (tag: string) => void }>(
  'settings/tag-chips',
  ({ tags, onRemove }, { translate }) => {
    // The chip that was pressed once. There is only one, so pressing another chip moves the mark
    // there and removes nothing.
    const [selected, setSelected] = useState<string>()
    const shown = byName(tags)
    return (
      <div className="tw:flex tw:flex-wrap tw:gap-1.5 tw:empty:hidden">
        {shown.map((tag) => (
          <button
            key={tag}
            type="button"
            disabled={!onRemove}
            aria-pressed={onRemove && tag === selected}
            title={onRemove && translate('info.remove-tag', 'Press twice to remove')}
            className={cn(
              'tw:written tw:h-6 tw:rounded-full tw:px-2.5 tw:text-sm tw:transition-colors tw:touch:h-11',
              tag === selected
                ? 'tw:bg-destructive-wash tw:text-destructive'
                : 'tw:bg-primary-wash tw:text-primary-text',
            )}
            onClick={() => {
              // Both lines compare with the `selected` of this render, so setting the state first
              // doesn't disturb the check below. The second press also clears the mark, or the
              // same tag would come back marked if it were added again.
              setSelected(tag === selected ? undefined : tag)
              if (tag === selected) onRemove?.(tag)
            }}
          >
            {tag}
          </button>
        ))}
      </div>
    )
  },
)

/** Words that a script is found by. A tag with "/" lies in the folder before it: a season in its series. */
export const TagField = view<{ script: Script }>('settings/tag-field', ({ script }, context) => {
  const { subscribe, dispatch, translate } = context
  const own = script.settings.tags ?? new Set<string>()
  const listId = useId()
  const anchor = useRef<HTMLDivElement>(null)
  const [text, setText] = useState('')
  const [open, setOpen] = useState(false)
  const known = subscribe('known-tags')?.tags ?? []
  // Upper and lower case count here: "est" doesn't find "Estuary". Empty text matches every known
  // tag that the script doesn't have yet.
  const suggestions = byName(known).filter((tag) => !own.has(tag) && tag.startsWith(text))
  const add = (tag: string) => {
    // Empty text, slashes alone and tags the script already has are not sent. The field is emptied
    // in these cases too.
    if (tag.replaceAll('/', '') && !own.has(tag)) dispatch(event('add-script-tag', { scriptId: script.id, tag }))
    setText('')
  }
  // The parameter hides the imported `event` inside this function, so events of the app have to be
  // made outside it, as `add` does.
  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    // While an input method is composing, Enter and Tab belong to it. Without this, confirming a
    // word would already add the tag.
    if (event.nativeEvent.isComposing) return
    const { key, shiftKey } = event
    // Going on to the next field stays possible where there is nothing to complete.
    const completes = key === 'Tab' && !shiftKey && text !== ''
    // Other keys go on as usual. Escape is held back only while the list is open, so a second
    // Escape reaches whatever lies around the field.
    if (key !== 'Enter' && !completes && !(key === 'Escape' && open)) return
    event.preventDefault()
    event.stopPropagation()
    // Enter takes the text as typed, not the first suggestion. Tab completes instead: "Est"
    // becomes "Estuary", and a second Tab makes it "Estuary/", which narrows the suggestions to
    // that folder.
    if (key === 'Enter') add(text)
    else if (key === 'Escape') setOpen(false)
    else if (suggestions[0] !== undefined) setText(text === suggestions[0] ? `${text}/` : suggestions[0])
  }
  return (
    <div className="tw:flex tw:flex-col tw:gap-2">
      <div ref={anchor}>
        <UiTextField
          id={`doc-info-tag-${script.id}`}
          label={translate('info.tags', 'Tags')}
          description={translate('info.tags-hint', "may contain '/' for nested folders, e.g. %1", ['Estuary/Season-2'])}
          placeholder={translate('info.tags-placeholder', 'Type to add new tag or search existing')}
          role="combobox"
          aria-autocomplete="list"
          aria-expanded={open && suggestions.length > 0}
          aria-controls={listId}
          aria-activedescendant={open && suggestions.length > 0 ? optionId(listId, 0) : undefined}
          autoComplete="off"
          maxLength={100}
          value={text}
          onChange={(value) => {
            setText(String(value ?? '').replace(notInTags, ''))
            setOpen(true)
          }}
          onFocus={() => setOpen(true)}
          onBlur={() => setOpen(false)}
          onKeyDown={press}
        />
      </div>
      <UiAnchoredPopover
        open={open && suggestions.length > 0}
        anchor={anchor}
        keepFocus
        sameWidth
        onClose={() => setOpen(false)}
      >
        <Listbox
          id={listId}
          count={suggestions.length}
          active={0}
          maxHeight={188}
          className="tw:written"
          onChoose={(index) => suggestions[index] !== undefined && add(suggestions[index])}
          renderOption={(index) => suggestions[index]}
        />
      </UiAnchoredPopover>
      <TagChips tags={own} onRemove={(tag) => dispatch(event('remove-script-tag', { scriptId: script.id, tag }))} />
    </div>
  )
})
