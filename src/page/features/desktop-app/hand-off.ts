import { defineEffects, event, type System } from '#page/core'
import { encode } from '#protocol'

const scheme = 'velmorapro'
/** In the address of a page that the installed program opened, with the secret by which it knows the answer. */
const askedFor = 'open-app'

const base64 = (text: string) => btoa(String.fromCharCode(...new TextEncoder().encode(text)))

export const effects = defineEffects({
  openProgram: (_system, { path, params, configUrl }) => {
    const query = new URLSearchParams({
      ...(params && { params: base64(encode(params)) }),
      ...(configUrl && { 'config-url': configUrl }),
    })
    window.location.assign(`${scheme}://${path}?${query}`)
  },
})

/** Somebody came from the installed program to sign in here; it gets to know once that is done. */
export function answerProgram({ db, dispatch }: System): void {
  const { pathname, search } = window.location
  const secret = new URLSearchParams(search).get(askedFor)
  if (db.env.native || secret === null) return
  if (!db.currentAccount) {
    dispatch(event('continue-after-sign-in', { path: pathname === '/signup' ? `/desk${search}` : pathname + search }))
    return
  }
  const answer = () => {
    dispatch(event('set-url-query', { key: askedFor }))
    dispatch(event('open-in-desktop-app', { login: true, secret }))
  }
  // Turning to another program breaks off what is still loading.
  if (document.readyState === 'complete') answer()
  else window.addEventListener('load', answer, { once: true })
}

/** The page on which a browser signs the installed program in. */
export const signInPage = (webUrl: string, secret: string, signUp = false): string =>
  `${webUrl}/${signUp ? 'signup' : 'desk'}?${askedFor}=${secret}`
