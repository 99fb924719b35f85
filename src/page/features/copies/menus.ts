import type { Registries } from '#page/core'

type Menus = Pick<Registries, 'copyMenu' | 'draftMenu' | 'versionMenu'>

export const copyMenu: Menus['copyMenu'] = {
  private: ({ translate }, { draftId }) => ({
    label: translate('copies.private', 'Private Copy for Me'),
    description: translate('copies.private-hint', 'You can invite collaborators later'),
    icon: 'phosphor/lock-simple',
    event: ['create-private-branch-copy', { draftId }],
  }),
  shared: ({ translate }, { draftId }) => ({
    label: translate('copies.share', 'Share Copy With Collaborators'),
    icon: 'phosphor/share-network',
    event: ['open-branch-copy-dialog', { draftId }],
  }),
}

export const versionMenu: Menus['versionMenu'] = {
  copy: ({ subscribe, translate }, { snapshotId, draftId }) => ({
    label: translate('copies.from-version', 'Copy to new Branch Copy'),
    event: ['open-branch-copy-dialog', { snapshotId, draftId }],
    disabled: subscribe('current-script')?.mainDraftId !== draftId,
  }),
}
