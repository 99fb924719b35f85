import { useEffect, useRef } from 'react'
import { event, view } from '#page/core'
import { FieldError } from '#page/kit'
import { showCaptcha } from '../captcha'

/** Asks whoever signs up to prove that they are a person, where the server wants that. */
export const CaptchaWidget = view('account/captcha-widget', (_props, context) => {
  const { subscribe, dispatch, translate, env } = context
  const target = useRef<HTMLDivElement>(null)
  const { captchaKey = '', apiUrl = '' } = env.clientConfig ?? {}
  useEffect(
    () =>
      showCaptcha(target.current!, {
        siteKey: captchaKey,
        scriptUrl: `${apiUrl}/captcha.js`,
        report: (result) => dispatch(event('captcha-answered', result)),
        texts: {
          failed: translate('captcha.failed', 'Verification failed. Please try again.'),
          notLoaded: translate('captcha.not-loaded', 'Verification could not load. Please try again.'),
        },
      }),
    [],
  )
  return (
    <div>
      <div ref={target} />
      <FieldError>{subscribe('form-field', 'signup', 'captchaError') as string | undefined}</FieldError>
    </div>
  )
})
