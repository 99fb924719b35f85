import { languageOf, type OrderPath, paragraphById, type RichText, usualTimesOfDay } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import {
  type AppEvent,
  at,
  defineEvents,
  defineSubscriptions,
  dissoc,
  event,
  type NoParams,
  saveSetting,
  scriptSetting,
  set,
  setting,
} from '#page/core'
import { type CompletionOptions, completionOptions } from './completion-options'

/** The open list at the end of what is being typed. */
export interface Completion extends CompletionOptions {
  index: number
  /** The writer went to the entry with the arrows. */
  chosen: boolean
}

/** What the writer did with the list. Whoever types on, even to come back to the same words, has done nothing yet. */
interface CompletionState {
  paragraphId: Id
  text: RichText | undefined
  index: number
  dismissed?: boolean
}

declare module '#page/core' {
  interface UiState {
    completion?: CompletionState
  }
  interface Events {
    'close-completion': NoParams
    'move-completion': { by: number }
    /** Accepts the entry on show, or the one at a position; with an order the next element begins there. */
    'choose-completion': { paragraphId: Id; position?: number; next?: OrderPath }
    /** Whether this cue's name is offered where others are typed. */
    'toggle-autocomplete': { paragraphId: Id }
  }
  interface Subscriptions {
    /** Nothing when there is nothing to offer. */
    completion: (paragraphId: Id) => Completion | undefined
    'completion-state': () => CompletionState | undefined
    /** Names in this script's cues that the writer doesn't want to be offered. */
    'hidden-completions': () => ReadonlySet<string>
    /** What scene headings end in where the document has no list of its own, in the language of its text. */
    'usual-times-of-day': () => readonly string[]
  }
}

const none: ReadonlySet<string> = new Set()

/** So many letters tell the language while somebody types. */
const fewPages = 3000

export const selectedCompletion = ({ options, index }: Completion): string => options[index % options.length]!

export const events = defineEvents({
  'close-completion': ({ db, read }) => {
    const paragraphId = db.ui.focusState?.paragraphId
    const completion = paragraphId && read('completion', paragraphId)
    if (!completion) return undefined
    const text = paragraphById(db, paragraphId)?.content
    return { dbUpdates: [set(['ui', 'completion'], { paragraphId, text, index: completion.index, dismissed: true })] }
  },
  'move-completion': ({ db, read }, { by }) => {
    const paragraphId = db.ui.focusState?.paragraphId
    const completion = paragraphId && read('completion', paragraphId)
    if (!completion) return undefined
    const { options, index } = completion
    const text = paragraphById(db, paragraphId)?.content
    const next = (index + by + options.length) % options.length
    return { dbUpdates: [set(['ui', 'completion'], { paragraphId, text, index: next })] }
  },
  'choose-completion': ({ read }, { paragraphId, position, next }) => {
    const completion = read('completion', paragraphId)
    const dispatch: AppEvent[] = next ? [event('enter-next-element', { afterId: paragraphId, orderPath: next })] : []
    if (!completion) return { dispatch }
    const text = completion.options[position ?? completion.index]! + (completion.ending ?? '')
    return {
      dbUpdates: [dissoc(['ui'], 'completion')],
      editorCommands: [
        { paragraphId, command: ['quill/replace-text', { text, at: { offset: completion.start, length: 'end' } }] },
      ],
      dispatch,
    }
  },
  'toggle-autocomplete': ({ db, read }, { paragraphId }) => {
    const name = db.ui.analysis?.paragraphs.get(paragraphId)?.cue?.name
    const scriptId = read('current-script-id')
    if (!name || scriptId === undefined) return undefined
    const names = new Set(read('hidden-completions'))
    if (!names.delete(name)) names.add(name)
    const hidden = setting('scripts', scriptId, 'hiddenCompletions')
    return { dispatch: [saveSetting(hidden, names.size > 0 ? names : undefined)] }
  },
})

export const subscriptions = defineSubscriptions({
  completion: (paragraphId) => {
    let last: Completion | undefined
    return (subscribe) => {
      // Asked first: every drawn paragraph has a list, and only the caret's one may follow what is typed.
      if (subscribe('focused-paragraph-id') !== paragraphId) return undefined
      const focus = subscribe('focus-state')
      const paragraph = subscribe('paragraph-by-id', paragraphId)
      const analysis = subscribe('analysis')
      if (!focus?.isWriting || !paragraph || !analysis || subscribe('element-menu-open?')) return undefined
      const end = paragraph.content?.text.length ?? 0
      if (focus.offset !== 'end' && focus.offset !== end) return undefined
      const offered = completionOptions(paragraph, analysis, {
        hiddenNames: subscribe('hidden-completions'),
        timesOfDay: () => subscribe('document-format').elements['scene']?.timesOfDay ?? subscribe('usual-times-of-day'),
      })
      if (!offered?.options.length) return undefined
      const state = subscribe('completion-state')
      const own = state?.paragraphId === paragraphId && state.text === paragraph.content ? state : undefined
      if (own?.dismissed) return undefined
      const next = { ...offered, index: own?.index ?? 0, chosen: own !== undefined }
      if (!equal(last, next)) last = next
      return last
    }
  },
  'completion-state': () => at('ui', 'completion'),
  'usual-times-of-day': () => (subscribe) => {
    const document = subscribe('document')
    const chosen = subscribe('script-setting', scriptSetting('language'))
    const likely = typeof chosen === 'string' ? chosen.slice(0, 2) : subscribe('env').locale
    return usualTimesOfDay((document ? languageOf(document, likely, fewPages) : likely) ?? 'en')
  },
  'hidden-completions': () => (subscribe) => subscribe('script-setting', scriptSetting('hiddenCompletions')) ?? none,
})
