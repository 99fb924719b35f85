/*
 * Draws a field that holds chosen tokens, an input and a list of entries below it. The text, the
 * tokens and the entries belong to the parent: the field only reports typing, removals, choices
 * and finished text through callbacks, and shows whatever comes back as props. Its own state is
 * whether the input has the focus and which entry the keyboard is at. Keys go through one handler
 * that decides between removing, clearing, choosing, finishing and moving, and the focus returns
 * to the input after a choice or a removal.
 */
import { type ClipboardEvent, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react'
import { view } from '#page/core'
import { UiBadge } from '../callouts/badge'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import type { IconId } from '../icon/icon-id'
import { typedText } from '../parts/field'
import { UiAnchoredPopover } from '../popover/popover'
import type { Tooltip } from '../tooltip/tip'
import { Listbox, leavesBackwards, optionId, useListPosition } from './listbox'

/** Something chosen, as it stands in the field. */
export interface Token {
  /**
   * Must be unique within the field: besides being the React key it goes into the ids of the label
   * and of the remove button.
   */
  key: string
  label: ReactNode
  /** Something is wrong with it. */
  invalid?: boolean
  tooltip?: Tooltip
  /**
   * Has to take the token out of `tokens`, as the field keeps no copy. Backspace in an empty input
   * calls it for the last token, and a click on the label calls it for an invalid one.
   */
  onRemove: () => void
}

export interface TokenEntry {
  key: string
  content: ReactNode
  onChoose: () => void
}

export interface TokenFieldProps {
  inputId?: string
  icon: IconId
  tokens: readonly Token[]
  /** What can be chosen now, in order. */
  entries: readonly TokenEntry[]
  /**
   * The input shows exactly this, so typing has no effect until the parent passes on what
   * `onQuery` gave it.
   */
  query: string
  onQuery: (query: string) => void
  /** The entry that the keyboard is at after each change of the text. */
  startAt?: number
  /** Between the last entry and the first lies a place where none is taken. */
  restsBefore?: boolean
  /** Also lists what there is while nothing is typed. */
  listsAll: boolean
  /** The typed text is finished: Enter while no entry is taken, or leaving the field. */
  onCommit?: (text: string, left: boolean) => boolean
  onPaste?: (event: ClipboardEvent<HTMLInputElement>) => void
  placeholder: string
  invalid?: boolean
  disabled?: boolean
  /**
   * Stands in the list's place when there are no entries. That happens only while something is
   * typed, because an empty text without entries keeps the list shut.
   */
  empty?: ReactNode
  maxHeight?: number | string
  autoFocus?: boolean
  'aria-label'?: string
}

/** Several things in one field: what is chosen stands before the caret, what can be chosen lies below. */
export const TokenField = view<TokenFieldProps>('kit/token-field', (props, { translate }) => {
  const { icon, tokens, entries, query, onQuery, listsAll, onCommit, placeholder, invalid, disabled, empty } = props
  const ownId = useId()
  const inputId = props.inputId ?? ownId
  const listId = `${ownId}-listbox`
  const field = useRef<HTMLDivElement>(null)
  const input = useRef<HTMLInputElement>(null)
  const [focused, setFocused] = useState(false)
  // A negative `active` means that no entry is taken; the key handler and `aria-activedescendant`
  // both test for it.
  const { active, setPosition, move } = useListPosition(entries.length, { restsBefore: props.restsBefore ?? false })
  const [listedFor, setListedFor] = useState(query)
  // Done while rendering rather than in an effect, so React starts over before it shows the new
  // text with the old position. It also catches a text that the parent changed by itself. Storing
  // the new text first is what ends the repetition.
  if (listedFor !== query) {
    setListedFor(query)
    setPosition(props.startAt ?? 0)
  }
  // With nothing typed, `listsAll` and three entries open the list, and no entries keep it shut.
  // Once 'ab' is typed it is open even without entries, to show `empty`.
  const open = focused && !disabled && (query !== '' || (listsAll && entries.length > 0))

  const choose = (index: number) => {
    entries[index]?.onChoose()
    // A choice may leave the text as it was, and then the reset during rendering doesn't run.
    setPosition(0)
    input.current?.focus()
  }
  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    // While an input method composes a character, Enter and the arrows belong to it and must not
    // choose or move here.
    if (event.nativeEvent.isComposing || leavesBackwards(event)) return
    // For keys that the field uses up: the browser doesn't act on them, and handlers further out
    // that wait for them to bubble don't either.
    const take = () => {
      event.preventDefault()
      event.stopPropagation()
    }
    // With text in the input Backspace goes on to edit it; only an empty one reaches back to the
    // tokens.
    if (event.key === 'Backspace' && query === '') {
      const last = tokens.at(-1)
      if (last) {
        take()
        last.onRemove()
      }
    } else if (event.key === 'Escape') {
      // Escape goes in steps. With 'ab' typed the first press clears the text; if the list is
      // still open for the empty text, the next one leaves the field; with nothing open and
      // nothing typed the key is left to whatever is around.
      if (!open && query === '') return
      take()
      if (query === '') input.current?.blur()
      else onQuery('')
    } else if (event.key === 'Enter' || event.key === 'Tab') {
      // What can't be seen is not chosen: without a list Tab moves on, and Enter only finishes what was typed.
      if (open && active >= 0) {
        // Tab chooses here just as Enter does, so it doesn't move the focus on while an entry is
        // taken.
        take()
        choose(active)
      } else if (event.key === 'Enter' || open) {
        // Tab comes here only with an open list in which no entry is taken. Enter also comes here
        // with the list shut, so `onCommit` must be ready for an empty text.
        take()
        onCommit?.(query, false)
      }
    } else if (open) move(event)
  }
  return (
    <div ref={field}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the field inside has the keyboard */}
      <div
        data-slot="token-field"
        className={cn(
          'tw:flex tw:min-h-(--field-height) tw:cursor-text tw:items-start tw:gap-2 tw:rounded-md tw:bg-page tw:px-2.5 tw:py-1.5 tw:touch:py-1 tw:inset-ring tw:inset-ring-input tw:transition-shadow tw:focus-within:inset-ring-ring tw:focus-within:ring-3 tw:focus-within:ring-ring/28',
          invalid && 'tw:inset-ring-destructive',
          disabled && 'tw:bg-transparent tw:text-faint-foreground tw:inset-ring-dark-ui-off',
        )}
        onClick={() => input.current?.focus()}
      >
        <UiIcon icon={disabled ? 'phosphor/prohibit' : icon} className="tw:mt-0.5 tw:text-icon tw:touch:mt-2" />
        <div className="tw:flex tw:min-w-0 tw:flex-1 tw:flex-wrap tw:items-center tw:gap-1">
          {tokens.map((token) => (
            <UiBadge
              key={token.key}
              tooltip={token.tooltip}
              className={cn(
                'tw:max-w-full tw:pr-0 tw:touch:h-9',
                token.invalid && 'tw:bg-destructive-wash tw:text-destructive',
              )}
            >
              {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: its button does the same */}
              <span
                id={`${ownId}-${token.key}`}
                className="tw:truncate"
                // What is wrong goes back into the field to be mended.
                onClick={token.invalid ? token.onRemove : undefined}
              >
                {token.label}
              </span>
              <button
                type="button"
                disabled={disabled}
                id={`${ownId}-${token.key}-remove`}
                aria-label={translate('pick.remove', 'Remove')}
                aria-labelledby={`${ownId}-${token.key}-remove ${ownId}-${token.key}`}
                className="tw:finger tw:grid tw:size-5 tw:place-items-center tw:rounded-sm tw:hover:tint tw:touch:size-9"
                onClick={(event) => {
                  // The box around it focuses the input on a click as well; here that is done
                  // below, after the removal.
                  event.stopPropagation()
                  token.onRemove()
                  // The button goes away with its token, and the keyboard would otherwise lose its
                  // place.
                  input.current?.focus()
                }}
              >
                <UiIcon icon="phosphor/x" size={12} />
              </button>
            </UiBadge>
          ))}
          <input
            ref={input}
            id={inputId}
            role="combobox"
            aria-label={props['aria-label'] ?? placeholder}
            aria-expanded={open}
            aria-controls={listId}
            aria-autocomplete="list"
            aria-activedescendant={open && active >= 0 ? optionId(listId, active) : undefined}
            aria-invalid={invalid || undefined}
            autoComplete="off"
            data-autofocus={props.autoFocus || undefined}
            disabled={disabled}
            placeholder={tokens.length === 0 ? placeholder : undefined}
            value={query}
            onChange={({ target }) => onQuery(target.value)}
            onFocus={() => setFocused(true)}
            onBlur={() => {
              // This also shuts the list, which needs the focus to be open.
              setFocused(false)
              // Runs at each blur, also after Escape and with an empty text; `left` is true only
              // from here.
              onCommit?.(query, true)
            }}
            onKeyDown={press}
            onPaste={props.onPaste}
            className={cn(typedText, 'tw:h-5 tw:min-w-16 tw:touch:h-9 tw:flex-1 tw:bg-transparent tw:outline-none')}
          />
        </div>
      </div>
      <UiAnchoredPopover open={open} anchor={field} keepFocus sameWidth onClose={() => undefined}>
        <Listbox
          id={listId}
          count={entries.length}
          active={active}
          maxHeight={props.maxHeight ?? 192}
          optionKey={(index) => entries[index]!.key}
          renderOption={(index) => entries[index]?.content}
          onPoint={setPosition}
          onChoose={choose}
          aria-label={placeholder}
        />
        {entries.length === 0 && <p className="tw:px-2.5 tw:pb-2 tw:text-faint-foreground">{empty}</p>}
      </UiAnchoredPopover>
    </div>
  )
})
