/*
 * Starts the gallery as a page of its own: the query decides edition, language, platform and
 * theme, a `System` is built from them and started, and only then is React's root drawn with a
 * context made from that system. The top-level `await` holds all of this back until the translator
 * is there.
 */
import { createRoot } from 'react-dom/client'
import {
  core,
  type Feature,
  loadTranslator,
  System,
  screenStands,
  uiState,
  ViewContextProvider,
  viewContextOf,
} from '#page/core'
import { kit } from '#page/kit'
import '../styles/index.css'
import { Gallery } from './gallery'
import { galleryFeature } from './state'

const query = new URLSearchParams(location.search)
/**
 * Any other value, or none, falls back to the second edition.
 */
const appId = query.get('edition') === 'quorvel' ? 'quorvel' : 'velmorapro'
const features: readonly Feature[] = [core, uiState, kit, galleryFeature]

const system = new System({
  features,
  translate: await loadTranslator(query.get('language') ?? undefined, appId, async () =>
    Object.values((await import('#page/french')).french),
  ),
  db: {
    topic: ['desk'],
    appId,
    env: {
      platform: query.get('platform') === 'windows' ? 'windows' : 'mac',
      appName: 'Gallery',
      version: '0',
      systemTheme: query.get('theme') === 'night' ? 'night' : 'day',
      window: { size: [innerWidth, innerHeight], narrow: innerWidth <= 768 },
    },
    sessionState: {},
    ui: {
      loader: { title: 'Comparing drafts' },
      values: { 'loader-message': 'Calculating changes, 12 / ~110 pages (11%)' },
    },
  },
})
system.start()
screenStands()

// The sample for dropped files dispatches through this global.
window.system = system

document.documentElement.dataset['edition'] = appId
createRoot(document.getElementById('app')!).render(
  <ViewContextProvider value={viewContextOf(system)}>
    <Gallery />
  </ViewContextProvider>,
)
