import { event, view } from '#page/core'
import { LoadingDots, UiKitButton } from '#page/kit'
import { SessionPage } from './session-page'

const Question = view<{ query: string; clientId: string }>(
  'account/question',
  ({ query, clientId }, { subscribe, translate, env }) => {
    const client = subscribe('oauth-client', clientId)
    if (!client && subscribe('fetch-state', 'oauth-clients', clientId)?.failed)
      return <p>{translate('consent.unknown', 'This website is not known here, so it gets nothing.')}</p>
    if (!client) return <LoadingDots size={24} label={translate('consent.loading', 'Loading')} />
    const { apiUrl = '' } = env.clientConfig ?? {}
    const isConfirmed = subscribe('current-account')?.confirmed === true
    return (
      <form
        data-slot="session-form"
        className="tw:flex tw:flex-col tw:gap-5"
        method="post"
        action={`${apiUrl}/oauth/approve?${query}`}
      >
        <input type="hidden" name="__anti-forgery-token" value={subscribe('csrf-token') ?? ''} />
        <p>
          {translate('consent.website', 'The website')} <b>{client.name}</b>{' '}
          {translate('consent.asks', 'is requesting access to your data at Velmora. Do you want to proceed?')}
        </p>
        {!isConfirmed && (
          <p>
            {translate(
              'consent.unconfirmed',
              'It will know you by your email address, so that has to be confirmed first. Open the link in the email that we sent you, then reload this page.',
            )}
          </p>
        )}
        <div className="tw:flex tw:gap-2 tw:*:flex-1">
          <UiKitButton
            variant="outline"
            size="lg"
            label={translate('consent.decline', 'Decline')}
            event={event('open-url', { url: `${apiUrl}/oauth/refuse?${query}`, target: '_self' })}
          />
          {isConfirmed && <UiKitButton size="lg" submit label={translate('consent.allow', 'Allow')} />}
        </div>
      </form>
    )
  },
)

/** Another website asks who somebody is here; nobody but its registered addresses hears the answer. */
export const ConsentScreen = view('account/consent-screen', (_props, { subscribe, translate }) => {
  const query = subscribe('topic')[1] ?? ''
  const clientId = new URLSearchParams(query).get('client_id')
  const account = subscribe('current-account')
  return (
    <SessionPage title="Velmora Connect">
      {clientId ? (
        <Question query={query} clientId={clientId} />
      ) : (
        <p>{translate('consent.missing', 'Client information missing')}</p>
      )}
      <p className="tw:text-xs tw:text-faint-foreground">
        {translate('consent.signed-in-as', 'You are signed in as')} {account?.name || account?.email}
      </p>
    </SessionPage>
  )
})
