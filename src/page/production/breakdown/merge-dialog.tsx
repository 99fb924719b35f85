/*
 * Lets somebody pick the element that others are merged into. The same form serves in the
 * manager's toolbar, where several may be merged at once, and in a dialog for a single element,
 * which can also narrow the choice to the scene it was opened from. The choices come from
 * elementRows, so they are sorted by name and contain just elements with an entry in the
 * breakdown's places. The form closes itself through onClose and leaves the merge to an event.
 */
import { useState } from 'react'
import { listedName } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { event, type Modals, view } from '#page/core'
import { DialogTitle, modalTitleId, UiCheckbox, UiCombobox, UiDialogContent, UiKitButton } from '#page/kit'
import { elementRows } from './manager/rows'
import { sceneLabels } from './scenes'

interface MergeFormProps {
  taggingIds: readonly Id[]
  /** Offers to show only what is in this scene. */
  sceneId?: Id
  /**
   * Given by the dialog, so that its title element carries the id for the modal's title; the
   * toolbar's dropdown leaves it out.
   */
  titleId?: string
  onClose: () => void
}

/** Into which other thing of their category some things go. */
export const MergeForm = view<MergeFormProps>('production/merge-form', (props, context) => {
  const { subscribe, dispatch, translate } = context
  const { taggingIds, sceneId, titleId, onClose } = props
  const [chosen, choose] = useState<Id>()
  const [onlyHere, setOnlyHere] = useState(false)
  const breakdown = subscribe('breakdown')
  // The first id stands for all, so the ids passed in must share a category. An empty list gives
  // no category.
  const category = taggingIds[0] === undefined ? undefined : subscribe('tagging-by-id', taggingIds[0])?.category
  const ofCategory = subscribe('taggings').filter((tagging) => tagging.category === category)
  const rows = breakdown ? elementRows(breakdown, ofCategory, subscribe('ids-of-kind', 'scene') ?? []) : []
  const several = taggingIds.length > 1
  // Splits the rows in two, keeping their order. With a, b, c, d listed and a and c to be merged,
  // merged is a, c and others is b, d.
  const [merged, others] = [true, false].map((is) => rows.filter((row) => taggingIds.includes(row.tagging.id) === is))
  // A single element cannot go into itself, so just the others are offered. Of several, one may
  // take in the rest, and these come first in the list.
  const candidates = several ? [...merged!, ...others!] : others!
  const here = sceneId === undefined ? candidates : candidates.filter(({ sceneIds }) => sceneIds.includes(sceneId))
  // The checkbox can stay ticked when no candidate is left in the scene; the full list is then
  // used so that there is still something to choose from.
  const listed = onlyHere && here.length > 0 ? here : candidates
  // The chosen id counts only while it is listed. After ticking the checkbox it may be gone, and
  // the first candidate takes its place. This also means that a target is set before anything has
  // been chosen.
  const toId = listed.some(({ tagging }) => tagging.id === chosen) ? chosen : listed[0]?.tagging.id
  const scenesText = sceneLabels(context)
  const question = translate('breakdown.merge-question', 'Choose another element to merge into')
  return (
    <div className="tw:grid tw:w-104 tw:max-w-full tw:gap-3">
      <DialogTitle {...(titleId && { id: titleId })}>
        {translate('breakdown.merge-taggings', 'Merge elements')}
      </DialogTitle>
      <p className="tw:-mt-2 tw:text-muted-foreground">{question}</p>
      {sceneId !== undefined && (
        <UiCheckbox
          label={translate('breakdown.same-scene', 'Only show elements from same scene')}
          checked={onlyHere}
          disabled={here.length === 0}
          onChange={setOnlyHere}
        />
      )}
      <UiCombobox
        className="tw:w-full"
        aria-label={question}
        filterPlaceholder={translate('breakdown.search-here', 'Search elements...')}
        placeholder={
          listed.length > 0
            ? translate('breakdown.select-tagging', 'Select an element')
            : translate('breakdown.no-candidates', 'No matching elements available')
        }
        disabled={listed.length === 0}
        value={toId}
        options={listed.map(({ tagging, sceneIds }) => ({
          value: tagging.id,
          written: true,
          label: listedName(tagging) || translate('editor.untitled', 'Untitled'),
          description: [
            sceneIds.length > 0 && translate('breakdown.scenes-of', 'Scenes: %1', [scenesText(sceneIds)]),
            several && taggingIds.includes(tagging.id) && translate('breakdown.selected', '(selected)'),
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
            onClose()
            // When several are merged, toId can itself be among fromIds, as the ids are passed on
            // unfiltered. Both values belong to this render, so closing the form first does not
            // lose them.
            if (toId !== undefined) dispatch(event('merge-taggings', { toId, fromIds: taggingIds }))
          }}
        />
      </div>
    </div>
  )
})

export const MergeDialog = view<{ info: Modals['breakdown-merge'] }>('production/merge-dialog', ({ info }, context) => {
  const { subscribe, dispatch } = context
  const { taggingId, paragraphId } = info
  // Without a paragraph there is no scene, and MergeForm then leaves out the checkbox for the same
  // scene.
  const sceneId = paragraphId === undefined ? undefined : subscribe('paragraph-analysis', paragraphId)?.sceneId
  return (
    <UiDialogContent header={null} className="tw:max-w-110">
      <MergeForm
        taggingIds={[taggingId]}
        sceneId={sceneId}
        titleId={modalTitleId}
        onClose={() => dispatch(event('close-modal'))}
      />
    </UiDialogContent>
  )
})
