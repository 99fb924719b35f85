import { defineFeature } from '#page/core'
import { shownWhen } from '#page/kit'
import { events, followGuide } from './events'
import { GuideCard } from './guide/card'

/** Guides that point at what is on the screen, and go on with whoever follows them. */
export const guides = defineFeature({
  name: 'guides',
  events,
  interceptors: { tutorial: followGuide },
  overlays: { guide: shownWhen((subscribe) => subscribe('skill-center')?.guide !== undefined, GuideCard) },
})
