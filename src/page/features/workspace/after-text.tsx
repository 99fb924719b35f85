import { type ReactNode, useEffect, useState } from 'react'
import { view } from '#page/core'
import { partsOf } from './parts'

/** Where the text takes longer, there is something to see before it. */
const patience = 500

/** Stands beside a text, and is drawn when the first lines have been painted: nothing keeps them waiting. */
export const AfterText = view<{ children: ReactNode }>(
  'workspace/after-text',
  ({ children }, { subscribe, system }) => {
    const hasText = subscribe('document-kind') === undefined && partsOf(system, subscribe, 'center').length === 0
    const waits = hasText && !subscribe('text-stands?')
    // The next text finds it there.
    const [isDrawn, setDrawn] = useState(!waits)
    if (!waits && !isDrawn) setDrawn(true)
    useEffect(() => {
      const timer = setTimeout(() => setDrawn(true), patience)
      return () => clearTimeout(timer)
    }, [])
    return isDrawn && children
  },
)
