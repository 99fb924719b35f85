import type { LayoutSuggestions } from '#domain/layout'
import type { WorkerAbilities, WorkerAnswers, WorkerMessage } from '#protocol'
import type { Analyzer } from './analyzer'

declare module '#page/core' {
  interface Components {
    analyzer: Analyzer
  }
  interface Environment {
    /** Of the analysis worker, once it runs. */
    worker?: WorkerAbilities
    /** It didn't come, or died: nobody answers until another one starts. */
    workerGone?: boolean
  }
  interface UiState {
    /** The open document's length as the worker has it. */
    workerLayout?: WorkerLayout
    layoutSuggestions?: LayoutSuggestions
  }
  interface Effects {
    /** Questions to the analysis worker, about the document as it is now. */
    workerMessages: readonly WorkerMessage[]
    /** Tells the worker the open document from the beginning. */
    resetAnalyzer: true
  }
  interface Subscriptions {
    'worker-layout': () => WorkerLayout | undefined
    /** Absent while the worker looks for them. */
    'layout-suggestions': () => LayoutSuggestions | undefined
  }
  interface Events extends WorkerAnswers {
    /** Has the worker lay the document out, with `whole` from the beginning. */
    'push-layout': { whole?: boolean }
    /** Looks for small changes of the layout that bring the script to so many pages. */
    'find-layout-tweaks': { targetPages: number }
  }
}

export type WorkerLayout = Omit<WorkerAnswers['layout-finished'], 'topic'>
