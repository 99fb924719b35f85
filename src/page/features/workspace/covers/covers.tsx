import type { ReactNode } from 'react'
import { event, type ViewContext, view } from '#page/core'
import { LoadingDots, ModalHost, UiDialogContent, type UiDialogContentProps } from '#page/kit'
import type { SyncError } from '#page/sync'

type Buttons = NonNullable<UiDialogContentProps['buttons']>

interface CoverContent {
  title?: string
  text?: ReactNode
  buttons?: Buttons
}

/** Lies over the document and lets nothing through; it goes when its cause does. */
const Cover = ({ open, title, text, buttons, children }: CoverContent & { open: boolean; children?: ReactNode }) => (
  <ModalHost open={open} role="alertdialog" aria-label={title}>
    <UiDialogContent width="question" title={title} {...(buttons && { buttons })}>
      {text && <p className="tw:pb-1 tw:text-pretty tw:text-muted-foreground">{text}</p>}
      {children}
    </UiDialogContent>
  </ModalHost>
)

/** Works without line and disk. */
const saveCopy = ({ translate }: ViewContext): Buttons[number] => ({
  label: translate('covers.save-copy', 'Save a copy'),
  event: event('export', { options: { format: 'fountain', area: 'full' } }),
})

/** What the writer can do about a session that has ended, by how far the report of it is. */
function brokenSession(context: ViewContext, error: SyncError): CoverContent {
  const { subscribe, translate, env } = context
  if (error.standby)
    return {
      title: translate('covers.standby', '%1 is on standby', [env.appName]),
      text: translate(
        'covers.standby-text',
        'Your browser may have paused this tab while it was in the background. Continue to reload %1.',
        [env.appName],
      ),
      buttons: [{ label: translate('covers.continue', 'Continue'), event: event('reload-app') }],
    }
  const diskText = translate(
    'covers.disk-text',
    'Please make sure that %1 can access your disk. (Maybe you have to free up some space?)',
    [env.appName],
  )
  const cause = error.text ?? (error.diskError ? diskText : undefined)
  const toDesk: Buttons[number] = {
    label: translate('covers.back-to-desk', 'Back to desk'),
    event: event('leave-for-desk'),
  }
  const shown = (report?: string, ...buttons: Buttons): CoverContent => ({
    title: error.title,
    text: [cause, report].filter(Boolean).join(' '),
    buttons: error.diskError ? [saveCopy(context), ...buttons] : buttons,
  })
  switch (subscribe('report-status')) {
    case 'running':
      return shown(translate('covers.report-running', 'Sending error report...'))
    case 'done':
      return shown(
        translate('covers.report-done', 'Error report sent. Please contact support if you need to recover data.'),
        toDesk,
      )
    case 'error':
      return shown(
        translate('covers.report-failed', 'Sending report failed. Please check your internet connection and retry.'),
        toDesk,
        {
          label: translate('covers.report-retry', 'Retry sending report'),
          event: event('upload-debug-state', { force: true, reason: 'sync' }),
        },
      )
    default:
      return shown(undefined, toDesk)
  }
}

/** While the document can't take what is typed, something lies over it that says why. */
export const Covers = view('workspace/covers', (_props, context) => {
  const { subscribe, translate } = context
  const error = subscribe('sync-error')
  return (
    <>
      <Cover
        open={subscribe('forked?') === true && !error?.shown}
        title={translate('covers.conflict', 'Resolving editing conflicts...')}
      >
        <span className="tw:grid tw:h-12 tw:place-items-center tw:text-mark">
          <LoadingDots size={32} />
        </span>
      </Cover>
      <Cover
        open={subscribe('nowhere-to-save?') && !error?.shown}
        title={translate('covers.offline', "Can't work offline")}
        text={translate(
          'covers.offline-text',
          "We couldn't write to your disk, so we cannot save your changes locally. Please go back online to continue editing.",
        )}
        buttons={[saveCopy(context)]}
      />
      <Cover open={error?.shown === true} {...(error && brokenSession(context, error))} />
    </>
  )
})
