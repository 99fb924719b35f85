/*
 * Sends the form's email address to the server as a password-reset request, unless it is empty or
 * an earlier request is still loading.
 */
import { defineEvents, formState } from '#page/core'

export const events = defineEvents({
  'request-password-reset': ({ db }) => {
    const { email } = formState(db, 'password-reset')
    if (!email || db.ui.requestStates?.['request-password-reset']?.loading) return undefined
    return { backendRequests: [{ request: ['request-password-reset', { email }] }] }
  },
})
