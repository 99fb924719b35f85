import { type ReactNode, startTransition, useEffect, useState } from 'react'
import { view } from '#page/core'
import { partsOf } from './parts'

/** Where the text takes longer, there is something to see before it. */
const patience = 500

/**
 * Stands beside a text, and is drawn when the first lines have been painted: nothing keeps them waiting. A key that is
 * pressed meanwhile goes first. Once drawn, it stays.
 */
export const AfterText = view<{ children: ReactNode }>(
  'workspace/after-text',
  ({ children }, { subscribe, system }) => {
    const hasText = subscribe('document-kind') === undefined && partsOf(system, subscribe, 'center').length === 0
    const waits = hasText && !subscribe('text-stands?')
    const [isDrawn, setDrawn] = useState(!waits)
    useEffect(() => {
      if (isDrawn) return undefined
      const draw = () => startTransition(() => setDrawn(true))
      const timer = setTimeout(draw, waits ? patience : 0)
      return () => clearTimeout(timer)
    }, [waits, isDrawn])
    return isDrawn && children
  },
)
