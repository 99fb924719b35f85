/*
 * Draws a search field over a list of contacts that can be ticked. The parent owns the selection:
 * ticking only calls `onAdd` or `onRemove`, and the marks change once a new `selection` comes
 * back. What is typed narrows `shown`, and the rows, the keyboard position and the button for all
 * of them work on that one array.
 */
import { useId, useState } from 'react'
import { view } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import { TickMark } from '../fields/checkbox'
import { Listbox, useListPosition } from '../pick/listbox'
import { UiSearchField } from '../small/search-field'
import {
  type ContactChoice,
  type ContactKey,
  contactKey,
  contactLabel,
  findContacts,
  offered,
  reduced,
  unreached,
} from './contact-choice'
import { ContactLine } from './contact-select'

interface UiContactsListProps {
  choices: readonly ContactChoice[]
  selection?: readonly ContactKey[]
  onAdd: (entry: ContactKey) => void
  onRemove: (entry: ContactKey) => void
  maxHeight?: number | string
  className?: string
}

/** Everybody in a list to tick. */
export const UiContactsList = view<UiContactsListProps>('kit/ui-contacts-list', (props, { translate }) => {
  const { choices, selection = [], onAdd, onRemove, maxHeight = 192, className } = props
  const [query, setQuery] = useState('')
  const listId = useId()
  const placeholder = translate('people.search', 'Search contacts...')
  const shown = findContacts(query.trim(), offered(choices))
  // Taken from all choices and not from `shown`, so the warning stays the same whatever is typed.
  // Empty labels are dropped; with none left the text is empty and the warning isn't drawn.
  const missing = unreached(choices).map(contactLabel).filter(Boolean).join(', ')
  const { active, move } = useListPosition(shown.length)
  // While the field lacks the focus the list gets -1 and highlights nothing, but `active` keeps
  // its place for the return.
  const [focused, setFocused] = useState(false)
  const keys = new Set(selection.map(contactKey))
  // The address is put in lower case before the lookup, so it finds only keys that are in lower
  // case themselves.
  const isSelected = (choice: ContactChoice) =>
    keys.has(contactKey(choice)) || (choice.email !== undefined && keys.has(choice.email.toLowerCase()))
  // The length is checked because `every` is true for an empty array. With three shown and one
  // ticked this is false, and the button toggles the two others; with three ticked it is true, and
  // the button toggles all three.
  const all = shown.length > 0 && shown.every(isSelected)
  // Takes undefined because `shown[active]` is that when nothing is shown and `active` is -1.
  const toggle = (choice: ContactChoice | undefined) => {
    if (choice) (isSelected(choice) ? onRemove : onAdd)(reduced(choice))
  }
  return (
    <div className={cn('tw:flex tw:flex-col tw:gap-1', className)}>
      <UiSearchField
        id="contacts-list-input"
        value={query}
        onChange={(text) => setQuery(String(text ?? ''))}
        placeholder={placeholder}
        aria-controls={listId}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        onKeyDown={(event) => {
          // `move` has to see the key first, as it takes the arrows; what is neither an arrow nor
          // Enter stays with the field.
          if (move(event) || event.key !== 'Enter') return
          event.preventDefault()
          toggle(shown[active])
        }}
      />
      <UiKitButton
        variant="link"
        className="tw:my-1 tw:self-start"
        disabled={shown.length === 0}
        label={all ? translate('people.unselect-all', 'Unselect all') : translate('people.select-all', 'Select all')}
        onClick={() => shown.filter((choice) => isSelected(choice) === all).forEach(toggle)}
      />
      <Listbox
        id={listId}
        multiple
        aria-label={placeholder}
        className="tw:-mx-1"
        maxHeight={maxHeight}
        count={shown.length}
        active={focused ? active : -1}
        optionKey={(index) => contactKey(shown[index]!)}
        isSelected={(index) => isSelected(shown[index]!)}
        onChoose={(index) => toggle(shown[index])}
        renderOption={(index) => {
          const choice = shown[index]
          if (!choice) return null
          return (
            <>
              <TickMark checked={isSelected(choice)} />
              <ContactLine choice={choice} />
            </>
          )
        }}
      />
      {shown.length === 0 && (
        <p className="tw:text-xs tw:text-faint-foreground">{translate('people.none', 'No contacts')}</p>
      )}
      {missing && (
        <p className="tw:text-xs tw:text-warn">
          {translate('people.unreached', 'Not reached, without an email address: %1', [missing])}
        </p>
      )}
    </div>
  )
})
