import { defineEvents, defineFeature, event, type NoParams } from '#page/core'
import { FocusedSection } from './focused-section'

declare module '#page/core' {
  interface Events {
    /** The part of the script that was on screen when its writer left. */
    'return-to-section': NoParams
    'focus-section-at-caret': NoParams
  }
}

declare module '../commands/types' {
  interface CommandContexts {
    'section-focused': true
  }
}

/** The script has to be laid out before its sections are known. */
const layoutTime = 300

/** Work on one scene or chapter with the rest of the script out of sight. */
export const sectionFocus = defineFeature({
  name: 'section-focus',
  events: defineEvents({
    'return-to-section': ({ db, read }) => {
      const id = read('user-setting', ['drafts', db.topic[1] ?? '', 'navigationFocus'])
      // A phone has no room to say that the rest of the script is out of sight.
      return typeof id === 'string' && !read('narrow-screen?')
        ? { dispatch: [{ event: event('focus-beat-section', { paragraphId: id }), delayMs: layoutTime }] }
        : undefined
    },
    'focus-section-at-caret': ({ db, read, translate }) => {
      const paragraphId = read('focused-paragraph-id')
      const { sceneId, nodeId } = (paragraphId && read('paragraph-analysis', paragraphId)) || {}
      const isFocused = db.ui.sectionFocus !== undefined && db.ui.sectionFocus.focusId === (sceneId ?? nodeId)
      const text = translate('editor.section-is-focused', 'Script is focused on section')
      return {
        dispatchAfter: [
          isFocused
            ? event('add-toast', { kind: 'info', text, duration: 2000, bubble: true })
            : event('focus-beat-section', { paragraphId }),
        ],
      }
    },
  }),
  draftLoaded: { 'section-focus': { event: event('return-to-section') } },
  escapes: {
    'section-focus': {
      order: 50,
      event: (_read, { ui }) => (ui.sectionFocus ? event('focus-beat-section', {}) : undefined),
    },
  },
  workspaceParts: {
    'section-focus': {
      place: 'tool-row-start',
      order: 50,
      view: FocusedSection,
      when: (subscribe) => subscribe('section-focus') !== undefined && subscribe('workspace-view') === 'script',
    },
  },
  navigationTargets: {
    navFocusId: (paragraphId) => ({ event: event('focus-beat-section', { paragraphId }), delayMs: layoutTime }),
  },
  commandContexts: { 'section-focused': (_read, { ui }) => ui.sectionFocus !== undefined },
  commands: {
    'section-focus': [
      {
        labels: ['Focus on section', 'Focus on scene', 'Focus on chapter'],
        events: [event('focus-section-at-caret')],
        whenAll: ['draft-page', 'paragraph-focused'],
      },
      {
        labels: ['Remove section focus', 'Show whole script'],
        events: [event('focus-beat-section', {})],
        whenAll: ['draft-page', 'section-focused'],
      },
    ],
  },
})
