import { event, type System } from '#page/core'
import type { SignInProvider } from '#protocol'

const patience = 10 * 60_000

const text = (bytes: ArrayBuffer | Uint8Array<ArrayBuffer>) =>
  btoa(String.fromCharCode(...new Uint8Array(bytes)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')

interface ProviderAnswer {
  requestId: string
  accountId: string
  token?: string
  error?: string
  origin: string
}

/** Ends the attempt that is under way; there is never more than one. */
let endAttempt: (() => void) | undefined

/**
 * Lets a provider vouch for the writer in a window of its own. To be called from the press of a button, or browsers open
 * no window. Only this page knows the verifier, so nobody else can use what the window answers.
 */
export async function askProvider(
  { db, dispatch }: Pick<System, 'db' | 'dispatch'>,
  provider: SignInProvider,
): Promise<void> {
  if (endAttempt) return
  const accountId = db.currentAccount?.id ?? ''
  // Browsers have it only over https, and no provider leads back to an address without it.
  if (!crypto.subtle) {
    dispatch(event('reauth-failed', { reason: 'no-https' }))
    return
  }
  const opened = window.open('about:blank', '_blank')
  if (!opened) {
    dispatch(event('reauth-failed', { reason: 'popup-blocked' }))
    return
  }
  opened.opener = null
  dispatch(event('reauth-window-opened'))
  const verifier = text(crypto.getRandomValues(new Uint8Array(32)))
  const requestId = text(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(verifier)))
  const channel = new BroadcastChannel(`reauthenticate-${requestId}`)
  const fail = (reason: string) => {
    endAttempt?.()
    dispatch(event('reauth-failed', { reason }))
  }
  const timer = setTimeout(() => fail('expired'), patience)
  // A window that was closed never answers.
  const watch = setInterval(() => opened.closed && fail('cancelled'), 500)
  endAttempt = () => {
    endAttempt = undefined
    clearTimeout(timer)
    clearInterval(watch)
    channel.close()
    opened.close()
  }
  channel.onmessage = ({ data }: MessageEvent<ProviderAnswer>) => {
    if (data.requestId !== requestId) return
    endAttempt?.()
    dispatch(event('reauth-result', { accountId: data.accountId, token: data.token, verifier, error: data.error }))
  }
  const query = new URLSearchParams({ account: accountId, request: requestId })
  opened.location.replace(`${db.env.clientConfig?.apiUrl ?? ''}/auth/reauthenticate/${provider}?${query}`)
}

export const cancelProviderWindow = (): void => endAttempt?.()
