import { type AiRunKind, isUnderWay, selectedPart, selectionIn } from '#domain/assistant'
import { paragraphPlainText } from '#domain/document'
import {
  at,
  type ContextMenuItem,
  defineFeature,
  defineSubscriptions,
  event,
  type Subscribe,
  setting,
} from '#page/core'
import { wingPart, wingView } from '#page/kit'
import { remoteQuery } from '#protocol'
import { offersImages } from '../images'
import { isWriting } from '../workspace'
import { doors } from './doors'
import { editChoices } from './edit-choices'
import './live/types'
import { outlinePrompts } from './outline/mode'
import { research } from './research'
import './types'

const door = event('enter-assistant')

const AiPreferences = wingPart(async () => (await import('./preferences')).AiPreferences)
const TasksPanel = wingView(door, async () => (await import('./tasks/panel')).TasksPanel)
const CopiesUnderWay = wingView(door, async () => (await import('./tasks/copies-under-way')).CopiesUnderWay)
const OutlinePanel = wingView(door, async () => (await import('./outline/panel')).OutlinePanel)
export const AiProgress = wingView(door, async () => (await import('./runs/progress')).AiProgress)
export const AiEditRow = wingView(door, async () => (await import('./paragraph/edit-row')).AiEditRow)

const tool = (name: keyof typeof import('./toolbar')) => wingPart(async () => (await import('./toolbar'))[name])

const isOutlining = (subscribe: Subscribe): boolean => ['board', 'treatment'].includes(subscribe('workspace-view'))

/** In copies others make the edits; the main draft is where one writes. */
const offersLiveEdits = (subscribe: Subscribe): boolean =>
  subscribe('ai-available?') &&
  isWriting(subscribe) &&
  subscribe('workspace-view') === 'script' &&
  subscribe('current-draft')?.mainDraft !== false

/** Notes collect what things look like. */
const offersAiImages = (subscribe: Subscribe): boolean =>
  !subscribe('prose-edition?') &&
  subscribe('ai-offers?', 'pictures') &&
  subscribe('user-setting', setting('imageGeneration')) !== false &&
  offersImages(subscribe)

const mayAsk = (subscribe: Subscribe) => subscribe('ai-available?') && subscribe('can-edit-topic?')

/** The way to a machine that reads and writes along. Whoever doesn't want it sees nothing of it. */
export const assistant = defineFeature({
  name: 'assistant',
  events: doors,
  subscriptions: defineSubscriptions({
    'ai-available?': () => (subscribe) => subscribe('ai-offers?', 'model'),
    'ai-offers?': (what) => (subscribe) =>
      subscribe('user-setting', setting('aiTools')) !== false && subscribe('ai-model')?.[what] !== undefined,
    'ai-model': () => remoteQuery('ai-model'),
    'ai-edit': () => at('ui', 'aiEdit'),
    'ai-selection': () => at('ui', 'aiSelection'),
    'ai-selected-text': (paragraphId, sessionKey) => (subscribe) => {
      const document = subscribe('document')
      const paragraph = document?.paragraphs[paragraphId]
      const begun = subscribe('ai-selection')
      const words =
        begun?.sessionKey === sessionKey
          ? begun.words
          : document && paragraph && selectionIn(document, paragraph, sessionKey)
      const text = words && paragraph && paragraphPlainText(paragraph, words.field)
      const part = words && text ? selectedPart(text, words) : undefined
      return part && text!.slice(...part)
    },
    'live-ai-edit-session': () => (subscribe) => {
      const session = subscribe('live-edits')
      return session?.draftId === subscribe('current-draft-id') ? session : undefined
    },
    'live-edits': () => at('ui', 'liveEdits'),
    'live-edits-made': () => at('document', 'liveEdits'),
    'ai-run': (kind) => at('document', 'aiRuns', kind),
    'ai-busy?': (key) => (subscribe) => {
      const run = subscribe('ai-run', key as AiRunKind)
      return subscribe('ai-asked')?.[key] === true || (run !== undefined && isUnderWay(run, Date.now()))
    },
    'ai-asked': () => at('ui', 'aiAsked'),
    'ai-task-records': () => at('document', 'aiTasks'),
  }),
  sidebarTabs: {
    tasks: {
      side: 'right',
      label: 'Tasks',
      order: 80,
      panel: TasksPanel,
      hidden: (subscribe) => !subscribe('ai-available?') || !subscribe('can-edit-topic?'),
    },
  },
  sidebarModes: {
    [outlinePrompts]: {
      panel: OutlinePanel,
      exit: ({ fromSidebar }) => (fromSidebar ? event('noop') : event('show-right-sidebar-tab', {})),
    },
  },
  settingsPages: {
    'account/ai-preferences': { section: 'account', label: 'AI', order: 70, view: AiPreferences },
  },
  paragraphMenu: {
    'ai-edit': {
      place: 21,
      item: ({ read, translate }, { id: paragraphId, kind, content }): ContextMenuItem | undefined =>
        read('ai-available?') && kind !== 'dual'
          ? {
              label: translate('assistant.edit', 'Edit with AI'),
              icon: 'phosphor/magic-wand',
              items: editChoices(translate, paragraphId, content),
            }
          : undefined,
    },
  },
  workspaceParts: {
    'ai-copies': {
      place: 'tool-row-start',
      order: 15,
      view: CopiesUnderWay,
      when: (subscribe) =>
        mayAsk(subscribe) &&
        Object.values(subscribe('ai-task-records') ?? {}).some(({ steps }) =>
          Object.values(steps).some(({ kind, until }) => kind === 'edits' && until === undefined),
        ),
    },
    'learn-ai': {
      place: 'tool-row-end',
      order: 55,
      view: tool('LearnButton'),
      when: (subscribe) => mayAsk(subscribe) && subscribe('prose-edition?'),
    },
    'live-edits': { place: 'tool-row-end', order: 55, view: tool('LiveEditsButton'), when: offersLiveEdits },
    'ai-image': { place: 'text-tools', order: 11, view: tool('AiImageTool'), when: offersAiImages },
    'outline-advice': {
      place: 'tool-row-end',
      order: 55,
      view: tool('OutlineAdviceButton'),
      when: (subscribe) => subscribe('ai-available?') && isWriting(subscribe) && isOutlining(subscribe),
    },
    'ai-edit': {
      place: 'text-tools',
      order: 18,
      view: tool('EditTool'),
      when: (subscribe) =>
        mayAsk(subscribe) && subscribe('prose-edition?') && subscribe('focus-state')?.place === 'document',
    },
    'ask-ai': {
      place: 'note-tools',
      order: 10,
      view: tool('AskTool'),
      // A phone has no room for its answers.
      when: (subscribe) => mayAsk(subscribe) && !subscribe('narrow-screen?'),
    },
  },
  copyMenu: {
    'ai-edits': {
      order: 30,
      item: ({ subscribe, translate }) =>
        subscribe('ai-available?') && subscribe('prose-edition?')
          ? {
              label: translate('assistant.edits-in-copy', 'AI Edits'),
              icon: 'phosphor/magic-wand',
              event: event('choose-ai-edit', { mode: 'copy' }),
            }
          : undefined,
    },
  },
  draftMenu: {
    'live-edits': {
      order: 20,
      item: ({ subscribe, translate }, { draftId }) => {
        if (!offersLiveEdits(subscribe) || draftId !== subscribe('current-draft-id')) return undefined
        return subscribe('live-ai-edit-session')
          ? { label: translate('assistant.finish-live', 'Finish Live Edits'), event: event('finish-live-ai-edits', {}) }
          : {
              label: translate('assistant.live-edits', 'AI Edits – Live'),
              event: event('choose-ai-edit', { mode: 'live' }),
            }
      },
    },
  },
  paletteFinds: { research },
  commandContexts: { 'ai-enabled': (read) => read('ai-available?') },
  commands: {
    assistant: [
      {
        labels: ['AI Tasks', 'Open tasks sidebar'],
        icon: 'phosphor/magic-wand',
        group: 'go',
        shortcut: { mod: true, key: 'l' },
        events: [event('open-tasks-sidebar')],
        whenAll: ['ai-enabled', 'editable-document'],
        inFocus: 'any',
        skipRefocus: true,
      },
      {
        labels: ['Edit with AI in branch', 'AI edits in branch copy'],
        icon: 'phosphor/magic-wand',
        editions: ['quorvel'],
        events: [event('open-ai-prompts', { mode: 'copy' })],
        whenAll: ['ai-enabled', 'editable-document'],
        visible: (read) => read('current-draft')?.mainDraft !== false,
        skipRefocus: true,
      },
      {
        labels: ['Edit with AI while I write', 'Live AI edits'],
        icon: 'phosphor/magic-wand',
        events: [event('open-ai-prompts', { mode: 'live' })],
        whenAll: ['ai-enabled', 'editable-document'],
        visible: offersLiveEdits,
        skipRefocus: true,
      },
      {
        labels: ['Revise paragraph with AI', 'Edit paragraph with AI'],
        icon: 'phosphor/magic-wand',
        events: [event('new-ai-edit-session', {})],
        whenAll: ['ai-enabled', 'editable-document', 'paragraph-focused'],
        skipRefocus: true,
      },
      {
        shortcut: { mod: true, alt: true, keyCode: 65, keyLabel: 'a' },
        editions: ['quorvel'],
        events: [event('new-ai-edit-session', {})],
        whenAll: ['ai-enabled', 'editable-document', 'paragraph-focused'],
        hidden: true,
        skipRefocus: true,
      },
      {
        shortcut: { mod: true, key: 'r' },
        events: (read) => {
          const subject = read('palette')?.query.trim()
          return subject ? [event('close-palette'), event('start-ai-research', { subject })] : []
        },
        whenAll: ['palette-open', 'ai-enabled', 'editable-document'],
        onlyInFocus: ['command-input'],
        hidden: true,
        skipRefocus: true,
      },
      {
        labels: ['Delve deeper', 'Continue research', 'Continue developing'],
        icon: 'phosphor/magic-wand',
        shortcut: { mod: true, key: 'r' },
        editions: ['quorvel'],
        events: [event('delve-deeper')],
        whenAll: ['ai-enabled', 'editable-document', 'note-open', 'text-selected'],
        skipRefocus: true,
      },
      {
        shortcut: { mod: true, shift: true, key: 'r' },
        editions: ['quorvel'],
        events: [event('delve-deeper')],
        whenAll: ['ai-enabled', 'editable-document', 'note-open', 'text-selected'],
        hidden: true,
        skipRefocus: true,
      },
    ],
  },
  wing: {
    doors: [
      'enter-assistant',
      'generate-ai-alternate',
      'start-ai-research',
      'delve-deeper',
      'ask-assistant',
      'stop-assistant',
      'stop-ai-run',
      'choose-ai-edit',
      'choose-ai-prompt',
      'start-ai-edits',
      'start-edits-in-copy',
      'finish-live-ai-edits',
      'ask-outline-question',
      'generate-video',
    ],
    load: async () => {
      const { live, outlineAdvice, paragraphEdits, runs, tasks, videos } = await import('./wing')
      return [live, outlineAdvice, paragraphEdits, runs, tasks, videos]
    },
    french: async () => [(await import('./fr-wing')).fr],
  },
})
