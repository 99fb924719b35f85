/*
 * Carries out the events behind the developer tools: some do damage on purpose, others compare two
 * copies of a script or show what the page knows. Handlers describe their work as effects, and
 * what the usual effects can't express goes through `mischief`, which runs a function on the whole
 * system. Several events work in two rounds: the first asks for something, and the same event
 * comes back with a flag or an answer to finish the job.
 */
import type { Document } from '#domain/document'
import { entitiesOf } from '#domain/schedule'
import {
  type AppDb,
  type AppEvent,
  type DelayedEvent,
  defineEffects,
  defineEvents,
  event,
  type NoParams,
  type System,
  set,
  uiValue,
} from '#page/core'
import { localWork, syncSettled } from '#page/sync'
import { type Commands, type Draft, remoteQuery } from '#protocol'
import { unsupportedSystem } from '../desktop'

declare module '#page/core' {
  interface Events {
    /** Says whether the worker's copy of the script is as long as the page's. */
    'compare-analyzer': { asked?: boolean }
    /** Sends what the server can't accept, to see the conflict being put aside. */
    'sync-recovery-test': NoParams
    'throw-in-handler': { remote?: boolean; depth?: number }
    'crash-analyzer': NoParams
    'reload-analyzer': NoParams
    /** Says whether the server has the same first text. */
    'compare-first-paragraph': { response?: Commands['open-draft']['answer'] }
    /** From then on no event gets through, as after a fault in the page's own loop. */
    'break-loop': NoParams
    'fail-to-store-work': NoParams
    'apply-broken-op': NoParams
    'dispatch-nothing': NoParams
    'dispatch-later': DelayedEvent
    'toggle-subscription-log': { what: 'readings' | 'fetches' }
    /** Gives the open document the faults that are looked for when it is opened the next time. */
    'damage-document': NoParams
    'close-local-db': NoParams
    'highlight-top-paragraph': NoParams
    'log-top-paragraph-lines': NoParams
    /** Saves the page that was composed for a day's call sheet. */
    'call-sheet-template-download': { chosen?: boolean }
    'warn-old-system': { type: 'macos' | 'windows'; version: string }
  }
  interface UiValues {
    'downloaded-template': string
  }
  interface Effects {
    /** What no feature may do, done on purpose. */
    mischief: (system: System) => void
  }
}

/**
 * Falls back to the document's first paragraph while the view hasn't named one, and to an empty id
 * without any paragraph.
 */
const topParagraph = (db: AppDb) => db.ui.viewportState?.topParagraphId ?? db.document?.order[0] ?? ''

/**
 * The function runs here, not in the handler that returned it, so what it throws or replaces
 * happens while effects are carried out.
 */
export const effects = defineEffects({ mischief: (system, act) => act(system) })

/**
 * The prompt stores the chosen template's id under 'downloaded-template', where the second round
 * of the download reads it. `days[0]!` holds because an empty list has taken the first branch.
 */
const asksForTemplate = (days: readonly (readonly [label: string, templateId: string])[]): AppEvent =>
  days.length === 0
    ? event('open-prompt', {
        message: 'No call sheet templates found',
        info: 'This document has no schedule days with attached call sheet templates.',
        noCancel: true,
      })
    : event('open-prompt', {
        message: 'Fetch call sheet template',
        valueKey: 'downloaded-template',
        select: { placeholder: 'Select day...', options: days, default: days[0]![1], required: true },
        okLabel: 'Download',
        okEvent: event('call-sheet-template-download', { chosen: true }),
      })

export const events = defineEvents({
  'call-sheet-template-download': ({ db }, { chosen }) => {
    if (chosen) {
      // The `||` below also catches a title that is present but empty, which the default here
      // doesn't; a title 'Day 3' gives 'Day 3.json'.
      const { title = '', layoutText = '' } = db.callSheetTemplates?.[uiValue(db, 'downloaded-template') ?? ''] ?? {}
      return { saveFile: { name: `${title || 'call-sheet'}.json`, type: 'application/json', content: layoutText } }
    }
    const { document } = db
    const all = document ? entitiesOf(document, 'schedule/day', Object.keys(document.paragraphs)) : []
    // Days without a template drop out. A day with the title 'Day 3' and the template 't1' becomes
    // ['Day 3', 't1']; without a title its id is the label.
    const days = all.flatMap(({ id, title, callSheetTemplateId }) =>
      callSheetTemplateId === undefined ? [] : [[title?.text || id, callSheetTemplateId] as const],
    )
    // Fetches the template of every listed day along with the prompt, so that they can arrive
    // while somebody chooses.
    return {
      remoteFetches: days.map(([, templateId]) => remoteQuery('call-sheet-templates', templateId)),
      dispatch: [asksForTemplate(days)],
    }
  },
  'warn-old-system': unsupportedSystem,
  'compare-analyzer': ({ db }, { asked }) => {
    // The first round has the layout pushed and comes back a second later with `asked` set;
    // without that flag it would start over each time.
    if (!asked)
      return {
        dispatchAfter: [event('push-layout', {})],
        dispatch: [{ event: event('compare-analyzer', { asked: true }), delayMs: 1000 }],
      }
    const { analysis, workerLayout } = db.ui
    const isSame = analysis?.totals.textLength === workerLayout?.totals.textLength
    // `lastPage` counts from 0, so 11 means 12 pages. A missing layout counts as -1, and so as 0
    // pages.
    const pages = `${(workerLayout?.lastPage ?? -1) + 1} pages there, ${(analysis?.lastPage ?? -1) + 1} here`
    return {
      dispatch: [
        event('add-toast', {
          kind: isSame ? 'success' : 'error',
          duration: 5000,
          text: isSame ? pages : `Not the same: ${pages}`,
        }),
      ],
    }
  },
  'sync-recovery-test': ({ db, newId }) => {
    const { topic, env, ui, syncSession } = db
    const { unconfirmed, writeToken } = localWork(db)
    const isReady =
      topic[0] === 'drafts' && !ui.readOnly && env.connected && ui.joined && syncSession?.baseId !== undefined
    // The test overwrites the pending operations, so real work still waiting there would be lost.
    // Hence it starts only when everything is settled.
    if (!isReady || !syncSettled(db) || unconfirmed || writeToken) {
      const text = 'Open a writable draft and wait for it to finish syncing before testing recovery.'
      return { dispatch: [event('add-toast', { kind: 'warn', text })] }
    }
    // The id is new, so no paragraph has it, and there is no such text to delete.
    const textOps = [{ pos: 0, delete: 'sync recovery test' }]
    // The rejoining comes after both updates, and so finds the session not joined and the bad
    // operation pending.
    return {
      dbUpdates: [
        set(['ui', 'joined'], false),
        set(['syncSession', 'pending'], [[['change-content', { id: newId(), textOps }]]]),
      ],
      dispatchAfter: [event('rejoin-topic')],
    }
  },
  'throw-in-handler': (_context, { depth = 0, remote }) => {
    // Each round takes one off: a depth of 2 passes through 1 to 0, and the third call throws, now
    // inside an event that another one dispatched.
    if (depth > 0) return { dispatchAfter: [event('throw-in-handler', { remote, depth: depth - 1 })] }
    throw new Error('Thrown on purpose')
  },
  'apply-broken-op': ({ db }) => ({
    docOps: [['change-content', { id: db.document?.order[0] ?? '', textOps: [{ pos: 0, delete: 'never written' }] }]],
  }),
  'dispatch-nothing': () => ({ mischief: ({ dispatch }) => dispatch(undefined as unknown as AppEvent) }),
  'dispatch-later': (_context, delayed) => ({ dispatch: [delayed] }),
  'toggle-subscription-log': (_context, { what }) => ({
    // `delete` tells whether the entry was there; only if it wasn't does `add` run, so each call
    // switches the log over.
    mischief: ({ subscriptions: { logged } }) => void (logged.delete(what) || logged.add(what)),
  }),
  'damage-document': ({ db, newId }) => {
    // The order ['a', 'b'] becomes ['a', 'b', new id, 'a']: one entry without a paragraph, and one
    // that is there twice.
    const { order = [] } = db.document ?? {}
    return { dbUpdates: [set(['document', 'order'], [...order, newId(), ...order.slice(0, 1)])] }
  },
  'close-local-db': () => ({ mischief: ({ components }) => void components.localDb.close() }),
  'highlight-top-paragraph': ({ db }) => ({
    // `document` is the browser's here, not the script. If the paragraph has no element at the
    // moment, nothing happens.
    mischief: () =>
      document
        .getElementById(`p${topParagraph(db)}`)
        ?.animate([{ background: 'gold' }, { background: 'transparent' }], { duration: 2000 }),
  }),
  'log-top-paragraph-lines': ({ db, read }) => {
    const analysis = read('paragraph-analysis', topParagraph(db))
    return { mischief: () => console.table(analysis?.lines) }
  },
  'reload-analyzer': () => ({ mischief: ({ components }) => components.analyzer.client.reload() }),
  'compare-first-paragraph': ({ db, newId }, { response }) => {
    const { topic } = db
    // The first round asks the server for the draft; its answer comes back into this same event as
    // `response`.
    if (!response)
      return {
        channelMessages: [
          {
            command: ['open-draft', { topic, requestId: newId() }],
            onSuccess: event('compare-first-paragraph', {}),
            onFailure: event('add-toast', { kind: 'error', text: 'The server has no answer' }),
          },
        ],
      }
    // The answer is a list of paths with their values; the draft is the first whose path starts
    // with 'drafts'.
    const draft = response.data.find(([path]) => path[0] === 'drafts')?.[1] as Draft | undefined
    const first = (document: Document | undefined) => document?.paragraphs[document.order[0] ?? '']?.content?.text
    const isSame = first(draft?.document) === first(db.document)
    const text = isSame ? 'The same' : `Not the same: "${first(draft?.document)}" there`
    return { dispatch: [event('add-toast', { kind: isSame ? 'success' : 'error', duration: 5000, text })] }
  },
  'break-loop': () => ({
    // Only swaps the method, so the error comes with the next call of `process`. Nothing here puts
    // the old one back.
    mischief: (system) => {
      system.process = () => {
        throw new Error('Loop broken on purpose')
      }
    },
  }),
  'fail-to-store-work': ({ db }) => ({ dispatch: [event('wip-append-failed', { topic: db.topic })] }),
  'crash-analyzer': () => ({
    workerMessages: [
      ['local-ops', { ops: [['change-content', { id: 'nobody', textOps: [{ pos: 9, delete: 'x' }] }]] }],
    ],
  }),
})
