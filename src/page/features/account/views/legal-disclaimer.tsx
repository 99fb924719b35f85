import type { MouseEvent } from 'react'
import { event, view } from '#page/core'

/** Opens one of the server's pages about terms beside this one. */
export const LegalLink = view<{ url: string; label: string }>('account/legal-link', (props, context) => {
  const { url, label } = props
  return (
    <a
      href={url}
      className="tw:text-foreground tw:underline tw:underline-offset-3 tw:touch:py-3.5"
      onClick={(click: MouseEvent) => {
        click.preventDefault()
        context.dispatch(event('open-url', { url }))
      }}
    >
      {label}
    </a>
  )
})

export const UiLegalDisclaimer = view('account/ui-legal-disclaimer', (_props, { subscribe, translate }) => (
  <p data-slot="legal-disclaimer" className="tw:text-xs tw:text-faint-foreground">
    {subscribe('sign-in-providers')?.list.length
      ? translate(
          'legal.acknowledge-providers',
          'By creating an account or clicking "Sign in/up with Apple/Google" you acknowledge that you have read and agree with our ',
        )
      : translate('legal.acknowledge', 'By creating an account you acknowledge that you have read and agree with our ')}
    <LegalLink url="/terms" label={translate('legal.terms', 'Terms and Conditions')} /> {translate('legal.and', 'and')}{' '}
    <LegalLink url="/privacy" label={translate('legal.privacy', 'Privacy Policy')} />.
  </p>
))
