import type { Id } from '#domain/ids'
import { opParagraphIds } from '#domain/operations'
import { defineEffects, defineFeature, type System } from '#page/core'
import { listenToRightClicks } from './right-click'
import * as state from './state'
import { OtherLanguage } from './views/other-language'
import { SpellingPopover } from './views/spelling-popover'
import { SpellingWalk } from './views/spelling-walk'
import * as walk from './walk'
import './spelling.css'
import './types'

/** A pause in writing after which changed paragraphs are checked again. */
const pause = 1000
const changed = new WeakMap<System, { ids: Set<Id>; timer: ReturnType<typeof setTimeout> }>()

function checkSoon(system: System, ids: Iterable<Id>): void {
  const waiting = changed.get(system)
  clearTimeout(waiting?.timer)
  const all = new Set([...(waiting?.ids ?? []), ...ids])
  const timer = setTimeout(() => {
    changed.delete(system)
    system.dispatch(['check-spelling', { ids: [...all] }])
  }, pause)
  changed.set(system, { ids: all, timer })
}

/** Spelling as the machine's own checker sees it, which only the desktop program can ask. */
export const spelling = defineFeature({
  name: 'spelling',
  events: { ...state.events, ...walk.events },
  subscriptions: state.subscriptions,
  effects: defineEffects({
    speller: (_system, requests) => {
      for (const [kind, params] of requests) window.electronBridge?.sendEvent([`spelling/${kind}`, params])
    },
  }),
  modals: { 'spellcheck-too-many-errors': OtherLanguage },
  overlays: { 'spelling-popover': SpellingPopover, 'spelling-walk': SpellingWalk },
  draftLoaded: { spelling: ['check-spelling', {}] },
  start: listenToRightClicks,
  onDocOps: (system, ops) => {
    if (system.db.env.desktop) checkSoon(system, opParagraphIds(ops))
  },
})
