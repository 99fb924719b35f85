import { effect } from '@preact/signals-core'
import { event, type System } from '#page/core'
import { readKeyEvent } from '#page/editor'
import { answer, isWriting, noteChoice, wasForLostText } from '#page/kit'
import { commandForKey } from './choose'
import { buildCommandIndex, type CommandIndex, shortcutsOf } from './command-index'
import { type KeyFocus, pageField } from './types'

function focusOf(target: EventTarget | null): KeyFocus {
  if (!(target instanceof HTMLElement)) return { inInput: false, inRichText: false, ids: [] }
  const inInput = target.tagName === 'INPUT' || target.tagName === 'TEXTAREA'
  const inDialog = target.closest('dialog') !== null
  const group = inInput ? target.closest("[data-slot='input-group'][id]") : null
  return {
    inInput,
    inDialog,
    inRichText: target.isContentEditable,
    ids: [target.id, group?.id ?? '', inDialog ? '' : pageField].filter(Boolean),
  }
}

/** A plain Enter or a blank on a button or a link presses that one. */
const pressesControl = (event: KeyboardEvent) =>
  (event.key === 'Enter' || event.key === ' ') &&
  event.target instanceof Element &&
  event.target.closest('button, a[href], summary, select, [role="button"], [role="menuitem"]') !== null

/** The entry that was chosen has the keyboard until its menu is gone, and would keep keys that are for the page by then. */
const isInLeavingMenu = ({ target }: KeyboardEvent) =>
  target instanceof Element && target.closest('[role=menu][data-closed]') !== null

/** Brings key presses that no field used to the command that they mean. */
export function listenToKeys(system: System): void {
  const { platform } = system.db.env
  let index: CommandIndex = new Map()
  // A wing that somebody goes to brings commands of its own.
  effect(() => {
    const entries = Object.values(system.registry('commands')).flat()
    index = buildCommandIndex(entries, platform)
    system.dispatch(event('shortcuts-read', { shortcuts: shortcutsOf(entries, platform) }))
  })
  document.addEventListener('keydown', (keyboardEvent) => {
    if (wasForLostText()) return
    const focus = focusOf(keyboardEvent.target)
    // A field prevents the browser's own editing keys too; those that it has used itself don't get here.
    if (
      keyboardEvent.isComposing ||
      (keyboardEvent.defaultPrevented && !focus.inRichText && !isInLeavingMenu(keyboardEvent)) ||
      pressesControl(keyboardEvent)
    )
      return
    const keyEvent = readKeyEvent(keyboardEvent)
    const command = commandForKey(system, index, keyEvent, focus)
    if (!command) return
    keyboardEvent.preventDefault()
    // Such as one with Alt, which might have been a letter.
    if (isWriting()) noteChoice()
    system.dispatch(event('run-command', { command, keyEvent }))
    answer(system)
  })
}
