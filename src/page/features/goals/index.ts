import { at, defineFeature, defineSubscriptions, event, setting } from '#page/core'
import { lazyPart, shownWhen } from '#page/kit'
import { remoteQuery } from '#protocol'
import { combinations, pageField } from '../commands'
import { isWriting } from '../workspace'
import * as focusMode from './focus-mode'
import * as newMonthDocument from './month/new-document'
import * as sprints from './sprints'
import { GoalTools, hasRoomBeside } from './tools'
import './types'

const MonthCard = lazyPart(
  async () => (await import('./month/card')).MonthCard,
  () => false,
)
/** On which days somebody wants to write. */
export const WritingSchedule = lazyPart(async () => (await import('./reminders')).Reminders)

const StreaksCard = lazyPart(
  async () => (await import('./streaks')).StreaksCard,
  () => false,
)

const Achievements = lazyPart(async () => (await import('./month/achievements')).Achievements)

const BreakScreen = lazyPart(async () => (await import('./break-screen')).BreakScreen)

/** What helps to keep on writing: quiet, a clock, the days on which one wrote, and a word on those on which one wants to. */
export const goals = defineFeature({
  name: 'goals',
  events: { ...focusMode.events, ...sprints.events, ...newMonthDocument.events },
  subscriptions: defineSubscriptions({
    'focus-mode?': () => (subscribe) => subscribe('focus-mode') === true,
    'focus-mode': () => at('ui', 'focusMode'),
    sprint: () => at('ui', 'sprint'),
    'writing-month': () => remoteQuery('writing-month'),
  }),
  laterEvents: async () => (await import('./month/events')).events,
  start: sprints.kept.resume,
  onDocOps: sprints.leaveOutOthers,
  pathWatchers: { sprint: { paths: [at('ui', 'sprint')], event: event('keep-sprint') } },
  draftLoaded: {
    'focus-mode': { event: event('resume-focus-mode') },
    sprint: { event: event('take-sprint-along') },
    'writing-month': { event: event('mark-new-month-document') },
  },
  dashboardSections: {
    streaks: {
      order: 60,
      view: shownWhen((subscribe) => {
        const days = subscribe('user-setting', setting('goals', 'writingSchedule')) ?? {}
        return Object.values(days).includes(true)
      }, StreaksCard),
    },
    'writing-month': {
      order: 70,
      view: shownWhen((subscribe) => {
        const { monthScriptId, cardHidden } = subscribe('user-setting', setting('goals')) ?? {}
        return monthScriptId !== undefined && !cardHidden
      }, MonthCard),
    },
  },
  workspaceParts: {
    goals: {
      place: 'page-tools',
      order: 10,
      view: GoalTools,
      when: (subscribe) => isWriting(subscribe) && hasRoomBeside(subscribe),
    },
    'goals-above': {
      place: 'tool-row-end',
      order: 5,
      view: GoalTools,
      when: (subscribe) => isWriting(subscribe) && !subscribe('narrow-screen?') && !hasRoomBeside(subscribe),
    },
  },
  modals: { achievements: Achievements },
  overlays: { break: shownWhen((subscribe) => subscribe('sprint')?.break !== undefined, BreakScreen) },
  commands: {
    goals: [
      {
        labels: ['Toggle Focus Mode', ...combinations(['Toggle', 'Show', 'Hide'], ['sidebars', 'toolbars'])],
        icon: 'phosphor/arrows-in-cardinal',
        shortcut: { mod: true, key: 'd' },
        events: [event('set-focus-mode', {})],
        whenAny: ['document-view'],
        inFocus: [pageField],
      },
      {
        labels: ['Start 25min sprint timer', 'Start pomodoro timer', 'Quick-start timer'],
        icon: 'phosphor/timer',
        shortcut: { mod: true, alt: true, keyCode: 84, keyLabel: 't' },
        events: [event('start-sprint', { seconds: 1500 })],
        whenAny: ['editable-document'],
        inFocus: [pageField],
      },
      {
        labels: ['Choose document for the writing month'],
        icon: 'phosphor/calendar-check',
        events: [event('choose-writing-month-document')],
      },
    ],
  },
})
