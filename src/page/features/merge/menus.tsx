import type { Registries } from '#page/core'
import { view } from '#page/core'
import { UiKitButton } from '#page/kit'

export const draftMenu: Registries['draftMenu'] = {
  merge: ({ subscribe, translate }, { draftId }) =>
    draftId === subscribe('current-script')?.mainDraftId
      ? undefined
      : { label: translate('merge.merge-copy', 'Merge Branch Copy'), event: ['merge/open', { mergeId: draftId }] },
}

/** On the toolbar of a copy, and on its card. */
export const MergeButton = view('editor.components.merge/open', (_props, { subscribe, translate }) => {
  const draft = subscribe('current-draft')
  if (!draft || !subscribe('draft-ready?') || draft.mainDraft !== false || !subscribe('can-edit-topic?')) return null
  return (
    <UiKitButton
      variant="outline"
      size="sm"
      icon="phosphor/git-merge"
      label={translate('merge.merge', 'Merge')}
      event={['merge/open', { mergeId: draft.id }]}
    />
  )
})
