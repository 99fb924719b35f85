import type { AppEvent, Events, NoParams } from '#page/core'
import type { FilmKey } from '../videos'

/** What somebody has to do: events, some of them only with what belongs to them. */
export type Deeds = { readonly [K in keyof Events]?: true | ((params: Events[K]) => boolean) }

/** Whether an event is one of them. */
export function isDeed(deeds: Deeds, [name, params = {}]: AppEvent): boolean {
  const deed = deeds[name] as true | ((params: object) => boolean) | undefined
  return deed === true || deed?.(params) === true
}

/** Private drafts are taught twice, by one film. */
export type SkillId =
  | Exclude<FilmKey, 'private-drafts' | 'learn-about-ai'>
  | 'private-drafts-collaboration'
  | 'private-drafts-branch'
  | 'learn-how-to-learn'
  | 'one-shortcut'
  | 'changing-paragraph-type'
  | 'open-different-document'
  | 'customize-writing-experience'
  | 'sprint-timer-and-goals'
  | 'focus-mode'
  | 'outlining-board'
  | 'readme-note'
  | 'create-notes'
  | 'save-previous-drafts'
  | 'start-tracking-changes'
  | 'open-all-beats'

/** Where somebody is in it; without a step at its introduction. */
export interface Guide {
  id: SkillId
  step?: number
  visible: boolean
}

export interface SkillCenter {
  /** The one that is under way. */
  guide?: Guide
  /** What was learned just now; it goes from the list a moment later. */
  learned?: { id: SkillId; state?: 'shown' | 'hidden' }
}

declare module '#page/core' {
  interface UiState {
    skillCenter?: SkillCenter
  }
  interface Subscriptions {
    'skill-center': () => SkillCenter | undefined
  }
  interface Events {
    /** Brings the guides, where their list is on screen. */
    'enter-skill-center': NoParams
    /** A film that is `recommended` starts by itself. */
    'start-skill': { id: SkillId; recommended?: true }
    'keep-guide': NoParams
    'resume-guide': { guide: Guide }
    'tutorial-advance': { manual: true } | { event: AppEvent }
    'tutorial-exit': NoParams
    'tutorial-next': NoParams
    'skill-mark-completed': { skill: SkillId }
    /** Without an id it is that of the guide under way. */
    'skill-complete': { id?: SkillId; noConfetti?: true }
    'skill-completion-animation': { state: 'shown' | 'hidden' }
  }
}
