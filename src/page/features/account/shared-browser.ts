import { event, type System } from '#page/core'

/** A cookie that goes when the browser is closed, and that all its windows see. */
const mark = 'signed-in-until-closed=1'

export function rememberSharedBrowser(): void {
  // biome-ignore lint/suspicious/noDocumentCookie: not every browser has the newer way, and this one is done at once
  document.cookie = `${mark}; path=/; SameSite=Lax`
}

/** Another window asks to sign in anew. Whoever leaves nothing here doesn't have to think of it twice. */
export function proposeShortSession({ dispatch }: System): void {
  if (globalThis.document?.cookie?.includes(mark))
    dispatch(event('set-form-field', { form: 'login', field: 'sessionDays', value: 0 }))
}
