import type { ReactNode } from 'react'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { at, dissoc, set } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import { type AppDb, type AppEvent, type EffectsMap, event, type Translate } from '../types'

export interface ToastSpec {
  kind?: 'error' | 'warn' | 'success' | 'info'
  text: ReactNode
  heading?: string
  /** Milliseconds; without it the toast stays until it is dismissed. */
  duration?: number
  action?: { label: string; event?: AppEvent; events?: readonly AppEvent[]; keepOk?: boolean }
  /** A question has two answers: this one stands beside the action. */
  otherAnswer?: { label: string; event: AppEvent }
  /** It speaks of the missing line, and goes when that is back. */
  untilOnline?: boolean
  contactSupport?: boolean
  /** A small notice at the top instead of a card. */
  bubble?: boolean
  icon?: string
  shortcut?: unknown
  /** Work goes on; the caller takes the toast away. */
  working?: boolean
  progressId?: Id
}

export interface Toast extends ToastSpec {
  id: Id
  order: number
  /** Counts how often the countdown started again. */
  run: number
  /** Somebody is at it: the countdown waits. */
  held?: boolean
}

declare module '../types' {
  interface UiState {
    toasts?: Readonly<Record<Id, Toast>>
  }
  interface Subscriptions {
    toasts: () => Readonly<Record<Id, Toast>> | undefined
  }
  interface Events {
    'add-toast': ToastSpec
    /** Adds the toast or replaces the one with the same `progressId`. */
    'show-progress-toast': ToastSpec & { progressId: Id }
    'dismiss-toast': { id: Id }
    /** The countdown starts again; while the toast is held it waits. */
    'toast-hovered': { id: Id; held?: boolean }
    'toast-ended': { id: Id; run: number }
  }
}

/** What was done, and the way back from it on the spot. */
export const undoToast = (translate: Translate, text: string, undo: AppEvent = event('undo')): AppEvent =>
  event('add-toast', { text, duration: 5000, action: { label: translate('format.undo', 'Undo'), event: undo } })

const end = (id: Id, run: number, duration: number | undefined) =>
  duration === undefined ? [] : [{ event: event('toast-ended', { id, run }), delayMs: duration }]

const restarted = ({ id, run, duration, ...toast }: Toast, held = toast.held ?? false): EffectsMap => ({
  dbUpdates: [set(['ui', 'toasts', id, 'run'], run + 1), set(['ui', 'toasts', id, 'held'], held)],
  dispatch: held ? undefined : end(id, run + 1, duration),
})

let lastOrder = 0

/** Somebody who goes on typing where nobody may is told so once, for as long as it lasts. */
const sayingTheSame = ({ ui }: AppDb, { kind, heading, text, action }: ToastSpec): Toast | undefined =>
  Object.values(ui.toasts ?? {}).find(
    (toast) => toast.kind === kind && equal([toast.heading, toast.text, toast.action], [heading, text, action]),
  )

export const events = defineEvents({
  'add-toast': ({ db, newId }, spec) => {
    const shown = typeof spec.text === 'string' ? sayingTheSame(db, spec) : undefined
    if (shown) return restarted(shown)
    const id = newId()
    return {
      dbUpdates: [set(['ui', 'toasts', id], { ...spec, id, order: ++lastOrder, run: 0 })],
      dispatch: end(id, 0, spec.duration),
    }
  },
  'show-progress-toast': ({ db }, spec) => {
    const id = spec.progressId
    const order = db.ui.toasts?.[id]?.order ?? ++lastOrder
    return { dbUpdates: [set(['ui', 'toasts', id], { working: true, ...spec, bubble: true, id, order, run: 0 })] }
  },
  'dismiss-toast': (_context, { id }) => ({ dbUpdates: [dissoc(['ui', 'toasts'], id)] }),
  'toast-hovered': ({ db }, { id, held = false }) => {
    const toast = db.ui.toasts?.[id]
    return toast?.duration === undefined ? undefined : restarted(toast, held)
  },
  'toast-ended': ({ db }, { id, run }) =>
    db.ui.toasts?.[id]?.run === run ? { dbUpdates: [dissoc(['ui', 'toasts'], id)] } : undefined,
})

export const subscriptions = defineSubscriptions({ toasts: () => at('ui', 'toasts') })
