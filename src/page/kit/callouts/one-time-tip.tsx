/*
 * Shows a note with a text, a link to a guide and a button that dismisses it. The button sets the
 * done flag of the key that the view subscribes to, so the press itself makes the note go away.
 * Without a key there is no such button, and the note stays for as long as it is rendered.
 */
import type { ReactNode } from 'react'
import { event, type UiKey, view } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { UiAlert } from './alert'

interface UiOneTimeTipProps {
  title: ReactNode
  text?: ReactNode
  guideUrl?: string
  /** Under this key it is dismissed for good, wherever it stands. */
  tipKey?: UiKey
  action?: ReactNode
  className?: string
}

/** Explains something until the reader has got it. */
export const UiOneTimeTip = view<UiOneTimeTipProps>('kit/ui-one-time-tip', (props, context) => {
  const { title, text, guideUrl, tipKey, action, className } = props
  const { subscribe, translate } = context
  if (tipKey !== undefined && subscribe('done-flag?', tipKey)) return null
  // Falsy with neither a text nor a key, and `UiAlert` then leaves its description out.
  const label = (text || tipKey !== undefined) && (
    <>
      {text}{' '}
      {guideUrl && (
        <a href={guideUrl} target="_blank" rel="noreferrer">
          {translate('tip.guide', 'Read the guide')}
        </a>
      )}
      {tipKey !== undefined && (
        <UiKitButton
          variant="link"
          className="tw:mt-1 tw:flex"
          label={translate('tip.done', 'Got it')}
          event={event('set-done-flag', { key: tipKey })}
        />
      )}
    </>
  )
  return (
    <UiAlert role="note" className={className} title={title} label={label} icon="phosphor/lightbulb" action={action} />
  )
})
