import { revisionColors } from '#domain/document'
import {
  defaultRevisionOrder,
  firstFreeRevisionColor,
  type RevisionEntry,
  type RevisionOrder,
  revisionEntries,
} from '#domain/history'
import { type Id, newId } from '#domain/ids'
import { defineEvents, defineSubscriptions, type EffectsMap, type EventContext, type NoParams } from '#page/core'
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

type Change = (order: RevisionOrder) => RevisionOrder

/** The order belongs to the script, so it is the same for all of its drafts. */
const changing =
  (change: (context: EventContext) => Change) =>
  (context: EventContext): EffectsMap | undefined => {
    const { scriptId } = context.db.ui.draft ?? {}
    const order = context.read('revision-order')
    return scriptId && order
      ? {
          dispatch: [['update-script-settings', { scriptId, changes: [[['revisionOrder'], change(context)(order)]] }]],
        }
      : undefined
  }

const withEntry = (revisionOrder: RevisionOrder, entry: RevisionEntry): RevisionOrder => ({
  ...revisionOrder,
  entries: { ...revisionOrder.entries, [entry.id]: entry },
})

function withoutEntry({ start, order, entries }: RevisionOrder, id: Id): RevisionOrder {
  const { [id]: _removed, ...others } = entries
  const [first = start, ...rest] = [start, ...order].filter((own) => own !== id)
  return { start: first, order: rest, entries: others }
}

export const events = defineEvents({
  'begin-revision-order': ({ db }) => {
    const { scriptId } = db.ui.draft ?? {}
    return scriptId
      ? {
          dispatch: [['update-script-settings', { scriptId, changes: [[['revisionOrder'], defaultRevisionOrder()]] }]],
        }
      : undefined
  },
  'add-revision-entry': changing(() => (revisionOrder) => {
    const used = Object.values(revisionOrder.entries).map(({ color }) => color)
    const color = firstFreeRevisionColor([], ...used) ?? revisionColors[used.length % revisionColors.length]!
    const id = newId()
    const added = withEntry(revisionOrder, { id, color, label: colorLabel(color) })
    return { ...added, order: [...revisionOrder.order, id] }
  }),
  'update-revision-entry': (context, { entryId, changes }) =>
    changing(() => (revisionOrder) => {
      const entry = revisionOrder.entries[entryId]
      return entry && !entry.locked ? withEntry(revisionOrder, { ...entry, ...changes }) : revisionOrder
    })(context),
  'remove-revision-entry': (context, { entryId }) =>
    changing(() => (revisionOrder) => withoutEntry(revisionOrder, entryId))(context),
})

const noEntries: readonly RevisionEntry[] = []

export const subscriptions = defineSubscriptions({
  'revision-order': () => (subscribe) => subscribe('current-script')?.settings?.revisionOrder,
  'revision-entries': () => (subscribe) => {
    const order = subscribe('revision-order')
    return order ? revisionEntries(order) : noEntries
  },
})
