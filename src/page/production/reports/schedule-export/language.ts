import { type PaperLanguage, paperLanguages } from '#domain/reports/papers'
import type { Subscribe } from '#page/core'

/** In which the project's papers are written, and what their files are called. */
export const paperLanguage = (subscribe: Subscribe): PaperLanguage =>
  paperLanguages[subscribe('production-settings')?.language ?? 'en']
