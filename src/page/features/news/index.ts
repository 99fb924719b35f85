/*
 * Registers the release notes: one event opens the dialog and stores the time as the last look,
 * from which the count of unseen notes is taken.
 */
import { defineEvents, defineFeature, event, type NoParams, saveSetting, setting } from '#page/core'
import { lazyPart } from '#page/kit'

declare module '#page/core' {
  interface Events {
    'open-release-notes': NoParams
  }
  interface Modals {
    'release-notes': undefined
  }
}

/**
 * The dialog's code is imported on demand.
 */
const ReleaseNotes = lazyPart(async () => (await import('./dialog')).ReleaseNotes)

/**
 * The second function supplies false, which draws nothing, in place of the count.
 */
export const NewsCount = lazyPart(
  async () => (await import('./count')).NewsCount,
  () => false,
)

/** What has become possible since one was here last. */
export const news = defineFeature({
  name: 'news',
  events: defineEvents({
    'open-release-notes': ({ now }) => ({
      dispatch: [event('open-modal', { modalKey: 'release-notes' }), saveSetting(setting('releaseNotesLastSeen'), now)],
    }),
  }),
  modals: { 'release-notes': ReleaseNotes },
})
