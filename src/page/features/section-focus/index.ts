import { paragraphById } from '#domain/document'
import { defineEvents, defineFeature, event, type NoParams, set, setting } from '#page/core'
import { FocusedSection } from './focused-section'

declare module '#page/core' {
  interface Events {
    /** The part of the script that the address names, else the one that was on screen when its writer left. */
    'return-to-section': NoParams
    'focus-section-at-caret': NoParams
  }
}

declare module '../commands' {
  interface CommandContexts {
    'section-focused': true
  }
}

/** Work on one scene or chapter with the rest of the script out of sight. */
export const sectionFocus = defineFeature({
  name: 'section-focus',
  events: defineEvents({
    'return-to-section': ({ db, read }) => {
      const named = db.pendingNavigation?.navFocusId
      // A phone has no room to say that the rest of the script is out of sight.
      const left = read('narrow-screen?')
        ? undefined
        : read('user-setting', setting('drafts', db.topic[1] ?? '', 'navigationFocus'))
      const id = named ?? left
      if (typeof id !== 'string') return undefined
      const isBeat = paragraphById(db, id)?.kind === 'outline/beat'
      const focus = event('focus-beat-section', isBeat ? { beatId: id } : { paragraphId: id })
      return {
        dbUpdates: [set(['pendingNavigation', 'navFocusId'], undefined)],
        urlQuery: [{ key: 'nav-focus-id' }],
        // By then the caret is back, too.
        dispatch: [focus],
      }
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
