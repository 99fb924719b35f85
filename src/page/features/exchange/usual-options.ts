import type { Edition } from '#domain/document'
import type { ExportOptions } from './types'

const defaultOptions: ExportOptions = {
  format: 'pdf',
  area: 'full',
  changemarks: 'screen',
  titlePage: true,
  sceneNumbers: true,
  font: 'courier_prime',
}

/** Prose begins with its own title, on the page where its text begins. */
export const usualOptions = (edition: Edition): ExportOptions =>
  edition === 'quorvel' ? { ...defaultOptions, titlePage: false, sceneNumbers: false } : defaultOptions
