/*
 * Filters people by name in a small panel and reports the id of whoever is taken. Only the query
 * is kept here; the marks come from the parent's `selectedIds`, and the panel stays open so that
 * several people can be taken in turn.
 */
import { useState } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { type AvatarAccount, UiAccountAvatar } from '../people/account-avatar'
import { filterPickOptions } from './matches'
import { PickListPanel } from './pick-list'

type Person = AvatarAccount & { id: Id }

interface UiCompactPickListProps {
  people: readonly Person[]
  selectedIds: ReadonlySet<Id>
  onSelect: (accountId: Id) => void
  /**
   * Handed to the panel as `onClose`. Because of `keepOpen` a choice doesn't call it, which leaves
   * Escape.
   */
  onEscape: () => void
}

/** Whom something is given to; those who have it already are marked. */
export const UiCompactPickList = view<UiCompactPickListProps>(
  'kit/ui-compact-pick-list',
  ({ people, selectedIds, onSelect, onEscape }) => {
    const [query, setQuery] = useState('')
    return (
      <PickListPanel
        query={query}
        onQuery={setQuery}
        entries={filterPickOptions(query.trim(), { labelKey: 'name' }, people)}
        keepOpen
        maxHeight={128}
        width={224}
        isChosen={(item) => selectedIds.has((item as Person).id)}
        renderItem={(item) => (
          <span className="tw:flex tw:items-center tw:gap-2">
            <UiAccountAvatar account={item as Person} />
            {(item as Person).name}
          </span>
        )}
        onSelect={(item) => onSelect((item as Person).id)}
        onClose={onEscape}
      />
    )
  },
)
