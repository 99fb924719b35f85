import { createRoot } from 'react-dom/client'
import type { Edition } from '#domain/document/types'
import { startPage } from '#page/core'
import { features } from './features'
import './kit/styles/index.css'
import { Root } from './root'

const edition: Edition = document.documentElement.dataset['edition'] === 'quorvel' ? 'quorvel' : 'velmorapro'

/** Lines are measured with the script's face, so it is there before anything is laid out. */
const scriptFace = () =>
  Promise.all(['400', '700'].map((weight) => document.fonts.load(`${weight} 16px "Courier Prime"`)))

const fail = (error: unknown): void => {
  console.error(error)
  document.getElementById('load-error')?.removeAttribute('hidden')
}

Promise.all([startPage(features, edition, __APP_VERSION__), scriptFace()])
  .then(([system]) => createRoot(document.getElementById('app')!).render(<Root system={system} />))
  .catch(fail)
