/*
 * Keeps a small record per key under ui.hoverTips and decides when a tip becomes visible. Entering
 * stores a fresh token and sends a delayed hover-tip-due that carries it; the tip is shown only if
 * that same token is still stored when the event arrives. Each write replaces the whole record, so
 * leaving, or entering once more, also ends a wait that is under way.
 */
import { keyText } from '#domain/paths'
import { at, set } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import { type AppDb, event } from '../types'
import type { UiKey } from './keys'

interface HoverTip {
  visible?: boolean
  /** Not shown again until the pointer has left and come back. */
  suppressed?: boolean
  token?: string
}

declare module '../types' {
  interface UiState {
    hoverTips?: Readonly<Record<string, HoverTip>>
  }
  interface Subscriptions {
    'hover-tip-state': (key: UiKey) => HoverTip | undefined
  }
  interface Events {
    'hover-tip-enter': { key: UiKey; immediate?: boolean }
    'hover-tip-leave': { key: UiKey; suppress?: boolean }
    'hover-tip-due': { key: UiKey; token: string }
  }
}

const tipDelay = 600
const place = (key: UiKey) => at('ui', 'hoverTips', keyText(key))
const tip = (db: AppDb, key: UiKey) => (db.ui.hoverTips?.[keyText(key)] ?? {}) as HoverTip

export const events = defineEvents({
  'hover-tip-enter': ({ db, newId }, { key, immediate }) => {
    // Only a leave without suppress lifts this, since it stores an empty record; entering again
    // changes nothing.
    if (tip(db, key).suppressed) return undefined
    if (immediate) return { dbUpdates: [set(place(key), { visible: true })] }
    const token = newId()
    return {
      dbUpdates: [set(place(key), { token })],
      dispatch: [{ event: event('hover-tip-due', { key, token }), delayMs: tipDelay }],
    }
  },
  'hover-tip-leave': (_context, { key, suppress }) => ({
    dbUpdates: [set(place(key), suppress ? { suppressed: true } : {})],
  }),
  'hover-tip-due': ({ db }, { key, token }) =>
    tip(db, key).token === token ? { dbUpdates: [set(place(key), { visible: true })] } : undefined,
})

export const subscriptions = defineSubscriptions({ 'hover-tip-state': (key) => place(key) })
