import { defineFeature } from '../registries'
import * as flags from './flags'
import * as forms from './forms'
import * as modal from './modal'
import * as pageElements from './page-elements'
import * as settings from './settings'
import * as toasts from './toasts'
import * as values from './values'

export { flagOpen } from './flags'
export { formState } from './forms'
export type { UiKey } from './keys'
export type { ModalEntry, ModalKey, PromptButton, PromptInput, PromptSpec, PromptToggle, ServerMessage } from './modal'
export { answeredName, endOfflinePrompt, promptInputs } from './modal'
export type { ContextMenuItem, ListHandle } from './page-elements'
export { type Setting, saveSetting, scriptSetting, setting, userSetting } from './settings'
export { type Toast, type ToastSpec, undoToast } from './toasts'
export { type UiValueKey, uiValue } from './values'

/** Everything that views keep and nobody stores: a feature uses these tables and adds no second ones. */
export const uiState = defineFeature({
  name: 'ui-state',
  events: {
    ...flags.events,
    ...values.events,
    ...forms.events,
    ...settings.events,
    ...modal.events,
    ...toasts.events,
    ...pageElements.events,
  },
  subscriptions: {
    ...flags.subscriptions,
    ...values.subscriptions,
    ...forms.subscriptions,
    ...settings.subscriptions,
    ...modal.subscriptions,
    ...toasts.subscriptions,
    ...pageElements.subscriptions,
  },
  effects: pageElements.effects,
})
