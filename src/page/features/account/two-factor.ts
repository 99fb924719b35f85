/*
 * Runs the requests that turn two-factor authentication on and off and that ask for a reset.
 * Setting up starts with a request whose answer fills the two-factor form and opens it; typing the
 * code then sends the confirmation, which either clears the form or empties the code for another
 * try.
 */
import { defineEvents, event, formState, set } from '#page/core'

/**
 * Touches only the fields it is given. A refusal thus empties the code but leaves the QR code, the
 * reset code and written in place, so the visitor can try again at the same step.
 */
const setForm = (fields: object) =>
  Object.entries(fields).map(([field, value]) => set(['ui', 'forms', 'two-factor', field], value))

const digits = 6

/**
 * Requests with notifyError have no failure handler here. The confirmation has one, which adds its
 * own toast unless told is set, so that a refusal isn't reported twice.
 */
export const events = defineEvents({
  'set-up-two-factor': () => ({
    backendRequests: [
      { request: ['start-two-factor', {}], notifyError: true, onSuccess: event('two-factor-started', {}) },
    ],
  }),
  'two-factor-started': (_context, { response }) =>
    response && {
      dispatch: [
        event('fill-form', {
          form: 'two-factor',
          values: { open: true, qrCode: response.qrCode, resetCode: response.resetCode },
        }),
      ],
    },
  /** The last digit sends the code. */
  'type-two-factor-code': ({ db, read }, { code: typed }) => {
    // Typed "12 34-567" becomes "1234567" and is then cut to "123456". The code remains a string,
    // so leading zeros survive.
    const code = typed.replace(/\D/g, '').slice(0, digits)
    const { resetCode = '' } = formState(db, 'two-factor')
    // Without the look at the running request, another change to a full code would send a second
    // confirmation during the first.
    const isComplete = code.length === digits && !read('request-state', 'confirm-two-factor')?.loading
    // The tidied code is stored on every change, even an incomplete one, because the field shows
    // what the state holds.
    return {
      dbUpdates: setForm({ code }),
      backendRequests: isComplete
        ? [
            {
              request: ['confirm-two-factor', { code, resetCode }],
              onSuccess: event('two-factor-on'),
              onFailure: event('two-factor-refused', {}),
            },
          ]
        : [],
    }
  },
  'two-factor-on': ({ translate }) => ({
    dispatch: [
      event('clear-form', { form: 'two-factor' }),
      event('add-toast', {
        kind: 'success',
        bubble: true,
        duration: 3000,
        text: translate('two-factor.on', 'Two-factor authentication is on'),
      }),
    ],
  }),
  'two-factor-refused': ({ translate }, { error, told }) => ({
    dbUpdates: setForm({ code: '' }),
    dispatch: told
      ? []
      : [
          event('add-toast', {
            kind: 'error',
            duration: 3000,
            text: error?.message ?? translate('two-factor.wrong', 'Wrong one-time-password'),
          }),
        ],
  }),
  'remove-two-factor': () => ({
    backendRequests: [{ request: ['remove-two-factor', {}], notifyError: true }],
  }),
  'request-two-factor-reset': () => ({
    backendRequests: [
      {
        request: ['request-two-factor-reset', {}],
        notifyError: true,
        onSuccess: event('two-factor-reset-requested', {}),
      },
    ],
  }),
  'two-factor-reset-requested': ({ translate }, { response }) =>
    response && {
      dispatch: [
        event('add-toast', {
          kind: 'info',
          heading: translate('two-factor.reset-asked', 'Your request is noted'),
          text: translate(
            'two-factor.reset-asked-text',
            'Name the reference %1 to whoever runs this server. With your reset code you need nobody: type it in place of the code.',
            [response.reference],
          ),
        }),
      ],
    },
})
