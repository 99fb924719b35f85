import type { ReactNode } from 'react'
import { type AppEvent, event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

interface StepProps {
  title: string
  label: string
  event: AppEvent
  children?: ReactNode
}

const Step = ({ title, label, event, children }: StepProps) => (
  <li className="tw:flex tw:flex-col tw:items-start tw:gap-2">
    <span className="tw:font-medium">{title}</span>
    <UiKitButton variant="outline" size="sm" label={label} event={event} />
    {children && <p className="tw:text-xs tw:text-faint-foreground tw:text-pretty">{children}</p>}
  </li>
)

/** In a browser: how the installed program comes to work with this server. */
const ConnectProgram = view('desktop-app/connect-program', (_props, { translate }) => (
  <>
    <p>{translate('app.connect', 'Connect the installed app to this server.')}</p>
    <ol className="tw:flex tw:list-decimal tw:flex-col tw:gap-6 tw:pl-5">
      <Step
        title={translate('app.install', 'Install or update')}
        label={translate('app.install-label', 'Download or update app')}
        event={event('offer-app')}
      />
      <Step
        title={translate('app.configure', 'Configure')}
        label={translate('app.configure-label', 'Configure app')}
        event={event('configure-installed-app')}
      >
        {translate(
          'app.configure-text',
          'Sign out of the installed app first. Allow your browser to open it, then accept the configuration. It will restart.',
        )}
      </Step>
      <Step
        title={translate('app.log-in', 'Log in')}
        label={translate('app.log-in-label', 'Log in to app')}
        event={event('open-in-desktop-app', { login: true })}
      >
        {translate('app.log-in-text', 'After the installed app restarts, log in with your current account.')}
      </Step>
    </ol>
  </>
))

/** In the installed program: how it gets to another server, or back. Settings are open to those who are signed in. */
const ChangeServer = view('desktop-app/change-server', (_props, { translate, system }) => {
  const isCustom = system.components.clientConfig.isOverridden
  return (
    <section className="tw:flex tw:flex-col tw:items-start tw:gap-2">
      <h3 className="tw:font-semibold">
        {isCustom ? translate('app.reset', 'Reset configuration') : translate('app.change', 'Change configuration')}
      </h3>
      <p>
        {isCustom
          ? translate(
              'app.reset-text',
              'Sign out of this installed app, then choose Use standard Velmora on the login screen to reset its configuration.',
            )
          : translate('app.change-text', 'Sign out of this installed app before connecting it to another server.')}
      </p>
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('app.log-out', 'Log out')}
        event={event('logout', { ask: true })}
      />
    </section>
  )
})

export const AppPage = view('desktop-app/app-page', (_props, { env }) => (
  <div className="tw:flex tw:flex-col tw:gap-6">
    <header>
      <h2 className="tw:text-lg tw:font-semibold">{env.clientConfig?.server.name}</h2>
      <p className="tw:text-muted-foreground">{env.clientConfig?.webUrl}</p>
    </header>
    {env.desktop ? <ChangeServer /> : <ConnectProgram />}
  </div>
))
