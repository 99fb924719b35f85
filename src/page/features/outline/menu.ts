import { hidesBeat, paragraphById } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ContextMenuItem, event, type Registries, type Subscribe, type Translate } from '#page/core'
import { headingOf } from './events'

/** Keys of the menu entry and of the command. */
export const addBeatKey = { mod: true, shift: true, key: 'b' }

/** What can be done with a beat, on its card, in the margin and in Contents. */
export function beatMenuItems(
  { read, translate }: { read: Subscribe; translate: Translate },
  beatId: Id,
): ContextMenuItem[] {
  const inScript = read('beats-in-script').includes(beatId)
  const canEdit = read('can-edit-topic?')
  const items: (ContextMenuItem | false)[] = [
    (canEdit || read('note-about', beatId) !== undefined) && {
      label: translate('outline.open-note', 'Open note'),
      icon: 'phosphor/note',
      event: event('open-note', { beatId }),
    },
    read('workspace-view') !== 'board' && {
      label: translate('outline.open-in-board', 'Open beat in board'),
      icon: 'phosphor/kanban',
      event: event('show-beat-on-board', { beatId }),
    },
    inScript && {
      label: translate('outline.focus-script', 'Focus script on beat'),
      icon: 'phosphor/crosshair',
      event: event('focus-script-on-beat', { beatId }),
    },
    // A beat that the script doesn't tell yet has nothing that could be written apart.
    canEdit &&
      inScript &&
      read('can-branch?') && {
        label: translate('outline.copy', 'Edit Beat in Branch Copy'),
        icon: 'phosphor/git-branch',
        items: [
          {
            label: translate('outline.copy-private', 'Private copy'),
            event: event('create-beat-branch-copy', { beatId }),
          },
          {
            label: translate('outline.copy-share', 'Share with others'),
            event: event('open-branch-copy-dialog', {
              draftId: read('current-script')?.mainDraftId ?? '',
              parts: 'beat',
              focusedBeats: new Set([beatId]),
            }),
          },
        ],
      },
    canEdit && {
      label: translate('outline.add-below', 'Add beat below'),
      icon: 'phosphor/plus',
      event: event('add-beat', { afterId: beatId }),
    },
    canEdit &&
      inScript && {
        label: translate('outline.disconnect', 'Disconnect beat'),
        icon: 'phosphor/link-break',
        event: event('disconnect-beat', { beatId }),
      },
    canEdit && {
      label: translate('outline.delete-beat', 'Delete beat'),
      icon: 'phosphor/trash',
      event: event('delete-beat', { beatId }),
    },
  ]
  return items.filter((item) => item !== false)
}

/** In the menu of every paragraph. */
export const paragraphMenu = {
  'disconnect-beat': {
    place: 50,
    item: ({ db, translate }, { id }): ContextMenuItem | undefined => {
      const beatId = paragraphById(db, id)?.beatId
      return beatId && !db.ui.sectionFocus && !hidesBeat(db.ui.draft?.branchScope, beatId)
        ? {
            label: translate('outline.disconnect', 'Disconnect beat'),
            icon: 'elements/beat',
            event: event('disconnect-beat', { paragraphId: id }),
          }
        : undefined
    },
  },
  beat: {
    place: 55,
    item: ({ db, translate }, { id }, orderPath): ContextMenuItem | undefined =>
      orderPath.length === 2
        ? {
            label: headingOf(db, id)?.beatId
              ? translate('outline.open-beat', 'Open beat')
              : translate('outline.add-beat', 'Add beat'),
            icon: 'elements/beat',
            shortcut: addBeatKey,
            event: event('open-or-add-beat', { paragraphId: id }),
          }
        : undefined,
  },
} satisfies Partial<Registries['paragraphMenu']>
