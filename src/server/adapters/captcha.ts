import { fetchUntil } from '../fetch-until'
import { logger } from '../log'
import { Refusal, StartError } from '../refusal'

const log = logger('captcha')

export interface CaptchaSettings {
  siteKey: string
  secret: string
  /** Where the page gets the provider's widget. */
  scriptUrl: string
  /** Where the provider says whether a token is good. */
  checkUrl: string
}

export function captchaFromEnvironment({
  VELMORA_CAPTCHA_KEY: siteKey,
  VELMORA_CAPTCHA_SECRET: secret,
  VELMORA_CAPTCHA_SCRIPT: scriptUrl,
  VELMORA_CAPTCHA_CHECK: checkUrl,
}: NodeJS.ProcessEnv): CaptchaSettings | 'test' | undefined {
  if (!siteKey || siteKey === 'test') return siteKey ? 'test' : undefined
  if (secret && scriptUrl && checkUrl) return { siteKey, secret, scriptUrl, checkUrl }
  throw new StartError(
    'VELMORA_CAPTCHA_KEY needs VELMORA_CAPTCHA_SECRET, VELMORA_CAPTCHA_SCRIPT and VELMORA_CAPTCHA_CHECK beside it.',
  )
}

/** Tells people who sign up from programs that do. */
export interface Captcha {
  /** Names this site to the provider; "none" where nothing is asked. */
  siteKey: string
  /** The widget: an address to get it from, or the code itself. */
  widget: { url: string } | { code: string }
  verify(token: string | undefined, address: string): Promise<boolean>
}

const none: Captcha = { siteKey: 'none', widget: { code: '' }, verify: async () => true }

/** Behaves like a provider and says that it is none. It keeps nobody out. */
const standIn: Captcha = {
  siteKey: 'test',
  widget: {
    code: `window.turnstile = {
  render(target, { callback }) {
    const label = document.createElement('label')
    const box = Object.assign(document.createElement('input'), { type: 'checkbox' })
    box.addEventListener('change', () => callback(box.checked ? 'test' : ''))
    label.append(box, ' I am a person (test verification: it keeps nobody out)')
    target.replaceChildren(label)
    return target
  },
  remove(target) { target.replaceChildren() },
}`,
  },
  verify: async (token) => token === 'test',
}

function provider({ siteKey, secret, scriptUrl, checkUrl }: CaptchaSettings): Captcha {
  return {
    siteKey,
    widget: { url: scriptUrl },
    async verify(token, address) {
      if (!token) return false
      const body = new URLSearchParams({ secret, response: token, remoteip: address })
      try {
        const response = await fetchUntil(checkUrl, { method: 'POST', body, signal: AbortSignal.timeout(10_000) })
        const { success, action = 'signup' } = (await response.json()) as { success?: boolean; action?: string }
        // A token that was earned for something else is none for signing up.
        return success === true && action === 'signup'
      } catch (error) {
        log.error('the provider does not answer', error)
        throw new Refusal('not-available', 'The verification is out of reach. Please try again in a few minutes.')
      }
    },
  }
}

export const captcha = (settings: CaptchaSettings | 'test' | undefined): Captcha =>
  settings === 'test' ? standIn : settings ? provider(settings) : none
