import { useMemo } from 'react'
import { languageOf } from '#domain/document'
import type { ViewContext } from '#page/core'

/** The language of the open script, as it was when somebody began to look. */
export const useScriptLanguage = ({ system }: ViewContext): string =>
  useMemo(() => (system.db.document ? languageOf(system.db.document) : 'en'), [system, system.db.topic])
