/*
 * Registers the skills feature: its sidebar tab and command, and the part that notices what
 * somebody learns without a guide. The panel, the guides and their French wording are imported on
 * demand. `noteSkills` compares events with `learnedByDoing` and adds a `skill-mark-completed` for
 * what is new, which in turn saves a user setting. Changes to the guide's state lead to
 * `keep-guide`, and a kept guide comes back as `resume-guide`.
 */
import {
  at,
  defineEvents,
  defineFeature,
  defineSubscriptions,
  event,
  type Interceptor,
  keptInWindow,
  saveSetting,
  setting,
  userSetting,
} from '#page/core'
import { wingView } from '#page/kit'
import { pageField } from '../commands'
import { type Deeds, isDeed, type SkillId } from './types'

const SkillsPanel = wingView(event('enter-skill-center'), async () => (await import('./panel')).SkillsPanel)

/** Whoever does it without a guide can do it. */
const learnedByDoing: Partial<Record<SkillId, Deeds>> = {
  'one-shortcut': { 'open-palette': true },
  'changing-paragraph-type': { 'change-element': true },
  'open-different-document': { 'switch-topic': ({ topic }) => topic[0] === 'desk' && topic[1] === 'back' },
  'sprint-timer-and-goals': { 'start-sprint': true },
  'outlining-board': { 'show-view': ({ view }) => view === 'board' },
  'open-all-beats': { 'toggle-ui-flag': ({ key }) => key === 'all-beats-open' },
}
const skills = Object.entries(learnedByDoing) as [SkillId, Deeds][]

const noteSkills: Interceptor = ({ db, event: happened }, effects) => {
  // Skills already stored as learned drop out here, so repeating a deed marks nothing again.
  const learned = skills.filter(([id, deeds]) => isDeed(deeds, happened) && !userSetting(db, setting('skills', id)))
  // Learning is stored with the account, so without one the effects pass through untouched.
  if (learned.length === 0 || !db.currentAccount) return effects
  const marks = learned.map(([skill]) => event('skill-mark-completed', { skill }))
  // Appended, so whatever the event already dispatches keeps its place ahead of the marks.
  return { ...effects, dispatch: [...(effects.dispatch ?? []), ...marks] }
}

/**
 * Yields undefined for a guide that is not visible, so one that was left or finished is not
 * brought back.
 */
const kept = keptInWindow(
  'guide',
  ({ ui: { skillCenter } }) => (skillCenter?.guide?.visible ? skillCenter.guide : undefined),
  (guide) => event('resume-guide', { guide }),
)

/** Small lessons about what the application can do, each in the writer's own window. */
export const skillCenter = defineFeature({
  name: 'skills',
  start: kept.resume,
  pathWatchers: { guide: { paths: [at('ui', 'skillCenter', 'guide')], event: event('keep-guide') } },
  events: defineEvents({
    'keep-guide': kept.keep,
    'skill-mark-completed': (_context, { skill }) => ({
      dispatch: [saveSetting(setting('skills', skill), true)],
    }),
  }),
  subscriptions: defineSubscriptions({ 'skill-center': () => at('ui', 'skillCenter') }),
  interceptors: { skills: noteSkills },
  sidebarTabs: { skills: { side: 'right', label: 'Skills', order: 90, panel: SkillsPanel } },
  commands: {
    skills: [
      {
        labels: ['Show Skills sidebar', 'Open Skills'],
        icon: 'phosphor/graduation-cap',
        group: 'go',
        shortcut: { mod: true, alt: true, keyCode: 191, keyLabel: '?' },
        events: [event('go-to-sidebar-tab', { tab: 'skills' })],
        whenAny: ['document-page'],
        inFocus: [pageField],
      },
    ],
  },
  wing: {
    doors: ['enter-skill-center', 'start-skill', 'resume-guide'],
    load: async () => [(await import('./wing')).guides],
    french: async () => [(await import('./fr-wing')).fr],
  },
})
