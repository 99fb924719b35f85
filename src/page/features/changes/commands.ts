/*
 * Lists the commands for marking changes, for stepping through them, for choosing which ones a
 * history view highlights and for reverting them. Each entry names the contexts that must hold
 * before it is offered, and `commandContexts` works these out from subscriptions and ui flags. The
 * commands change nothing themselves: they send events, some with a payload read at that moment.
 * Entries for ranges and colourings are built from two small tables, and shared conditions are
 * spread in from `inMenu`, `reading` and `reverting`.
 */
import { type AppDb, event, flagOpen, type Subscribe } from '#page/core'
import type { MarkColoring } from '#protocol'
import { type CommandEntry, pageField } from '../commands'
import type { ChangeRange } from '../history'

declare module '../commands' {
  interface CommandContexts {
    'tracking-on': true
    'tracking-off': true
    /** The open draft marks its changes. */
    'changes-present': true
    /** A history view marks changes. */
    'changes-shown': true
    /** The menu that says which changes a history view marks. */
    'change-menu-open': true
    'revert-mode': true
  }
}

/**
 * `tracking-base-id` is undefined outside the `drafts` topic, so in a history view this is false
 * and `tracking-off` is true. Commands that rely on either therefore ask for `editable-document`
 * as well.
 */
const isTracked = (read: Subscribe) => read('tracking-base-id') !== undefined

export const changesMenu = 'changes-menu'

export const commandContexts = {
  'tracking-on': isTracked,
  'tracking-off': (read: Subscribe) => !isTracked(read),
  'changes-present': isTracked,
  'changes-shown': (read: Subscribe) => read('version-view')?.olderId !== undefined,
  'change-menu-open': (_read: Subscribe, db: AppDb) => db.topic[0] !== 'drafts' && flagOpen(db, changesMenu),
  'revert-mode': (read: Subscribe) => read('revert-mode?'),
}

/**
 * These letters and those in `colorings` work in the same open menu, so no letter may stand in
 * both tables.
 */
const ranges: readonly (readonly [key: string, range: ChangeRange, label: string])[] = [
  ['n', 'none', 'Highlight changes: none'],
  ['v', 'this-version', 'Highlight changes: in this snapshot'],
  ['r', 'this-revision', 'Highlight changes: in this revision'],
  ['s', 'since-version', 'Highlight changes: since this snapshot'],
]

const colorings: readonly (readonly [key: string, coloring: MarkColoring, label: string])[] = [
  ['t', 'by-type', 'Highlight changes: by type'],
  ['a', 'by-author', 'Highlight changes: by writer'],
  ['e', 'by-revision', 'Highlight changes: by revision color'],
]

/**
 * Sent on Enter together with `apply-highlights`. The range and colouring commands don't send it,
 * so a range and a colouring can both be picked before the menu closes.
 */
const closeMenu = event('close-ui-flag', { key: changesMenu })
const inMenu = { whenAny: ['change-menu-open'], inFocus: 'any' } as const
const reading = { whenAll: ['history-page', 'changes-shown'], bodyOnly: true } as const
/**
 * `revert-mode` holds only in the comparison with the current draft, so these commands stay out of
 * other history views that show changes.
 */
const reverting = { whenAll: ['changes-shown', 'revert-mode'], bodyOnly: true } as const

export const commands: readonly CommandEntry[] = [
  {
    labels: ['Jump to previous revised section', 'Jump to previous changed section', 'Jump to previous edited section'],
    shortcut: { mod: true, alt: true, keyCode: 75, keyLabel: 'k' },
    events: [event('step-change', { backwards: true })],
    whenAll: ['editable-document', 'changes-present'],
    inFocus: [pageField],
    skipRefocus: true,
  },
  {
    labels: ['Jump to next revised section', 'Jump to next changed section', 'Jump to next edited section'],
    shortcut: { mod: true, alt: true, keyCode: 74, keyLabel: 'j' },
    events: [event('step-change', {})],
    whenAll: ['editable-document', 'changes-present'],
    inFocus: [pageField],
    skipRefocus: true,
  },
  {
    labels: [
      'Start marking changes',
      'Start change marking',
      'Start change marks',
      'Start tracking changes',
      'Start change tracking',
    ],
    icon: 'phosphor/plus-minus',
    events: [event('start-change-marks')],
    whenAll: ['editable-document', 'tracking-off'],
  },
  {
    labels: ['Stop marking changes', 'Stop change marking', 'Stop tracking changes', 'Stop change tracking'],
    icon: 'phosphor/plus-minus',
    // The payload names the draft and no version, since nothing is left to compare with once
    // marking stops.
    events: (read) => [event('set-tracking-base', { draftId: read('current-draft-id')! })],
    whenAll: ['tracking-on', 'editable-document'],
  },
  { labels: ['Next changed section'], shortcut: { key: 'j' }, events: [event('step-change', {})], ...reading },
  {
    labels: ['Previous changed section'],
    shortcut: { key: 'k' },
    events: [event('step-change', { backwards: true })],
    ...reading,
  },
  {
    labels: ['Show change highlight options', 'Show change highlight menu'],
    shortcut: { key: 'c' },
    events: [event('toggle-ui-flag', { key: changesMenu })],
    ...reading,
  },
  ...ranges.map(
    ([key, range, label]): CommandEntry => ({
      labels: [label],
      shortcut: { key },
      events: [event('choose-highlights', { range })],
      // This range needs a snapshot that carries a revision colour; the other three are offered
      // without that test.
      visible: (read) => range !== 'this-revision' || read('shown-snapshot')?.revisionColor !== undefined,
      ...inMenu,
    }),
  ),
  ...colorings.map(
    ([key, coloring, label]): CommandEntry => ({
      labels: [label],
      shortcut: { key },
      events: [event('choose-highlights', { coloring })],
      // A missing change record counts as one with no revision colours, so the entry stays hidden
      // until there is at least one.
      visible: (read) =>
        coloring !== 'by-revision' || (read('change-record')?.trackingInfo.revisionColors.length ?? 0) > 0,
      ...inMenu,
    }),
  ),
  {
    labels: ['Apply change highlight options'],
    shortcut: { key: 'Enter' },
    events: [closeMenu, event('apply-highlights')],
    ...inMenu,
  },
  {
    labels: ['Enable revert mode', 'Enable history undo'],
    shortcut: { shift: true, key: 'r' },
    events: [event('enter-revert-mode')],
    ...reading,
  },
  {
    labels: ['Revert active change...', 'Undo active change...'],
    shortcut: { key: 'u' },
    events: [event('revert-change', {})],
    // Gives way to the Enter command while a question is pending. The two `visible` tests are
    // opposites, so one of them is offered at a time; the command without confirmation has no such
    // test.
    visible: (read) => read('revert-asked') === undefined,
    ...reverting,
  },
  {
    labels: ['Revert active change (no confirmation)', 'Undo active change (no confirmation)'],
    shortcut: { mod: true, shift: true, key: 'u' },
    events: [event('revert-change', { sure: true })],
    ...reverting,
  },
  {
    labels: ['Confirm reverting active change'],
    shortcut: { key: 'Enter' },
    // The paragraph comes from the question itself, not from the change list, so the answer
    // applies to what was asked. The `visible` test below backs the `!`.
    events: (read) => [event('revert-change', { paragraphId: read('revert-asked')!, sure: true })],
    visible: (read) => read('revert-asked') !== undefined,
    ...reverting,
  },
]
