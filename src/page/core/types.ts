import type { ComponentType } from 'react'
import type { Document, Edition } from '#domain/document/types'
import type { Id, Time } from '#domain/ids'
import type { ParagraphOp, PathOp } from '#domain/operations'
import type { Topic } from '#protocol'
import type { System } from './system'
import type { ScriptSetting, Setting } from './ui-state/settings'

/*
 * The open tables of the page. A feature adds what it brings by declaration merging:
 *
 *   declare module '#page/core' {
 *     interface Events { 'stash-item-open': { stashId: Id } }
 *   }
 */

/** For an event that needs no parameters. */
export type NoParams = Record<never, never>

/** Everything that can happen: name → parameters. */
export interface Events {}

/** Everything that views and handlers can ask for: name → function from the arguments to the value. */
export interface Subscriptions {}

/** What a handler may return: effect → value. */
export interface Effects {
  /** Operations on the document, applied first. */
  docOps: readonly ParagraphOp[]
  /** Changes of the state, applied second. */
  dbUpdates: readonly PathOp[]
  /** Events queued behind those already waiting. */
  dispatch: readonly (AppEvent | DelayedEvent)[]
  /** Events processed at once, before this event's own effects. */
  dispatchBefore: readonly AppEvent[]
  /** Events processed at once, after this event's other effects. */
  dispatchAfter: readonly AppEvent[]
}

/** The whole state of the page. */
export interface AppDb {
  /** What the window shows: [kind, id?, draftId?, otherId?]; changed by `switch-topic` alone. */
  topic: Topic
  previousTopic?: Topic
  appId: Edition
  env: Environment
  document?: Document
  sessionState: SessionState
  ui: UiState
}

/** What the page knows of its session, beside the account itself. */
export interface SessionState {}

/** What views keep and nobody stores. */
export interface UiState {}

export interface Environment {
  platform: 'mac' | 'windows' | 'ios' | 'android' | 'other'
  appName: string
  version: string
}

/** What a `switch-topic` can lead to; the first element is the kind. */
export type { Topic }

export type ParamsOf<K extends keyof Events> = Events[K]

/** One field of a record with a value that it can have. */
export type FieldChange<T> = { [K in keyof T & string]-?: { field: K; value: T[K] } }[keyof T & string]

declare const made: unique symbol

/** An event as it stands in lists and queues. Whatever it holds, it has this one type: the compiler compares no others. */
export type AppEvent = readonly [name: keyof Events, params?: object] & { readonly [made]: true }

/** An event by its name and what belongs to it. */
export const event = <K extends keyof Events>(
  name: K,
  ...params: NoParams extends Events[K] ? [Events[K]?] : [Events[K]]
): AppEvent => [name, ...params] as unknown as AppEvent

/** What belongs to an event, if it has this name. */
export const paramsOf = <K extends keyof Events>([name, params = {}]: AppEvent, wanted: K): Events[K] | undefined =>
  name === wanted ? (params as Events[K]) : undefined

export interface DelayedEvent {
  event: AppEvent
  /** Without a time it follows once what has changed is drawn. */
  delayMs?: number
  /** It saves what somebody wrote: it doesn't wait where the page goes before. */
  saves?: true
}

export type EffectsMap = Partial<Effects>

export type Dispatch = (event: AppEvent) => void

/** Reads a subscription. During a render or inside another subscription the reader follows the value. */
export interface Subscribe {
  <V>(name: 'user-setting', setting: Setting<V>): V
  <V>(name: 'script-setting', setting: ScriptSetting<V>): V
  <K extends keyof Subscriptions>(
    name: K,
    ...args: Parameters<SubscriptionFunction<K>>
  ): ReturnType<SubscriptionFunction<K>>
}

export type SubscriptionFunction<K extends keyof Subscriptions> = Subscriptions[K] extends (...args: infer A) => infer R
  ? (...args: A) => R
  : never

/** The text of a key in the interface language; `%1`, `%2` … are filled from `args`. */
export type Translate = (key: string, defaultText: string, args?: readonly (string | number)[]) => string

/** What a handler decides on: the state when the event's turn came, and nothing else that changes. */
export interface EventContext {
  db: AppDb
  event: AppEvent
  now: Time
  /** Since when the page has certainly not slept. It may take a moment until it has heard what others did meanwhile. */
  awakeSince: Time
  newId: () => Id
  /** A subscription's value for `db`; never fetches. */
  read: Subscribe
  translate: Translate
  /** The features' entries of a table. */
  registry: System['registry']
}

/** A pure function from state and parameters to what should happen. */
export type Handler<K extends keyof Events> = (context: EventContext, params: ParamsOf<K>) => EffectsMap | undefined

export type EffectPerformer<K extends keyof Effects> = (system: System, value: Effects[K]) => void

/**
 * Returns what comes in place of an event, or nothing where it may happen. A rule sees only the operations of this page:
 * refusing what others did would part this document from theirs for ever.
 */
export type EditRule = (context: EventContext, ops: readonly ParagraphOp[]) => EffectsMap | undefined

/** Sees every event's effects before they run and may change them. */
export type Interceptor = (context: EventContext, effects: EffectsMap) => EffectsMap

/** Dialogs that `open-modal` can show: key → what `info` holds. */
export interface Modals {}

export type ModalView<K extends keyof Modals> = ComponentType<{ info: Modals[K] }>
