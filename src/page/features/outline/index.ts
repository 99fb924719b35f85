/*
 * Joins the parts of the outline into one feature and hooks them into the page. Events and
 * subscriptions from several modules are spread into one object each, so a name used twice would
 * keep only the later one. Moving the caret to another paragraph sends the event that lets the
 * selected beat follow, and that selection in turn decides what the contents, the escapes and the
 * commands offer.
 */
import { takesAway } from '#domain/operations'
import { at, defineFeature, event } from '#page/core'
import { dragType, lazyPart, shownWhen } from '#page/kit'
import { keepActs } from './acts'
import { BeatMargin } from './beat-mark'
import * as cardPick from './card-pick'
import { commands } from './commands'
import { BeatContents } from './contents'
import * as bible from './elements/bible'
import * as named from './elements/named'
import * as storyElements from './elements/state'
import { effects, events } from './events'
import { findSections } from './find-section'
import { BeatFocusBar, isLongFocus } from './focus-bar'
import { paragraphMenu } from './menu'
import * as series from './series'
import { subscriptions } from './subscriptions'
import * as view from './view'
import { ViewTabs } from './view-tabs'
import './types'

/**
 * The import stands inside a function, so loading the feature doesn't yet load the board; the same
 * goes for the three below.
 */
const Board = lazyPart(async () => (await import('./board/board')).Board)
const CardPicker = lazyPart(async () => (await import('./card-picker')).CardPicker)
const ElementsPanel = lazyPart(async () => (await import('./elements/elements-panel')).ElementsPanel)
const Treatment = lazyPart(async () => (await import('./treatment')).Treatment)

/** The story beside the script: beats on a board, as one text, and where they begin in the script. */
export const outline = defineFeature({
  name: 'outline',
  events: { ...view.events, ...events, ...cardPick.events },
  laterEvents: async () => (await import('./later-events')).events,
  effects,
  subscriptions: {
    ...view.subscriptions,
    ...subscriptions,
    ...bible.subscriptions,
    ...named.subscriptions,
    ...storyElements.subscriptions,
    ...series.subscriptions,
    ...cardPick.subscriptions,
  },
  draftLoaded: { 'workspace-view': { event: event('return-to-view') } },
  navigationTargets: { view: (view_) => event('show-view', { view: view.isView(view_) ? view_ : 'script' }) },
  interceptors: { acts: keepActs },
  pathWatchers: {
    'selected-beat': { paths: [at('ui', 'focusState', 'paragraphId')], event: event('follow-beat', {}) },
  },
  sidebarTabs: {
    'story-elements': {
      side: 'right',
      label: 'Elements',
      order: 10,
      panel: ElementsPanel,
      hidden: (subscribe) => subscribe('prose-edition?'),
    },
  },
  workspaceParts: {
    'view-tabs': { place: 'view-tabs', order: 10, view: ViewTabs },
    board: {
      place: 'center',
      order: 10,
      view: Board,
      onPhone: true,
      // This and the treatment share the center, and as each asks for its own value of the view,
      // they can't both show.
      when: (subscribe) => subscribe('workspace-view') === 'board',
    },
    treatment: {
      place: 'center',
      order: 20,
      view: Treatment,
      onPhone: true,
      when: (subscribe) => subscribe('workspace-view') === 'treatment',
    },
    'beat-focus': { place: 'below-sheet', order: 10, view: BeatFocusBar, when: isLongFocus },
    beats: {
      place: 'contents',
      order: 10,
      view: BeatContents,
      // A selected beat is enough by itself. Otherwise there must be beats, and in the prose
      // edition the board must be open too: three beats beside the script show there only once one
      // is selected.
      when: (subscribe) =>
        subscribe('selected-beat') !== undefined ||
        (subscribe('beat-ids').length > 0 && (!subscribe('prose-edition?') || subscribe('workspace-view') === 'board')),
    },
  },
  overlays: { 'card-picker': shownWhen((subscribe) => subscribe('card-pick') !== undefined, CardPicker) },
  linkTargets: {
    'outline/beat': (beatId) => event('go-to-beat', { beatId }),
    'outline/character': (elementId) => event('open-story-element', { elementId }),
    'outline/plot': (elementId) => event('open-story-element', { elementId }),
    'outline/location': (elementId) => event('open-story-element', { elementId }),
  },
  marginSigns: { beat: { side: 'left', order: 10, view: BeatMargin } },
  paragraphMenu,
  pageDrops: {
    beat: {
      type: dragType('beat'),
      onParagraph: true,
      // The beat's id is read under the same drag type that the drop is registered for; the two
      // have to stay alike.
      event: (transfer, { afterId }) =>
        event('drop-beat-in-script', { beatId: transfer.getData(dragType('beat')), afterId }),
    },
  },
  findSections,
  escapes: {
    'beat-text': {
      order: 10,
      // Applies only while a beat is written in. The panel's entry can apply at the same time, so
      // the two have different orders.
      event: (_read, { ui }) => (ui.focusState?.place === 'beats' ? event('leave-beat-text') : undefined),
    },
    'beat-panel': { order: 45, event: (_read, { ui }) => (ui.selectedBeat ? event('open-beat-panel', {}) : undefined) },
  },
  commandContexts: { 'beat-selected': (_read, { ui }) => ui.selectedBeat !== undefined },
  commands: { outline: commands },
  // Looks at the operations for one that removes the element in the panel. One that only the
  // script names has no id and is passed over, as there is no paragraph of its own to delete.
  onDocOps: (system, ops) => {
    const { selectedElement } = system.db.ui
    if (selectedElement?.id && ops.some((op) => takesAway(op, selectedElement.id)))
      system.dispatch(event('element-taken-away'))
  },
})
