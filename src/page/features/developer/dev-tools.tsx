import { useState } from 'react'
import { type AppEvent, view } from '#page/core'
import { UiCollapsible, UiKitButton } from '#page/kit'

export const toolsFlag = 'developer-tools'

type Tool = readonly [label: string, ...events: AppEvent[]]

const toast = (text: string): AppEvent => ['add-toast', { kind: 'info', text, duration: 3000 }]

const sections: Readonly<Record<string, readonly Tool[]>> = {
  'Inspect & logging': [
    ['Download state', ['download-state']],
    ['Upload state', ['upload-debug-state', { force: true, reason: 'user_debug' }]],
    ['Connection monitor', ['open-ui-flag', { key: 'connection-monitor' }]],
  ],
  'Editor & analyzer': [
    ['Reset analyzer from document', ['push-layout', { whole: true }]],
    ['Compare analyzer state', ['compare-analyzer', {}]],
  ],
  'Sync & recovery': [
    ['Reconnect', ['connect-channel']],
    ['Disconnect', ['disconnect-channel']],
    ['Test sync recovery', ['sync-recovery-test']],
    ['Sync shutdown', ['sync-shutdown', { diskError: true, kind: 'db--wip-init-fail', name: 'wip-init-fail' }]],
  ],
  'Stress & sample data': [
    ['Send 1500 ops', ['send-many-ops', { count: 1500 }]],
    ['Generate random edits', ['random-edit-step']],
    ['Stop random edits', ['stop-random-edits']],
  ],
  'UI previews': [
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
    ['Toast', toast('All good')],
    ['Notification error', ['add-toast', { kind: 'error', text: 'An Error!!!', action: { label: 'Too bad' } }]],
  ],
  'Crash tests': [
    ['Crash in a handler', ['throw-in-handler', {}]],
    ['Crash by remote', ['throw-in-handler', { remote: true }]],
    ['Crash analyzer', ['crash-analyzer']],
    ['Crash server', ['data-request', { request: ['provoke-failure', {}], notifyError: true }]],
    ['Error tracker', ['report-error', { kind: 'developer--test', error: new Error('Reported on purpose') }]],
  ],
}

/** For those who build the application: look inside, break something, and see whether it recovers. */
export const DevTools = view('editor.dev/tools', (_props, { subscribe }) => {
  const [broken, setBroken] = useState(false)
  if (!subscribe('ui-flag-open?', toolsFlag)) return null
  if (broken) throw new Error('Dev sidebar view crash')
  return (
    <aside
      aria-label="Dev Tools"
      className="tw:fixed tw:top-13 tw:bottom-2 tw:left-2 tw:z-(--z-menu) tw:flex tw:w-64 tw:flex-col tw:gap-3 tw:overflow-y-auto tw:rounded-lg tw:bg-popover tw:p-4 tw:shadow-dialog"
    >
      <header className="tw:flex tw:items-center tw:justify-between">
        <h2 className="tw:font-semibold">Dev Tools</h2>
        <UiKitButton
          icon="phosphor/x"
          size="sm"
          variant="quiet"
          tooltip="Close"
          event={['close-ui-flag', { key: toolsFlag }]}
        />
      </header>
      {Object.entries(sections).map(([title, tools]) => (
        <UiCollapsible key={title} header={title}>
          <div className="tw:flex tw:flex-col tw:items-start tw:py-1 tw:pl-4">
            {tools.map(([label, ...events]) => (
              <UiKitButton key={label} size="sm" variant="quiet" label={label} event={events} />
            ))}
            {title === 'Crash tests' && (
              <>
                <UiKitButton size="sm" variant="quiet" label="Crash view" onClick={() => setBroken(true)} />
                <UiKitButton
                  size="sm"
                  variant="quiet"
                  label="Crash event-handler"
                  onClick={() => {
                    throw new Error('eventhandlererror')
                  }}
                />
              </>
            )}
          </div>
        </UiCollapsible>
      ))}
    </aside>
  )
})
