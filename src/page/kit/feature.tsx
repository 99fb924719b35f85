/*
 * Puts the kit together for the page core: an effect, a start hook, events, subscriptions, modals
 * and overlays in one feature. Image preview and tooltip layer go through lazyPart, so their
 * modules are imported dynamically and not along with this one.
 */
import { defineEffects, defineFeature } from '#page/core'
import { keepFirstClicks } from './double-click'
import { forgetAwaited, leaveForText } from './keyboard'
import { lazyPart, shownWhen } from './lazy-part'
import { ContextMenu } from './menu/context-menu'
import { ModalRegistry } from './modal/modal-registry'
import * as searches from './pick/searches'
import { UiPromptDialog } from './prompt/prompt-dialog'
import { UiServerMessageDialog } from './prompt/server-message'
import { SpinnerDialog } from './prompt/spinner-dialog'
import { UiToastLayer } from './toasts/toast-layer'
import { shownTip } from './tooltip/tip'

const UiImagePreview = lazyPart(async () => (await import('./images/image-preview')).UiImagePreview)
const TooltipLayer = lazyPart(
  async () => (await import('./tooltip/tooltip-layer')).TooltipLayer,
  () => false,
)

declare module '#page/core' {
  // Merged into the core's own interface, which gives the handler below its name and its argument
  // type.
  interface Effects {
    /** What is typed from now on is for the text that this event brings up, here or in another document, or for none. */
    awaitText: 'here' | 'elsewhere' | 'nowhere'
  }
}

export const kit = defineFeature({
  name: 'kit',
  effects: defineEffects({
    // The topic is read once when the effect runs, and isIt compares the current one with it
    // later, so 'elsewhere' holds once the topic has changed. For 'here' the spread of false adds
    // nothing, and no isIt is passed.
    awaitText: (system, where) => {
      const { topic } = system.db
      if (where === 'nowhere') forgetAwaited()
      else leaveForText({ isPromised: true, ...(where === 'elsewhere' && { isIt: () => system.db.topic !== topic }) })
    },
  }),
  start: keepFirstClicks,
  events: searches.events,
  subscriptions: searches.subscriptions,
  modals: {
    prompt: () => <UiPromptDialog />,
    'backend-message': () => <UiServerMessageDialog />,
    'image-preview': ({ info }) => <UiImagePreview info={info} />,
    spinner: ({ info }) => <SpinnerDialog info={info} />,
  },
  overlays: {
    modal: ModalRegistry,
    'context-menu': ContextMenu,
    toasts: UiToastLayer,
    tooltip: shownWhen(() => shownTip.value !== undefined, TooltipLayer),
  },
})
