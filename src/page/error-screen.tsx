import { useEffect, useState } from 'react'
import { event, type Topic, view } from '#page/core'
import { UiAlert, UiKitButton } from '#page/kit'
import { NoticeFrame } from './notice-frame'
import { SupportForm } from './support-form'

const desk = '/desk'

const isReachable = (address: string) =>
  fetch(address, { method: 'HEAD', cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )

interface ErrorScreenProps {
  /** Draws again what failed to be drawn. */
  retry?: () => void
}

/** What is left when nothing else can be drawn; there is always a way on from here. */
export const ErrorScreen = view<ErrorScreenProps>('page/error-screen', ({ retry }, context) => {
  const { subscribe, dispatch, translate } = context
  const [open, setOpen] = useState(false)
  const [leaving, setLeaving] = useState(false)
  const [asking, setAsking] = useState(false)
  // Whatever went wrong may still be in this page, so a new one is better. Offline this one is all there is.
  const leave = async (address = desk, topic?: Topic) => {
    setLeaving(true)
    if (await isReachable(address)) {
      if (address === window.location.href) window.location.reload()
      else window.location.assign(address)
      return
    }
    dispatch(event('go-on-after-crash', { topic }))
    retry?.()
  }
  useEffect(() => {
    const goBack = ({ state }: PopStateEvent) => void leave(window.location.href, state?.topic)
    window.addEventListener('popstate', goBack)
    return () => window.removeEventListener('popstate', goBack)
  }, [])
  const error = subscribe('fatal-error')
  const takesReports = subscribe('env').clientConfig?.crashReport.enabled === true
  const isSent = subscribe('support-message-state') === 'sent'
  return (
    <NoticeFrame>
      <h1 className="tw:text-xl tw:font-semibold">
        <button type="button" aria-expanded={open} onClick={() => setOpen(!open)}>
          {error?.title ?? 'Error'}
        </button>
      </h1>
      <p className="tw:text-muted-foreground">
        {error?.text ?? translate('error.text', 'An error occurred. Please contact support if you require assistance.')}
      </p>
      {open && (
        <div className="tw:flex tw:flex-col tw:items-start tw:gap-2 tw:text-faint-foreground">
          <p className="tw:break-words">{error?.message}</p>
          {takesReports && (
            <UiKitButton
              size="sm"
              variant="outline"
              label="Upload State"
              event={event('upload-debug-state', { force: true, reason: 'user_debug' })}
            />
          )}
        </div>
      )}
      {isSent && (
        <UiAlert
          role="status"
          variant="success"
          label={translate('error.sent', 'Thank you! Your message has been sent to support.')}
        />
      )}
      {asking && !isSent ? (
        <SupportForm
          label={translate('error.describe', 'Describe the issue you encountered:')}
          placeholder={translate(
            'error.describe-hint',
            'Please describe what you were doing when this error occurred...',
          )}
          close={() => setAsking(false)}
        />
      ) : (
        <div className="tw:flex tw:gap-2">
          {error?.wayOn ? (
            <UiKitButton variant="primary" label={error.wayOn.label} event={event('open-url', error.wayOn)} />
          ) : (
            <UiKitButton
              variant="primary"
              label={translate('error.desk', 'Back to desk')}
              loading={leaving}
              onClick={() => void leave()}
            />
          )}
          {takesReports && !isSent && (
            <UiKitButton
              variant="quiet"
              label={translate('error.assistance', 'I require assistance')}
              onClick={() => setAsking(true)}
            />
          )}
        </div>
      )}
    </NoticeFrame>
  )
})
