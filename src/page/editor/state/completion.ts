import type { Id } from '#domain/ids'
import { dissoc, set } from '#domain/operations'
import { type AppDb, defineEvents, defineSubscriptions } from '#page/core'

/** Names that are offered while one is typed. */
export interface Completion {
  options: readonly string[]
  /** What is typed of it so far. */
  query: string
  /** May run past the list, which then begins again. */
  index: number
  dismissed?: boolean
}

/** What the page keeps of one paragraph while it is on screen. */
export interface ParagraphViewState {
  completion?: Completion
}

declare module '#page/core' {
  interface UiState {
    paragraphs?: Readonly<Record<Id, ParagraphViewState>>
  }
  interface Events {
    'close-completion': { paragraphId: Id }
    'move-completion': { paragraphId: Id; by: number }
    /** Accepts the entry on show, or the one at a position. */
    'choose-completion': { paragraphId: Id; position?: number }
  }
  interface Subscriptions {
    completion: (paragraphId: Id) => Completion | undefined
  }
}

const isOpen = ({ dismissed, options }: Completion) => !dismissed && options.length > 0

/** The entry that Enter takes, and that is highlighted. */
export const selectedCompletion = (completion: Completion): string | undefined =>
  isOpen(completion) ? completion.options[completion.index % completion.options.length] : undefined

export const completionRest = (completion: Completion): string =>
  selectedCompletion(completion)?.slice(completion.query.length) ?? ''

const completionPath = (paragraphId: Id) => ['ui', 'paragraphs', paragraphId, 'completion']

const completionOf = (db: AppDb, paragraphId: Id) => db.ui.paragraphs?.[paragraphId]?.completion

export const events = defineEvents({
  'close-completion': ({ db }, { paragraphId }) =>
    completionOf(db, paragraphId)
      ? { dbUpdates: [dissoc(['ui', 'paragraphs', paragraphId], 'completion')] }
      : undefined,
  'move-completion': ({ db }, { paragraphId, by }) => {
    const completion = completionOf(db, paragraphId)
    if (!completion) return undefined
    const { length } = completion.options
    const index = (completion.index + by + length) % length
    return { dbUpdates: [set(completionPath(paragraphId), { ...completion, index })] }
  },
  'choose-completion': () => undefined,
})

export const subscriptions = defineSubscriptions({
  completion: (paragraphId) => completionPath(paragraphId),
})
