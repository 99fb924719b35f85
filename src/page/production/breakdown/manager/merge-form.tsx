/*
 * Asks which element some taggings shall be merged into, and sends the merge. The caller gives the
 * rows to choose from, the ids to merge and the way to close. The candidates follow from these on
 * each rendering; the user's choice is the one thing kept here, and it counts just as long as it
 * is among them.
 */
import { useState } from 'react'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiCombobox, UiKitButton } from '#page/kit'
import type { ElementRow } from './rows'

/**
 * `taggingIds` are what gets merged, while `rows` are the possible targets and may contain them
 * too.
 */
interface MergeFormProps {
  rows: readonly ElementRow[]
  taggingIds: readonly Id[]
  scenesText: (sceneIds: readonly Id[]) => string
  onClose: () => void
}

/** Into which other thing some things go. */
export const MergeForm = view<MergeFormProps>('production/merge-form', (props, { dispatch, translate }) => {
  const { rows, taggingIds, scenesText, onClose } = props
  const several = taggingIds.length > 1
  const isMerged = (row: ElementRow) => taggingIds.includes(row.tagging.id)
  // Several can be merged into one of themselves, so they stay in the list and come first: of a,
  // b, c, d with b and d to merge, it reads b, d, a, c. A single one can't be its own target: with
  // b alone, it reads a, c, d.
  const candidates = several
    ? [...rows.filter(isMerged), ...rows.filter((row) => !isMerged(row))]
    : rows.filter((row) => !isMerged(row))
  const [chosen, choose] = useState<Id>()
  // Before a choice, or once the chosen row is gone, the first candidate is taken. With none left
  // this is `undefined`, which disables the merge button.
  const toId = candidates.some(({ tagging }) => tagging.id === chosen) ? chosen : candidates[0]?.tagging.id
  return (
    <div className="tw:grid tw:w-104 tw:max-w-full tw:gap-3 tw:p-4">
      <h3 className="tw:text-lg tw:font-semibold">{translate('breakdown.merge-taggings', 'Merge taggings')}</h3>
      <p>{translate('breakdown.merge-into', 'Choose another tagging to merge into')}</p>
      <UiCombobox
        className="tw:w-full"
        aria-label={translate('breakdown.merge-into', 'Choose another tagging to merge into')}
        filterPlaceholder={translate('breakdown.search-here', 'Search taggings...')}
        placeholder={
          candidates.length > 0
            ? translate('breakdown.select-tagging', 'Select a tagging')
            : translate('breakdown.no-candidates', 'No matching taggings available')
        }
        disabled={candidates.length === 0}
        value={toId}
        options={candidates.map((row) => ({
          value: row.tagging.id,
          written: true,
          label: row.name,
          description: [
            row.sceneIds.length > 0 && translate('breakdown.scenes-of', 'Scenes: %1', [scenesText(row.sceneIds)]),
            several && isMerged(row) && translate('breakdown.selected', '(selected)'),
          ]
            .filter(Boolean)
            .join(' '),
        }))}
        onChange={(id) => choose(id)}
      />
      <div className="tw:flex tw:justify-end tw:gap-2">
        <UiKitButton variant="outline" label={translate('dialog.cancel', 'Cancel')} onClick={onClose} />
        <UiKitButton
          label={translate('breakdown.merge-button', 'Merge')}
          disabled={toId === undefined}
          onClick={() => {
            // Closes first; `toId` and `taggingIds` are fixed by this rendering, so the event
            // still has them. When the target is one of several merged, its id is in `fromIds`
            // too.
            onClose()
            if (toId !== undefined) dispatch(event('merge-taggings', { toId, fromIds: taggingIds }))
          }}
        />
      </div>
    </div>
  )
})
