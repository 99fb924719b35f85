import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { installersFor } from '../../desktop-app'

const box = 'tw:mt-auto tw:flex tw:flex-none tw:flex-col tw:gap-2 tw:rounded-lg tw:bg-light-ui-off tw:p-3'

/** In a browser: that there is a program, where this server has one for the machine. */
const AppOffer = view('desk/app-offer', (_props, { subscribe, translate, env }) => {
  if (env.desktop || installersFor(env, subscribe('installers')).length === 0) return null
  return (
    <section className={box}>
      <p className="tw:font-medium tw:text-pretty">
        {translate('app.works-best', '%1 works best in the desktop app', [env.appName])}
      </p>
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('app.open', 'Open in desktop app')}
        loading={subscribe('request-state', 'create-login-token')?.loading}
        event={event('open-in-desktop-app', { topic: ['desk'] })}
      />
      <UiKitButton
        variant="link"
        size="sm"
        className="tw:self-center"
        label={translate('app.download-the-app', 'Download the app')}
        event={event('offer-app')}
      />
    </section>
  )
})

/** What the keeper of the server has to tell at once; else the program for those who write in a browser. */
export const NoticeCard = view('desk/notice-card', (_props, { subscribe, translate }) => {
  const notice = subscribe('desk-data')?.dashboardCards?.notice
  const key = ['notice', notice?.title ?? '']
  if (!notice || subscribe('done-flag?', key)) return <AppOffer />
  const { title, text, label, url } = notice
  return (
    <section className={box}>
      <span className="tw:flex tw:items-start tw:justify-between tw:gap-2">
        <span className="tw:font-medium tw:text-pretty">{title}</span>
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          className="tw:-mt-1 tw:-mr-1"
          tooltip={translate('desk.dismiss-notice', 'Dismiss')}
          event={event('set-done-flag', { key })}
        />
      </span>
      {text && <p className="tw:text-xs tw:text-muted-foreground tw:text-pretty">{text}</p>}
      {label && url && (
        <UiKitButton variant="outline" size="sm" label={label} event={event('open-url', { url, target: '_blank' })} />
      )}
    </section>
  )
})
