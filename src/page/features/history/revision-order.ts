import { revisionColors } from '#domain/document'
import {
  defaultRevisionOrder,
  firstFreeRevisionColor,
  type RevisionEntry,
  type RevisionOrder,
  revisionEntries,
} from '#domain/history'
import type { Id } from '#domain/ids'
import type { Path } from '#domain/paths'
import { defineEvents, type EffectsMap, type EventContext, event, type NoParams } from '#page/core'
import { colorLabel } from '#page/kit'

declare module '#page/core' {
  interface Subscriptions {
    /** Of the open script, where somebody has decided on one. */
    'revision-order': () => RevisionOrder | undefined
    'revision-entries': () => readonly RevisionEntry[]
  }
  interface Events {
    /** White pages first, then one revision for each colour; more can be added behind the last one. */
    'begin-revision-order': NoParams
    'add-revision-entry': NoParams
    'update-revision-entry': { entryId: Id; changes: Partial<Pick<RevisionEntry, 'color' | 'label'>> }
    'remove-revision-entry': { entryId: Id }
  }
}

type Changes = readonly (readonly [path: Path, value: unknown])[]

/** The order belongs to the script, so it is the same for all of its drafts. Each part is changed by itself. */
function change({ db, read }: EventContext, changes: (order: RevisionOrder) => Changes): EffectsMap | undefined {
  const { scriptId } = db.ui.draft ?? {}
  const order = read('revision-order')
  if (!scriptId || !order) return undefined
  const ofOrder = changes(order).map(([path, value]) => [['revisionOrder', ...path], value] as const)
  return { dispatch: [event('update-script-settings', { scriptId, changes: ofOrder })] }
}

/** Whatever the first one is, the order begins with one. */
const withoutEntry = ({ start, order }: RevisionOrder, id: Id): Changes => {
  const [first = start, ...rest] = [start, ...order].filter((own) => own !== id)
  return [
    [['start'], first],
    [['order'], rest],
    [['entries', id], undefined],
  ]
}

export const events = defineEvents({
  'begin-revision-order': ({ db }) => {
    const { scriptId } = db.ui.draft ?? {}
    return scriptId
      ? {
          dispatch: [
            event('update-script-settings', { scriptId, changes: [[['revisionOrder'], defaultRevisionOrder()]] }),
          ],
        }
      : undefined
  },
  'add-revision-entry': (context) =>
    change(context, (revisionOrder) => {
      const used = revisionEntries(revisionOrder).map(({ color }) => color)
      const color = firstFreeRevisionColor([], ...used) ?? revisionColors[used.length % revisionColors.length]!
      const id = context.newId()
      return [
        [['entries', id], { id, color, label: colorLabel(color) }],
        [['order'], [...revisionOrder.order, id]],
      ]
    }),
  'update-revision-entry': (context, { entryId, changes }) =>
    change(context, ({ entries }) =>
      entries[entryId] && !entries[entryId].locked
        ? Object.entries(changes).map(([field, value]) => [['entries', entryId, field], value] as const)
        : [],
    ),
  'remove-revision-entry': (context, { entryId }) => change(context, (order) => withoutEntry(order, entryId)),
})
