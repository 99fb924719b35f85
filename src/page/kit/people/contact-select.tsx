/*
 * Lets people be picked from a list or invited by address, and shows the picked ones as tokens in
 * one field. The selection belongs to the caller: picks and removals go out through onAdd and
 * onRemove, and only the typed text and the last refused text are kept here. Typing, pasting and
 * committing all end in add or addAll, which skip whoever is chosen already. On each render the
 * offered choices are worked out anew from the choices, the selection and the exclusions, then
 * searched with the text.
 */
import { type ClipboardEvent, useState } from 'react'
import type { Id } from '#domain/ids'
import { isMailAddress } from '#domain/mail-address'
import { view } from '#page/core'
import { TokenField } from '../pick/token-field'
import { UiAccountAvatar } from './account-avatar'
import {
  type ContactChoice,
  type ContactKey,
  canBeReached,
  contactDetail,
  contactKey,
  contactLabel,
  findContacts,
  offered,
  reduced,
  splitAddresses,
} from './contact-choice'

/**
 * Only accounts show their picture and colour; contacts and groups get initials on neutral.
 */
export const ContactLine = ({ choice }: { choice: ContactChoice }) => (
  <>
    <UiAccountAvatar
      size="sm"
      account={{
        id: choice.accountId,
        name: choice.name || choice.email,
        image: choice.accountId === undefined ? undefined : choice.image,
        color: choice.accountId === undefined ? 'neutral' : choice.color,
      }}
    />
    <span className="tw:min-w-0 tw:flex-1">
      <span className="tw:block tw:truncate">{contactLabel(choice)}</span>
      <span className="tw:block tw:truncate tw:text-xs tw:text-faint-foreground">{contactDetail(choice)}</span>
    </span>
  </>
)

export interface UiContactSelectProps {
  /** Everybody who can be offered: people, then contacts, then groups. */
  choices: readonly ContactChoice[]
  selection: readonly ContactChoice[]
  /**
   * Gets a single identifying field, not the whole choice: the account id before the contact id,
   * the group id and the address.
   */
  onAdd: (entry: ContactKey) => void
  onRemove: (entry: ContactChoice) => void
  excludedAccountIds?: ReadonlySet<Id>
  /**
   * Compared without regard to case. Typing one of these alone is refused with a message; in a
   * longer list it is left out without one.
   */
  excludedEmails?: readonly string[]
  /** For a typed text: 'Invite ida@example.org'. */
  inviteLabel?: (text: string) => string
  placeholder?: string
  maxHeight?: number | string
  autoFocus?: boolean
}

/** Chooses people by name, by group, or by an address that is typed or pasted. */
export const UiContactSelect = view<UiContactSelectProps>('kit/ui-contact-select', (props, context) => {
  const { choices, selection, onAdd, onRemove, excludedAccountIds, excludedEmails = [], inviteLabel } = props
  const { translate } = context
  const [query, setQuery] = useState('')
  // Holds the refused text instead of a flag, so the mark shows only while the field still
  // contains exactly that text.
  const [refused, setRefused] = useState<string>()
  const rejected = query !== '' && refused === query

  const taken = new Set(selection.map(contactKey))
  const known = (key: ContactChoice) => choices.find((choice) => contactKey(choice) === contactKey(key))
  // An entry known only by an id has no address of its own, so it is looked up among the choices.
  // Otherwise the same person could be added again by typing the address.
  const chosen = new Set(selection.map((entry) => (entry.email ?? known(entry)?.email)?.toLowerCase()))
  const excluded = new Set(excludedEmails.map((text) => text.toLowerCase()))
  const addresses = new Set([...chosen, ...excluded])
  // Accounts also drop out when their address is chosen or excluded; contacts and groups drop out
  // only by their key.
  const free = offered(choices).filter(
    (choice) =>
      !taken.has(contactKey(choice)) &&
      !(choice.accountId !== undefined && excludedAccountIds?.has(choice.accountId)) &&
      !(choice.accountId !== undefined && choice.email && addresses.has(choice.email.toLowerCase())),
  )

  // Checks the full entry before reducing it, as its address is lost once an id is there. The text
  // is cleared even if nobody was added.
  const add = (entry: ContactKey) => {
    // Whoever is there stays there once.
    if (!taken.has(contactKey(entry)) && !(entry.email && chosen.has(entry.email.toLowerCase()))) onAdd(reduced(entry))
    setQuery('')
  }
  // With left set, an unfinished name isn't marked as wrong, but an excluded address still is. The
  // result is true for every valid address that isn't excluded, even one chosen before. What is
  // refused is the untrimmed text, since that is compared with the query.
  const commit = (typed: string, left = false) => {
    const text = typed.trim()
    const isListed = excluded.has(text.toLowerCase())
    const isTaken = isMailAddress(text) && !isListed
    if (isTaken) add({ email: text })
    else if (isListed || (!left && text !== '')) setRefused(typed)
    return isTaken
  }
  // Adds the good addresses and leaves the rest in the field to be corrected: a good address and
  // the word Quill add one person and leave Quill.
  const addAll = ({ valid, rest }: ReturnType<typeof splitAddresses>) => {
    for (const email of valid) if (!addresses.has(email.toLowerCase())) onAdd({ email })
    // Set only if the text was one address and nothing else; such an address, if excluded, stays
    // in the field and is refused.
    const [only = ''] = rest.length === 0 && valid.length === 1 ? valid : []
    const isListed = excluded.has(only.toLowerCase())
    setQuery(isListed ? only : rest.join(' '))
    if (isListed) setRefused(only)
  }
  const paste = (event: ClipboardEvent) => {
    const found = splitAddresses(event.clipboardData.getData('text/plain'))
    // A single piece is left to the browser to insert. Pieces are counted before repeats are
    // dropped, so the same address twice is handled here.
    if (found.pieces < 2) return
    event.preventDefault()
    setRefused(undefined)
    addAll(found)
  }
  // Any edit lifts the refusal. Only leading blanks are cut, so the space between a first and a
  // last name can be typed.
  const type = (text: string) => {
    setRefused(undefined)
    const found = splitAddresses(text)
    // A comma ends an address, not a name such as "Quill, Ines".
    if (/[,;]/.test(text) && found.valid.length > 0) addAll(found)
    else setQuery(text.trimStart())
  }
  const found = findContacts(query, free)
  const invite = {
    key: 'invite',
    onChoose: () => void commit(query),
    content: (
      <>
        <UiAccountAvatar account={{ name: query.split('@')[0], color: 'neutral' }} />
        <span className={rejected ? 'tw:text-destructive' : undefined}>
          {inviteLabel?.(query) ?? translate('people.invite', 'Invite %1', [query])}
          {rejected && (
            <span className="tw:block tw:text-xs">
              {excluded.has(query.trim().toLowerCase())
                ? translate('people.listed', 'Is here already, or invited')
                : translate('people.invalid', 'Invalid email address')}
            </span>
          )}
        </span>
      </>
    ),
  }
  // The invite comes first whenever there is text, so index 1 is the best match; startAt depends
  // on that order of the entries.
  return (
    <TokenField
      inputId="contact-select-input"
      icon="phosphor/users"
      placeholder={props.placeholder ?? translate('people.placeholder', 'Enter names or emails...')}
      query={query}
      onQuery={type}
      // A name that is being typed means somebody who is known; an address is invited.
      startAt={query !== '' && found.length > 0 && !isMailAddress(query) ? 1 : 0}
      listsAll={selection.length === 0}
      onCommit={commit}
      onPaste={paste}
      invalid={rejected}
      maxHeight={props.maxHeight}
      autoFocus={props.autoFocus}
      tokens={selection.map((entry) => {
        // A selected entry may be no more than a key; the known choice fills in the rest, and the
        // entry's own fields win.
        const choice = { ...known(entry), ...entry }
        const invalid = !canBeReached(choice)
        return {
          key: contactKey(entry),
          label: contactLabel(choice),
          invalid,
          ...(invalid && {
            tooltip: { label: translate('people.edit', 'Invalid email. Click to edit.'), immediate: true },
          }),
          onRemove: () => {
            onRemove(entry)
            // An entry that can't be reached returns to the field as text to be corrected;
            // removing any other clears the field.
            setQuery(invalid ? (entry.email ?? '') : '')
          },
        }
      })}
      entries={[
        ...(query === '' ? [] : [invite]),
        ...found.map((choice) => ({
          key: contactKey(choice),
          onChoose: () => add(choice),
          content: <ContactLine choice={choice} />,
        })),
      ]}
    />
  )
})
