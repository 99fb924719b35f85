import { useMemo } from 'react'
import { languageOf } from '#domain/table-read'
import type { ViewContext } from '#page/core'
import { linesOf } from '../lines'

/** The language of the open script, as it was when somebody began to look: it takes a while to find out. */
export const useScriptLanguage = ({ system }: ViewContext): string =>
  useMemo(() => (system.db.document ? languageOf(linesOf(system.db.document)) : 'en'), [system, system.db.topic])
