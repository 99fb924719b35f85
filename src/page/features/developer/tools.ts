import type { AppEvent } from '#page/core'
import { inspectorFlag } from './inspector'

type Tool = readonly [label: string, ...events: AppEvent[]]

const toast = (text: string): AppEvent => ['add-toast', { kind: 'info', text, duration: 3000 }]
const later = (seconds: number, event: AppEvent): AppEvent => ['dispatch-later', { event, delayMs: seconds * 1000 }]
const expire = (seconds: number) => later(seconds, ['report-state-for-reauth'])

/** What the panel offers: each button by its words and what pressing it sends. */
export const sections: Readonly<Record<string, readonly Tool[]>> = {
  'Inspect & logging': [
    ['Inspect state', ['toggle-ui-flag', { key: inspectorFlag }]],
    ['Download state', ['download-state']],
    ['Upload state', ['upload-debug-state', { force: true, reason: 'user_debug' }]],
    ['Open console', ['open-ui-flag', { key: [inspectorFlag, 'log'] }]],
    ['Toggle subscription logging', ['toggle-subscription-log', { what: 'readings' }]],
    ['Toggle fetch logging', ['toggle-subscription-log', { what: 'fetches' }]],
  ],
  'Editor & analyzer': [
    ['Reset analyzer from document', ['push-layout', { whole: true }]],
    ['Compare analyzer state', ['compare-analyzer', {}]],
    ['Highlight top paragraph', ['highlight-top-paragraph']],
    ['Debug paragraph lines', ['log-top-paragraph-lines']],
  ],
  'Account & session': [
    ['Login', ['switch-topic', { topic: ['login'] }]],
    ['Reset session', ['check-session', {}]],
    ['Expire session in 1s', expire(1)],
    ['Expire session in 10s', expire(10)],
    ['Expire session in 10min', expire(600)],
  ],
  'Sync & recovery': [
    ['Connection monitor', ['open-ui-flag', { key: 'connection-monitor' }]],
    ['Reconnect', ['connect-channel']],
    ['Disconnect in 5s', later(5, ['disconnect-channel'])],
    ['Test sync recovery', ['sync-recovery-test']],
    ['Make document inconsistent', ['damage-document']],
    ['Close IndexedDB', ['close-local-db']],
    ['Sync shutdown', ['sync-shutdown', { diskError: true, kind: 'db--wip-init-fail', name: 'wip-init-fail' }]],
  ],
  'Stress & sample data': [
    ['Send 1500 ops', ['send-many-ops', { count: 1500 }]],
    ['Generate random edits', ['random-edit-step']],
    ['Stop random edits', ['stop-random-edits']],
    ['Add 500 comments', ['add-bulk-comments', {}]],
    ['Add 100 stashes', ['add-stashes', { count: 100 }]],
    ['Add 200 scripts', ['add-scripts', { count: 200 }]],
  ],
  'UI previews': [
    ['Backend force upgrade', ['upgrade-required', { minimumVersion: '99', later: true }]],
    ['Warn disconnect', ['disconnect-warning', { seconds: 10 }]],
    [
      'Backend message',
      [
        'server-message',
        {
          id: 'preview',
          title: 'A message',
          message: 'This is what whoever runs the server would say.',
          buttons: [{ label: 'What up?' }, { label: 'Jump around', primary: true }],
        },
      ],
    ],
    [
      'Prompt',
      [
        'open-prompt',
        {
          message: 'Just letting you know that this is a msg.',
          buttons: [{ label: 'What up?' }, { label: 'Jump around' }],
        },
      ],
    ],
    [
      'Spinner',
      ['open-modal', { modalKey: 'spinner', info: { title: 'setting it all up!', steps: ['hey', 'ho', "let's go!"] } }],
      later(6, ['close-modal']),
    ],
    ['Notification', ['add-toast', { text: 'Notification', duration: 5000, action: { label: 'Jump around' } }]],
    ['Toast', toast('All good')],
    [
      'Shortcut hint',
      ['add-toast', { text: 'Search everything', shortcut: { mod: true, key: 'k' }, bubble: true, duration: 3000 }],
    ],
    ['Notification error', ['add-toast', { kind: 'error', text: 'An Error!!!', action: { label: 'Too bad' } }]],
  ],
  'Crash tests': [
    ['Crash broken op', ['apply-broken-op']],
    ['Crash loop', ['throw-in-handler', { depth: 3 }]],
    ['Crash: put nil on chan', ['dispatch-nothing']],
    ['Crash by remote', ['throw-in-handler', { remote: true }]],
    ['Crash analyzer', ['crash-analyzer']],
    ['Crash server', ['data-request', { request: ['provoke-failure', {}], notifyError: true }]],
    ['Error tracker', ['report-error', { kind: 'developer--test', error: new Error('Reported on purpose') }]],
  ],
}
