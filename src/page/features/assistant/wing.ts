import { at, defineFeature, event } from '#page/core'
import { followMarks, liveEvents, noteWriting } from './live/events'
import { outlineEvents, outlineSubscriptions } from './outline/events'
import { ChooseEditor } from './paragraph/choose-editor'
import { events } from './paragraph/events'
import { runEvents } from './runs/events'
import { tasksEvents, tasksSubscriptions } from './tasks/events'
import './types'
import { videoEvents } from './video/events'

/** One paragraph in other words: they wait beside it until somebody takes them. */
export const paragraphEdits = defineFeature({
  name: 'paragraph-edits',
  events,
  modals: { 'choose-editor': ChooseEditor },
})

/** What the writer asks in plain words, and what becomes of it: it happens on the server, and is read off the document. */
export const tasks = defineFeature({ name: 'tasks', events: tasksEvents, subscriptions: tasksSubscriptions })

/** What the assistant does to the document, and how far it is. */
export const runs = defineFeature({ name: 'ai-runs', events: runEvents })

/** The assistant goes along behind the writer's caret. */
export const live = defineFeature({
  name: 'live-edits',
  events: liveEvents,
  onDocOps: noteWriting,
  beforeEvent: followMarks,
  pathWatchers: {
    'live-edits': {
      paths: [
        at('ui', 'focusState', 'paragraphId'),
        at('ui', 'draft'),
        // What was just written belongs to no beat before that.
        at('ui', 'analysis'),
        at('currentAccount', 'userSettings', 'aiTools'),
      ],
      event: event('look-after-live-edits', {}),
    },
  },
})

/** Beats that the assistant proposes: they wait beside the outline until somebody accepts them. */
export const outlineAdvice = defineFeature({
  name: 'outline-advice',
  events: outlineEvents,
  subscriptions: outlineSubscriptions,
})

/** Pictures that move. */
export const videos = defineFeature({ name: 'ai-videos', events: videoEvents })
