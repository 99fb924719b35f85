/*
 * Renders the inputs for the words to find and the words to put in their place. Both use one
 * shared field whose text the browser holds: it is set on mount and again when `find-state` asks
 * for focus, while each change goes out as an event built by `typed`. So the state follows the
 * input, and the input takes over text from the state at a focus request and not at every
 * keystroke.
 */
import { useLayoutEffect, useRef } from 'react'
import { type AppEvent, event, view } from '#page/core'
import { type IconId, InputGroup, InputGroupAddon, InputGroupInput, UiIcon } from '#page/kit'
import type { FindField } from '../types'

interface FieldProps {
  id: FindField
  icon: IconId
  label: string
  text: string
  typed: (text: string) => AppEvent
  children?: React.ReactNode
}

/** A field that has its own text: the caret stays where somebody corrects a word. */
const Field = view<FieldProps>('find/field', (props, { subscribe, dispatch }) => {
  const { id, icon, label, text, typed, children } = props
  const input = useRef<HTMLInputElement>(null)
  const { focus } = subscribe('find-state')
  // A new `focus` value runs this again, even when it names the same field; a request for the
  // other field is passed over. The text is written before `select()`, so that the selection
  // covers the new words, and it has to be written by hand because a changed `defaultValue`
  // doesn't replace what somebody has typed.
  useLayoutEffect(() => {
    const field = input.current
    if (!field || focus?.field !== id) return
    field.value = text
    field.focus()
    field.select()
  }, [focus])
  return (
    <InputGroup>
      <InputGroupInput
        ref={input}
        id={id}
        defaultValue={text}
        placeholder={label}
        aria-label={label}
        autoComplete="off"
        spellCheck={false}
        enterKeyHint="search"
        onChange={({ target }) => dispatch(typed(target.value))}
      />
      <InputGroupAddon>
        <UiIcon icon={icon} />
      </InputGroupAddon>
      {children}
    </InputGroup>
  )
})

/** What is looked for, and how much of it there is. */
export const SearchField = view('find/search-field', (_props, { subscribe, translate }) => {
  // `active` counts from 0, so index 2 among 12 matches is shown as 3 of 12. Without matches
  // `length && active + 1` stops at 0, which gives 0 of 0 and not 1 of 0.
  const { text, active } = subscribe('find-state')
  const { length } = subscribe('listed-matches')
  return (
    <Field
      id="search-input"
      icon="phosphor/magnifying-glass"
      label={translate('find.placeholder', 'Find in text...')}
      text={text}
      typed={(query) => event('search-query-changed', { query })}
    >
      {text !== '' && (
        <InputGroupAddon
          align="inline-end"
          role="status"
          className="tw:pr-2.5 tw:text-xs tw:text-faint-foreground tw:tabular-nums"
        >
          {subscribe('env').workerGone
            ? translate('find.impossible', "Can't search now")
            : translate('find.count', '%1 of %2', [length && active + 1, length])}
        </InputGroupAddon>
      )}
    </Field>
  )
})

export const ReplaceField = view('find/replace-field', (_props, { subscribe, translate }) => (
  <Field
    id="replace-input"
    icon="phosphor/arrow-elbow-down-right"
    label={translate('find.replace-placeholder', 'Replace with...')}
    text={subscribe('find-state').replacement}
    typed={(text) => event('set-replacement', { text })}
  />
))
