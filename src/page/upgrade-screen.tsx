/*
 * Shows that the page has to be renewed once `upgrade-required` holds a value, and nothing before
 * that. Local state switches between the notice and the support form, while the state of the
 * support message decides when the form gives way again. Desktop and browser differ in the main
 * action but share the same further buttons.
 */
import { useState } from 'react'
import { event, view } from '#page/core'
import { lazyPart, UiAlert, UiKitButton } from '#page/kit'
import { NoticeFrame } from './notice-frame'
import { SupportForm } from './support-form'

const UpgradeNotice = lazyPart(async () => (await import('./features/desktop/upgrade-notice')).UpgradeNotice)

/** The server can't work with this page any more. What lies under the notice stays as it is until the page is renewed. */
export const UpgradeScreen = view('page/upgrade-screen', (_props, context) => {
  const { subscribe, translate, env } = context
  const [asking, setAsking] = useState(false)
  const upgrade = subscribe('upgrade-required')
  const isSent = subscribe('support-message-state') === 'sent'
  // The hook and the subscriptions above have to come before this return, as React needs the same
  // hooks in each render.
  if (!upgrade) return null
  // `asking` stays true after sending; `isSent` is what brings the notice back, now with the
  // thanks in it.
  if (asking && !isSent)
    return (
      <NoticeFrame>
        <h1 className="tw:text-xl tw:font-semibold">{translate('upgrade.contact', 'Contact support')}</h1>
        <SupportForm
          label={translate('upgrade.tell', 'Tell us what’s happening with your upgrade.')}
          placeholder={translate('upgrade.describe', 'Describe the problem…')}
          close={() => setAsking(false)}
        />
      </NoticeFrame>
    )
  // Contacting support is offered only where crash reports are enabled, and no longer once a
  // message was sent.
  const further = (
    <>
      {upgrade.later && (
        <UiKitButton
          variant="quiet"
          label={translate('upgrade.later', 'Upgrade later')}
          event={event('upgrade-later')}
        />
      )}
      {env.clientConfig?.crashReport.enabled && !isSent && (
        <UiKitButton
          variant="quiet"
          label={translate('upgrade.contact', 'Contact support')}
          onClick={() => setAsking(true)}
        />
      )}
    </>
  )
  return (
    <NoticeFrame>
      <h1 className="tw:text-xl tw:font-semibold">{translate('upgrade.title', 'Upgrade required')}</h1>
      {!env.desktop && (
        <p className="tw:text-muted-foreground">{translate('upgrade.reload-text', 'Reload to continue.')}</p>
      )}
      {isSent && (
        <UiAlert
          role="status"
          variant="success"
          label={translate('error.sent', 'Thank you! Your message has been sent to support.')}
        />
      )}
      {env.desktop ? (
        <UpgradeNotice>{further}</UpgradeNotice>
      ) : (
        <div className="tw:flex tw:gap-2">
          <UiKitButton label={translate('version.reload', 'Reload')} event={event('reload-app')} />
          {further}
        </div>
      )}
    </NoticeFrame>
  )
})
