/*
 * Builds the context menu of a note from its current colour and source. The entries only carry
 * events, which the handlers carry out when one is chosen.
 */
import { highlightColors } from '#domain/document'
import type { Id } from '#domain/ids'
import type { NoteStep } from '#domain/notes'
import { type ContextMenuItem, event, type ViewContext } from '#page/core'

/** What can be done with a note in the list. */
export function noteMenuItems({ subscribe, translate }: ViewContext, noteId: Id): ContextMenuItem[] {
  // For an id without a paragraph both are undefined: the ordinary menu appears, with "None"
  // checked as the colour.
  const { color, source } = subscribe('paragraph-by-id', noteId) ?? {}
  // Names a step, not a target. Where the note can go is worked out when the event is handled, so
  // an impossible step does nothing.
  const move = (step: NoteStep, label: string, icon: string): ContextMenuItem => ({
    label,
    icon,
    event: event('move-note', { noteId, step }),
  })
  const remove: ContextMenuItem = {
    label: translate('notes.delete', 'Delete note'),
    icon: 'phosphor/trash',
    event: event('delete-note', { noteId }),
  }
  // A source is edited in its dialog, so renaming, colours, moving and adding inside are left out.
  if (source)
    return [
      {
        label: translate('sources.edit', 'Edit source'),
        icon: 'phosphor/pencil-simple',
        event: event('open-modal', { modalKey: 'source', info: { sourceId: noteId } }),
      },
      remove,
    ]
  // In the colours, undefined comes first and stands for none: choosing it clears the field. The
  // event carries the old colour beside the new one.
  return [
    {
      label: translate('notes.rename', 'Rename'),
      icon: 'phosphor/pencil-simple',
      event: event('open-note', { noteId, field: 'title' }),
    },
    {
      label: translate('notes.add-inside', 'Add note inside'),
      icon: 'phosphor/plus',
      event: event('add-note', { parentId: noteId }),
    },
    {
      label: translate('color.label', 'Color'),
      icon: 'phosphor/palette',
      items: [undefined, ...highlightColors].map((each) => ({
        label: each ? translate(`color.${each}`, each) : translate('notes.no-color', 'None'),
        checked: each === color,
        event: event('set-fields', { id: noteId, old: { color }, new: { color: each } }),
      })),
    },
    { separator: true },
    move('up', translate('notes.up', 'Move up'), 'phosphor/arrow-up'),
    move('down', translate('notes.down', 'Move down'), 'phosphor/arrow-down'),
    move('in', translate('notes.in', 'Move into the note above'), 'phosphor/text-indent'),
    move('out', translate('notes.out', 'Move out'), 'phosphor/text-outdent'),
    { separator: true },
    remove,
  ]
}
