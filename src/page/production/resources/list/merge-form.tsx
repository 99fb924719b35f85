/*
 * Asks into which resource the chosen ones should be merged and sends the merge event. The chosen
 * ids and the possible targets come from subscriptions; the form itself keeps only what was picked
 * in the box. Its close event is used twice: directly by Cancel, and as onMerged by the merge,
 * whose handler dispatches it only when the merge goes through. A refused merge therefore leaves
 * the form open.
 */
import { useState } from 'react'
import type { Id } from '#domain/ids'
import { shownName } from '#domain/schedule'
import { type AppEvent, event, type ViewContext, view } from '#page/core'
import { UiCombobox, UiKitButton } from '#page/kit'
import { useOf } from '../use'

/** The first strips that need something, and how many more do. */
function stripsLine({ subscribe, translate }: ViewContext, boardId: Id, id: Id): string {
  // These are the strips of the given board alone, so the same resource can read differently on
  // another board.
  const numbers = subscribe('strip-numbers', useOf(subscribe, boardId, id).stripIds)
  // Up to three numbers are written out. From four on, the first two stand and the rest are
  // counted: five strips give two numbers 'and 3 more', since 5 - 2 = 3.
  return numbers.length > 3
    ? translate('resources.and-more', '%1, %2, and %3 more', [numbers[0]!, numbers[1]!, numbers.length - 2])
    : numbers.join(', ')
}

/** Into which one the chosen resources go. */
export const MergeForm = view<{ boardId: Id; closeEvent: AppEvent }>(
  'production/merge-form',
  ({ boardId, closeEvent }, context) => {
    const { subscribe, translate } = context
    // Holds only an explicit pick and stays undefined until there is one.
    const [wanted, setWanted] = useState<Id>()
    const ids = subscribe('chosen-resources')
    const targets = subscribe('merge-targets')
    // The pick counts only while it is still among the targets; otherwise the first target steps
    // in. Working this out on each render, and not storing it, means a changed selection can't
    // leave a vanished target in place. Without targets it is undefined, which disables the merge
    // button.
    const targetId = wanted !== undefined && targets.includes(wanted) ? wanted : targets[0]
    // The empty string given for a missing target only satisfies the type, because the button is
    // disabled in that case. Each option is looked up by its id and taken to exist, so the targets
    // must be ids of known resources.
    return (
      <div className="tw:flex tw:w-84 tw:flex-col tw:gap-3 tw:p-4">
        <div>
          <h2 className="tw:text-lg tw:font-semibold">{translate('resources.merge-title', 'Merge resources')}</h2>
          <p className="tw:text-muted-foreground">
            {ids.length > 1
              ? translate('resources.merge-several', 'Choose a resource to merge the selected resources into')
              : translate('resources.merge-one', 'Choose another resource to merge into')}
          </p>
        </div>
        <UiCombobox
          className="tw:w-full"
          aria-label={translate('resources.merge-target', 'Select a resource')}
          placeholder={
            targets.length > 0
              ? translate('resources.merge-target', 'Select a resource')
              : translate('resources.no-target', 'No matching resources available')
          }
          filterPlaceholder={translate('schedule.search-resources', 'Search resources...')}
          disabled={targets.length === 0}
          value={targetId}
          onChange={(id) => setWanted(id as Id)}
          options={targets.map((id) => ({
            value: id,
            label: shownName(subscribe('resource', id)!) || translate('resources.untitled', 'Untitled'),
            description: stripsLine(context, boardId, id),
            written: true,
          }))}
        />
        <div className="tw:flex tw:justify-end tw:gap-2">
          <UiKitButton variant="outline" label={translate('resources.cancel', 'Cancel')} event={closeEvent} />
          <UiKitButton
            label={translate('resources.merge-now', 'Merge')}
            disabled={targetId === undefined}
            event={event('merge-resources', { resourceIds: ids, targetId: targetId ?? '', onMerged: closeEvent })}
          />
        </div>
      </div>
    )
  },
)
