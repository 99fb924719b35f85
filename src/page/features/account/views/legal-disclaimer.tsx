import type { MouseEvent } from 'react'
import { view } from '#page/core'

export const UiLegalDisclaimer = view('editor.components.ui/legal-disclaimer', (_props, { dispatch, translate }) => {
  const page = (url: string, label: string) => (
    <a
      href={url}
      className="tw:text-foreground tw:underline tw:underline-offset-3"
      onClick={(click: MouseEvent) => {
        click.preventDefault()
        dispatch(['open-url', { url }])
      }}
    >
      {label}
    </a>
  )
  return (
    <p data-slot="legal-disclaimer" className="tw:text-xs tw:text-faint-foreground">
      {translate('legal.acknowledge', 'By creating an account you acknowledge that you have read and agree with our ')}
      {page('/terms', translate('legal.terms', 'Terms and Conditions'))} {translate('legal.and', 'and')}{' '}
      {page('/privacy', translate('legal.privacy', 'Privacy Policy'))}.
    </p>
  )
})
