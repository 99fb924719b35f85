/*
 * Offers the way into a merge review, as an entry in a draft's menu and as a button for the
 * current draft. Both send 'merge/open' with the id of the copy, and neither appears for the main
 * draft or for a copy that has been merged.
 */
import { event, type Registries, view } from '#page/core'
import { UiKitButton } from '#page/kit'

export const draftMenu: Registries['draftMenu'] = {
  merge: {
    order: 10,
    // Works from the draft id it is given, since the menu need not belong to the current draft.
    item: ({ subscribe, translate }, { draftId }) =>
      draftId === subscribe('current-script')?.mainDraftId || subscribe('draft-info', draftId)?.mergedAt !== undefined
        ? undefined
        : {
            label: translate('merge.merge-copy', 'Merge Branch Copy'),
            event: event('merge/open', { mergeId: draftId }),
          },
  },
}

/** Leads into the review, on the toolbar and on the card of the copy that is open. */
export const MergeButton = view('merge/merge-button', (_props, { subscribe, translate }) => {
  const draft = subscribe('current-draft')
  if (!draft || !subscribe('draft-ready?') || draft.mainDraft !== false || !subscribe('script-editor-role?'))
    return null
  if (subscribe('draft-info', draft.id)?.mergedAt !== undefined) return null
  // During the review the topic is 'merge', so the button is still there but disabled and without
  // a tooltip.
  const isEditing = subscribe('topic')[0] === 'drafts'
  const isUnchanged = subscribe('copy-unchanged?')
  return (
    <UiKitButton
      variant="outline"
      size="sm"
      icon="phosphor/git-merge"
      label={translate('merge.merge', 'Merge')}
      disabled={!isEditing || isUnchanged}
      {...(isEditing && {
        tooltip: {
          label: isUnchanged
            ? translate('merge.unchanged', 'No changes yet')
            : translate('merge.combine', 'Combine into Main Draft'),
          side: 'bottom',
        },
      })}
      event={event('merge/open', { mergeId: draft.id })}
    />
  )
})
