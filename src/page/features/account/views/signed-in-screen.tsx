import { view } from '#page/core'
import { LoadingDots } from '#page/kit'
import { SessionPage } from './session-page'

/** For the moment in which the page learns who came back from a provider. */
export const SignedInScreen = view('account/signed-in-screen', (_props, { translate }) => (
  <SessionPage>
    <LoadingDots size={24} label={translate('session.signing-in', 'Signing in')} />
  </SessionPage>
))
