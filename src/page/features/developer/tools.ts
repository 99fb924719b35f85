/*
 * Describes the buttons of the developer panel as plain data: titled sections, each a list of
 * labels with the events that go with them. Nothing is sent from here, and the work is done by the
 * handlers of those events, such as the ones for sample data. The events are built once, when the
 * module loads, so a value that must be fresh at each press can't stand in this table. The error
 * for the error tracker shows it: its stack comes from loading the module, not from the press.
 * Small helpers below build the events that share a shape.
 */
import { type AppEvent, event, saveSetting, setting } from '#page/core'

/**
 * The label comes first and any number of events may follow, so one button can do several things.
 * "Spinner" opens a modal and also asks for it to be closed 6 seconds later; "Reload analyzer" is
 * followed by a push of the whole layout. The tuple is readonly, as the same entries serve as long
 * as the page lives.
 */
type Tool = readonly [label: string, ...events: AppEvent[]]

/**
 * A plain message of kind 'info' with a fixed duration. Entries that need another kind, an action,
 * a shortcut or a different duration build their 'add-toast' event themselves.
 */
const toast = (text: string): AppEvent => event('add-toast', { kind: 'info', text, duration: 3000 })
/**
 * Wraps an event in another one, so that the wait is counted from the press and not from the
 * moment this table is built. It takes seconds and passes on milliseconds: later(5, …) carries a
 * delayMs of 5000. The result is an ordinary event and can stand in a tool beside others that go
 * out at once.
 */
const later = (seconds: number, appEvent: AppEvent): AppEvent =>
  event('dispatch-later', { event: appEvent, delayMs: seconds * 1000 })
/**
 * The press only sends the wrapper; 'report-state-for-reauth' follows after the wait. The three
 * buttons use 1, 10 and 600 seconds, which become delays of 1000, 10000 and 600000 milliseconds.
 * The longer ones leave time to go to another part of the app first.
 */
const expire = (seconds: number) => later(seconds, event('report-state-for-reauth'))

/**
 * Exported so that it can be sent from elsewhere too, while the table below uses the very same
 * event for its button. Here "later" is a field that goes to the handler of 'upgrade-required'; it
 * has nothing to do with the helper of that name above, and the event itself is not delayed.
 */
export const forceUpgrade: AppEvent = event('upgrade-required', { minimumVersion: '99', later: true })

/** What the panel offers: each button by its words and what pressing it sends. */
export const sections: Readonly<Record<string, readonly Tool[]>> = {
  'Inspect & logging': [
    ['Inspect state', event('inspect-state', {})],
    ['Download state', event('download-state')],
    ['Upload state', event('upload-debug-state', { force: true, reason: 'user_debug' })],
    ['Open console', event('inspect-state', { log: true })],
    ['Toggle subscription logging', event('toggle-subscription-log', { what: 'readings' })],
    ['Toggle fetch logging', event('toggle-subscription-log', { what: 'fetches' })],
    ['Fetch call sheet template', event('call-sheet-template-download', {})],
  ],
  'Editor & analyzer': [
    ['Reload analyzer (keep caches)', event('reload-analyzer'), event('push-layout', { whole: true })],
    ['Reset analyzer from document', event('push-layout', { whole: true })],
    ['Compare analyzer state', event('compare-analyzer', {})],
    ['Compare first paragraph with backend', event('compare-first-paragraph', {})],
    ['Highlight top paragraph', event('highlight-top-paragraph')],
    ['Debug paragraph lines', event('log-top-paragraph-lines')],
  ],
  'Account & session': [
    ['Reset skills', saveSetting(setting('skills'), undefined)],
    ['Try welcome questions', event('try-welcome-questions')],
    ['Login', event('switch-topic', { topic: ['login'] })],
    ['Reset session', event('check-session', {})],
    ['Expire session in 1s', expire(1)],
    ['Expire session in 10s', expire(10)],
    ['Expire session in 10min', expire(600)],
  ],
  'Sync & recovery': [
    ['Connection monitor', event('open-ui-flag', { key: 'connection-monitor' })],
    ['Reconnect', event('connect-channel')],
    ['Disconnect in 5s', later(5, event('disconnect-channel'))],
    ['Test sync recovery', event('sync-recovery-test')],
    ['Make document inconsistent', event('damage-document')],
    ['Close IndexedDB', event('close-local-db')],
    ['Sync shutdown', event('sync-shutdown', { diskError: true, kind: 'db--wip-init-fail', name: 'wip-init-fail' })],
  ],
  'Stress & sample data': [
    ['Send 1500 ops', event('send-many-ops', { count: 1500 })],
    ['Generate random edits', event('random-edit-step')],
    ['Stop random edits', event('stop-random-edits')],
    ['Add 500 comments', event('add-bulk-comments', {})],
    ['Add 100 stashes', event('add-stashes', { count: 100 })],
    ['Add 200 scripts', event('add-scripts', { count: 200 })],
  ],
  'UI previews': [
    ['Short sprints', event('toggle-ui-flag', { key: 'short-sprints' })],
    ['Backend force upgrade', forceUpgrade],
    ['Warn disconnect', event('disconnect-warning', { seconds: 10 })],
    ['Warn macOS 10.15', event('warn-old-system', { type: 'macos', version: '10.15' })],
    ['Warn Windows 10', event('warn-old-system', { type: 'windows', version: '10.0.19045' })],
    [
      'Backend message',
      event('server-message', {
        id: 'preview',
        title: 'A message',
        message: 'This is what whoever runs the server would say.',
        buttons: [{ label: 'What up?' }, { label: 'Jump around', primary: true }],
      }),
    ],
    [
      'Prompt',
      event('open-prompt', {
        message: 'Just letting you know that this is a msg.',
        buttons: [{ label: 'What up?' }, { label: 'Jump around' }],
      }),
    ],
    [
      'Spinner',
      event('open-modal', {
        modalKey: 'spinner',
        info: { title: 'setting it all up!', steps: ['hey', 'ho', "let's go!"] },
      }),
      later(6, event('close-modal')),
    ],
    ['Notification', event('add-toast', { text: 'Notification', duration: 5000, action: { label: 'Jump around' } })],
    ['Toast', toast('All good')],
    [
      'Shortcut hint',
      event('add-toast', {
        text: 'Search everything',
        shortcut: { mod: true, key: 'k' },
        bubble: true,
        duration: 3000,
      }),
    ],
    ['Notification error', event('add-toast', { kind: 'error', text: 'An Error!!!', action: { label: 'Too bad' } })],
  ],
  'Crash tests': [
    ['Crash broken op', event('apply-broken-op')],
    ['Crash loop', event('throw-in-handler', { depth: 3 })],
    ['Crash: put nil on chan', event('dispatch-nothing')],
    ['Crash app loop', event('break-loop')],
    ['Crash by remote', event('throw-in-handler', { remote: true })],
    ['Crash analyzer', event('crash-analyzer')],
    ['Crash server', event('data-request', { request: ['provoke-failure', {}], notifyError: true })],
    ['Crash persist buffer', event('fail-to-store-work')],
    ['Error tracker', event('report-error', { kind: 'developer--test', error: new Error('Reported on purpose') })],
  ],
}
