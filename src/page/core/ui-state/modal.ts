import type { ReactNode } from 'react'
import { nameTogether, type PathOp } from '#domain/operations'
import { keyText, valueAt } from '#domain/paths'
import { at, dissoc, set } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import { type AppDb, type AppEvent, event, type Modals } from '../types'
import { setFlag } from './flags'
import { type UiKey, valuePath } from './keys'

export type ModalKey = keyof Modals

export interface ModalEntry {
  open: boolean
  modalKey: ModalKey
  info?: unknown
  /** A colour over the page, in place of the usual one. */
  background?: string
  onClose?: AppEvent
  /** What a question lies over; it is there again once that is answered. */
  below?: ModalEntry
}

export interface PromptInput {
  label?: string
  hint?: string
  /** The UI value that holds what was typed. */
  valueKey?: UiKey
  placeholder?: string
  type?: 'text' | 'color' | 'email' | 'password' | 'number'
  default?: string
  maxLength?: number
  /** What is wrong with a text. The question stays until it has a sound one. */
  faultOf?: (typed: string) => string | undefined
}

export interface PromptToggle {
  label: string
  description?: string
  /** The UI flag that holds the state of the box. */
  toggleKey?: UiKey
}

export interface PromptButton {
  label: string
  event?: AppEvent
  events?: readonly AppEvent[]
  primary?: boolean
}

/** A question to the writer; everything in it is optional. */
export interface PromptSpec {
  message?: ReactNode
  beta?: boolean
  info?: ReactNode | readonly (string | { href: string; label: string; target?: string })[]
  severity?: 'warn' | 'error'
  okEvent?: AppEvent
  okLabel?: string
  cancelLabel?: string
  cancelEvent?: AppEvent
  noCancel?: boolean
  buttons?: readonly PromptButton[]
  valueKey?: UiKey
  input?: PromptInput
  inputs?: readonly PromptInput[]
  select?: {
    placeholder?: string
    options: readonly (readonly [label: string, value: string])[]
    descriptions?: Record<string, string>
    required?: boolean
    default?: string
  }
  toggle?: PromptToggle
  toggleKey?: UiKey
  toggles?: readonly PromptToggle[]
  requiredToggle?: PromptToggle
  content?: ReactNode
  /** It lies over the dialog that asks, in place of taking its place. */
  above?: boolean
  /** It speaks of the missing line, and goes when that is back or something worse is to be said. */
  untilOnline?: boolean
}

export interface ServerMessage {
  id: string
  title?: string
  message?: string
  buttons?: readonly PromptButton[]
}

declare module '../types' {
  interface Modals {
    prompt: undefined
    'backend-message': undefined
    /** Stays until `close-modal`. */
    spinner: { title: string; steps?: readonly string[]; indeterminate?: boolean }
  }
  interface UiState {
    modal?: ModalEntry
    prompt?: PromptSpec
    serverMessage?: ServerMessage
  }
  interface Subscriptions {
    'modal-entry': () => ModalEntry | undefined
    'modal-open?': () => boolean
    'open-prompt-spec': () => PromptSpec | undefined
    'server-message': () => ServerMessage | undefined
  }
  interface Events {
    /** One modal is open at a time; this one replaces it. */
    'open-modal': {
      [K in ModalKey]: {
        modalKey: K
        background?: string
        onClose?: AppEvent
        events?: readonly AppEvent[]
      } & (undefined extends Modals[K] ? { info?: Modals[K] } : { info: Modals[K] })
    }[ModalKey]
    'close-modal': NoParams
    'open-prompt': PromptSpec
    'close-prompt': NoParams
    'run-prompt-events': { events: readonly AppEvent[] }
    'show-server-message': ServerMessage
    /** From the server, for everybody who has a page open. */
    'server-message': ServerMessage
    'disconnect-warning': { seconds: number }
    'close-server-message': NoParams
  }
}

/** The inputs of a question, whichever way it names them. */
export const promptInputs = ({ inputs, input, valueKey }: PromptSpec): readonly PromptInput[] =>
  inputs ?? (input ? [{ ...(valueKey && { valueKey }), ...input }] : [])

/** Inputs start with their own text, never with what an earlier question left under the same key. */
function startValues(spec: PromptSpec): PathOp[] {
  const start = promptInputs(spec).flatMap(({ valueKey, default: text }) =>
    valueKey === undefined ? [] : [{ key: valueKey, value: text }],
  )
  if (spec.select && spec.valueKey !== undefined) start.push({ key: spec.valueKey, value: spec.select.default })
  const updates = start.map(({ key, value }) =>
    value === undefined ? dissoc(['ui', 'values'], keyText(key)) : set(valuePath(key), value),
  )
  const required = spec.requiredToggle?.toggleKey
  return required === undefined ? updates : [...updates, setFlag(required, false)]
}

/** The name that a question was answered with. What others have made of the name since it was asked stays. */
export function answeredName({ ui }: AppDb, key: UiKey, now = ''): string {
  const typed = String(valueAt({ ui }, valuePath(key)) ?? '').trim()
  const asked = promptInputs(ui.prompt ?? {}).find(
    ({ valueKey }) => valueKey && keyText(valueKey) === keyText(key),
  )?.default
  return typed && asked !== undefined ? nameTogether(asked, now, typed) : typed
}

/** A question without any answer would keep the writer for ever. */
const answerable = (spec: PromptSpec): PromptSpec =>
  spec.noCancel && !spec.okEvent && !spec.buttons?.length ? { ...spec, okEvent: event('noop') } : spec

/** What has to follow when a modal closes isn't lost by another that takes its place. */
const inherited = ({ ui: { modal } }: AppDb): AppEvent | undefined =>
  modal?.open ? (modal.below ?? modal).onClose : undefined

/** Closes what is open only to speak of the missing line. */
export const endOfflinePrompt = ({ ui: { modal, prompt } }: AppDb): AppEvent[] =>
  modal?.open && modal.modalKey === 'prompt' && prompt?.untilOnline ? [event('close-prompt')] : []

export const events = defineEvents({
  'open-modal': ({ db }, { modalKey, info, background, onClose = inherited(db), events }) => ({
    dbUpdates: [set(['ui', 'modal'], { open: true, modalKey, info, background, onClose })],
    dispatch: events,
  }),
  'close-modal': ({ db }) => {
    const modal = db.ui.modal
    if (!modal?.open) return undefined
    if (modal.below) return { dbUpdates: [set(['ui', 'modal'], modal.below)] }
    return { dbUpdates: [set(['ui', 'modal', 'open'], false)], dispatch: modal.onClose && [modal.onClose] }
  },
  'open-prompt': ({ db }, spec) => {
    const { modal } = db.ui
    const below = spec.above && modal?.open && modal.modalKey !== 'prompt' ? modal : undefined
    return {
      dbUpdates: [
        ...startValues(spec),
        set(['ui', 'prompt'], answerable(spec)),
        set(['ui', 'modal'], {
          open: true,
          modalKey: 'prompt',
          ...(below ? { below } : { onClose: inherited(db) }),
        }),
      ],
    }
  },
  'close-prompt': () => ({ dispatchAfter: [event('close-modal')] }),
  'run-prompt-events': (_context, { events }) => ({ dispatch: events, dispatchAfter: [event('close-prompt')] }),
  'show-server-message': ({ db }, message) => ({
    dbUpdates: [
      set(['ui', 'serverMessage'], message),
      set(['ui', 'modal'], { open: true, modalKey: 'backend-message', onClose: inherited(db) }),
    ],
  }),
  'server-message': (_context, message) => ({ dispatchAfter: [event('show-server-message', message)] }),
  'disconnect-warning': ({ translate }, { seconds }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'info',
        heading: translate('server.restarts', 'The server restarts in %1 seconds', [seconds]),
        text: translate('server.restarts-text', 'Go on writing. What you type is kept here until the server is back.'),
        duration: seconds * 1000,
      }),
    ],
  }),
  'close-server-message': () => ({ dispatchAfter: [event('close-modal')] }),
})

export const subscriptions = defineSubscriptions({
  'modal-entry': () => at('ui', 'modal'),
  'modal-open?': () => (subscribe) => subscribe('modal-entry')?.open === true,
  'open-prompt-spec': () => at('ui', 'prompt'),
  'server-message': () => at('ui', 'serverMessage'),
})
