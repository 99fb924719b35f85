export { afterPaint } from './after-paint'
export { core } from './core-feature'
export { type Dictionary, loadTranslator, translateFor, translateWith } from './dictionaries/translator'
export { startWorkerFirst, takeStartedWorker } from './early-worker'
export { type ErrorReport, reportable } from './error-reports'
export { entriesHere, type ForDocuments, isForDocument } from './for-documents'
export { InNextFrame } from './in-next-frame'
export { initialAppDb } from './initial-app-db'
export { keptInWindow } from './kept-in-window'
export { logger, recentLog } from './log'
export { askProgram, type FatalError } from './page-events'
export {
  defineEffects,
  defineEvents,
  defineFeature,
  defineSubscriptions,
  type Feature,
  type Registries,
  type RemoteSubscription,
  type TopicEffects,
  type TopicOptions,
} from './registries'

import './server-records'

export { defaultTranslate } from './default-translate'
export { followOtherWindows } from './storage'
export { type Components, System } from './system'

import './screens'

export { anyPlace, at, dissoc, type Place, set, setFields, within } from './places'
export { stable } from './stable'
export { startPage } from './start'
export { stepsContinuedBy, type TextStep } from './text-steps'
export { documentTopicKinds, sessionTopicKinds, topicPath } from './topics/paths'
export { mergeEffects } from './topics/switch-topic'
export * from './types'
export {
  answeredName,
  type ContextMenuItem,
  endOfflinePrompt,
  flagOpen,
  formState,
  type ListHandle,
  type ModalEntry,
  type PromptInput,
  type PromptSpec,
  promptInputs,
  type Setting,
  saveSetting,
  scriptSetting,
  setting,
  type Toast,
  type ToastSpec,
  type UiKey,
  type UiValueKey,
  uiState,
  uiValue,
  undoToast,
  userSetting,
} from './ui-state'
export { editedByRule, localOps, rememberRemoteOps, wroteLast } from './undo'
export {
  useClickActions,
  useViewContext,
  type ViewContext,
  ViewContextProvider,
  ViewErrorBoundary,
  view,
  viewContextOf,
} from './view'
export { screenComes, screenStands, screenThere, whenQuiet } from './when-quiet'
export { takeFreeName, takeName } from './window-locks'
