/**
 * Draws a captcha widget in an element, loading its script if need be, and reports tokens and
 * failures. If the script is not there within this many milliseconds, or loading or drawing fails,
 * an error is reported. An empty result means that there is no valid token now, so a listener
 * should let each report replace the one before.
 */
const patience = 20_000

export interface CaptchaResult {
  token?: string
  error?: string
}

interface Widget {
  render(target: HTMLElement, options: object): unknown
  remove(handle: unknown): void
}

declare global {
  interface Window {
    /** The provider's widget, once its script has run. */
    turnstile?: Widget
  }
}

interface CaptchaOptions {
  siteKey: string
  scriptUrl: string
  report: (result: CaptchaResult) => void
  texts: { failed: string; notLoaded: string }
}

/** Shows the provider's widget in an element and reports what comes of it, until the returned function is called. */
export function showCaptcha(target: HTMLElement, { siteKey, scriptUrl, report, texts }: CaptchaOptions): () => void {
  let handle: unknown
  let script: HTMLScriptElement | undefined
  let isShown = true
  // The widget may call back after the end; such results are dropped.
  const tell = (result: CaptchaResult) => {
    if (isShown) report(result)
  }
  const giveUp = () => tell({ error: texts.notLoaded })
  const timer = setTimeout(giveUp, patience)
  // May run after the timer has given up: the widget is then still drawn, and its reports replace
  // the error.
  const render = () => {
    clearTimeout(timer)
    if (!isShown) return
    try {
      handle = window.turnstile!.render(target, {
        sitekey: siteKey,
        action: 'signup',
        size: 'compact',
        'response-field': false,
        callback: (token: string) => tell(token ? { token } : {}),
        'expired-callback': () => tell({}),
        'timeout-callback': () => tell({}),
        'error-callback': (reason: unknown) => {
          console.warn('Turnstile verification failed:', reason)
          tell({ error: texts.failed })
        },
      })
    } catch {
      giveUp()
    }
  }
  report({})
  if (window.turnstile) render()
  else {
    script = Object.assign(document.createElement('script'), { src: scriptUrl, async: true })
    script.onload = render
    script.onerror = () => {
      clearTimeout(timer)
      giveUp()
    }
    document.head.append(script)
  }
  return () => {
    isShown = false
    clearTimeout(timer)
    if (script) {
      script.onload = script.onerror = null
      script.remove()
    }
    // Stays undefined if nothing was drawn, and then there is nothing to remove.
    if (handle !== undefined) window.turnstile?.remove(handle)
    report({})
  }
}
