import { createRoot } from 'react-dom/client'
import { type Edition, editionNames } from '#domain/document'
import { type System, startPage, startWorkerFirst } from '#page/core'
import { features } from './features'
import { createWorker } from './features/analysis'
import './kit/styles/index.css'
import { loadProseTypefaces } from './kit/styles/prose-typefaces'
import { production } from './production/door'
import { Root } from './root'

declare global {
  interface Window {
    /** The running application, for whoever looks into it from the browser's console. */
    __vmSystem?: System
  }
}

const edition: Edition = document.documentElement.dataset['edition'] === 'quorvel' ? 'quorvel' : 'velmorapro'

const longestWaitForFace = 3000

/** Lines are measured with the script's face, so it is there before anything is laid out; but nobody waits for ever. */
const scriptFace = () =>
  Promise.race([
    Promise.allSettled([
      ...['400', '700'].map((weight) => document.fonts.load(`${weight} 16px "Courier Prime"`)),
      ...(edition === 'quorvel' ? [loadProseTypefaces()] : []),
    ]),
    new Promise((resolve) => setTimeout(resolve, longestWaitForFace)),
  ])

/** Browsers that keep a page from its storage say so, or offer none. */
const isStorageBlocked = (error: unknown) =>
  !('indexedDB' in window) || (error instanceof DOMException && error.name === 'SecurityError')

const fail = (error: unknown): void => {
  window.__vmAnalyzer?.worker.terminate()
  window.__vmStartupErrors?.fail(
    error,
    isStorageBlocked(error)
      ? `${editionNames[edition]} cannot access local storage. Check your browser or device restrictions, then reload the app.`
      : `${editionNames[edition]} could not start. Reload the page to try again.`,
  )
}

/** Asked for inside of the chain below: waiting for it here would make the build cut the page into pieces. */
const allFeatures = async () => [
  ...features,
  production,
  ...(import.meta.env.DEV ? [(await import('./features/developer')).developer] : []),
  ...(window.electronBridge ? [(await import('./features/desktop')).desktop] : []),
]

const french = async () => Object.values((await import('./french')).french)

startWorkerFirst(createWorker)
  .then(async () => Promise.all([startPage(await allFeatures(), french, edition, __APP_VERSION__), scriptFace()]))
  .then(([system]) => {
    window.__vmSystem = system
    createRoot(document.getElementById('app')!).render(<Root system={system} />)
  })
  .catch(fail)
