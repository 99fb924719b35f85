/*
 * Builds the entries that start a copy, from a draft or from one of its snapshots. An entry
 * receives the ids it acts on and answers with a label and an event, so nothing is copied here.
 * Guests don't see the entries of the copy menu at all, while the version menu shows them its
 * entry disabled.
 */
import { event, type Registries, type ViewContext } from '#page/core'

type Menus = Pick<Registries, 'copyMenu' | 'draftMenu' | 'versionMenu'>

/**
 * With no account loaded the comparison gives false, so a missing account doesn't count as a
 * guest.
 */
const isGuest = ({ subscribe }: ViewContext) => subscribe('current-account')?.guest === true

export const copyMenu: Menus['copyMenu'] = {
  private: {
    order: 10,
    item: (context, { draftId }) =>
      isGuest(context)
        ? undefined
        : {
            label: context.translate('copies.private', 'Private Copy for Me'),
            description: context.translate('copies.private-hint', 'You can invite collaborators later'),
            icon: 'phosphor/lock-simple',
            event: event('create-private-branch-copy', { draftId }),
          },
  },
  shared: {
    order: 20,
    item: (context, { draftId }) =>
      isGuest(context)
        ? undefined
        : {
            label: context.translate('copies.share', 'Share Copy With Collaborators'),
            icon: 'phosphor/share-network',
            event: event('open-branch-copy-dialog', { draftId }),
          },
  },
}

export const versionMenu: Menus['versionMenu'] = {
  copy: {
    order: 10,
    // Only versions of the main draft can be copied: with mainDraftId "a-main", a snapshot of
    // draft "b" shows the entry disabled. While no script is loaded it is disabled too, since
    // undefined equals no draft id.
    item: (context, { snapshotId, draftId }) => ({
      label: context.translate('copies.from-version', 'Copy to new Branch Copy'),
      event: event('open-branch-copy-dialog', { snapshotId, draftId }),
      disabled: isGuest(context) || context.subscribe('current-script')?.mainDraftId !== draftId,
    }),
  },
}
