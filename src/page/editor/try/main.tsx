import { createRoot } from 'react-dom/client'
import { type Document, newDocument } from '#domain/document'
import { sampleScript } from '#domain/document/sample-script'
import {
  core,
  defineEffects,
  defineFeature,
  defineSubscriptions,
  event,
  System,
  screenStands,
  uiState,
  ViewContextProvider,
  viewContextOf,
} from '#page/core'
import { kit } from '#page/kit'
import { DocumentPage, editor } from '..'
import '#page/kit/styles/index.css'

/*
 * The sheet alone, for work on the editor and for its tests: /sheet.html?pages=120, or ?pages=0 for an empty script;
 * &night for the dark theme, &edition=quorvel for prose, &reading where nothing may be written.
 */
const query = new URLSearchParams(location.search)
const pages = Number(query.get('pages') ?? 3)
const appId = query.get('edition') === 'quorvel' ? 'quorvel' : 'velmorapro'
const document_: Document = pages > 0 ? sampleScript({ pages }) : newDocument(appId)

/** What other features know of the open draft. */
const surroundings = defineFeature({
  name: 'surroundings',
  effects: defineEffects({ backendRequests: () => undefined }),
  subscriptions: defineSubscriptions({
    'draft-settings': () => () => ({}),
    'speech-color': () => () => undefined,
    'text-changes': () => () => [],
    'deletions-base': () => () => undefined,
    'deletion-class': () => () => '',
    'commented-parts': () => () => [],
    'revision-text': () => () => '',
    participants: () => () => [],
    'current-account': () => () => undefined,
    'current-project-id': () => () => (query.has('watermark') ? 'try' : undefined),
    'project-by-id': () => () =>
      ({ settings: { exportSettings: { enforceWatermark: true, watermark: 'Ida & Sons' } } }) as never,
  }),
})

const system = new System({
  features: [core, uiState, kit, editor, surroundings],
  db: {
    topic: ['drafts', 'try', 'try'],
    appId,
    env: {
      platform: 'other',
      appName: 'Velmora',
      version: '0',
      window: { size: [innerWidth, innerHeight], narrow: innerWidth <= 768 },
    },
    document: document_,
    sessionState: {},
    ui: {},
  },
})
Object.assign(window, { system })

if (query.has('night')) document.body.classList.add('dark-mode', 'tw:dark')
await Promise.all(['400', '700'].map((weight) => document.fonts.load(`${weight} 16px "Courier Prime"`)))
editor.start(system)
screenStands()
addEventListener('resize', () => {
  system.dispatch(event('window-resized', { size: [innerWidth, innerHeight] }))
  system.dispatch(event('layout-change', {}))
})
createRoot(document.getElementById('app')!).render(
  <ViewContextProvider value={viewContextOf(system)}>
    <DocumentPage readOnly={query.has('reading')} />
    {Object.entries(system.registry('overlays')).map(([name, Overlay]) => (
      <Overlay key={name} />
    ))}
  </ViewContextProvider>,
)
