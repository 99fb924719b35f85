import type { CSSProperties, ReactNode } from 'react'
import { view } from '#page/core'
import { cn } from '#page/kit'
import './script-text.css'

/** Characters in a line of the script, and a little room at its sides. */
const chars = 62
const smallest = 12
const largest = 16

interface ScriptTextProps {
  /** In pixels; the text takes a size at which the script's lines fit. */
  width: number
  className?: string
  children: ReactNode
}

/** Paragraphs of the script outside the sheet, on the same grid. */
export const ScriptText = view<ScriptTextProps>(
  'workspace/script-text',
  ({ width, className, children }, { subscribe }) => {
    const { fontClass, widthFactor = 0.602 } = subscribe('script-font-state') ?? {}
    const fontSize = Math.max(smallest, Math.min(largest, width / (chars * widthFactor)))
    const grid: CSSProperties & Record<`--${string}`, string | number> = {
      fontSize,
      '--page-font-size': `${fontSize}px`,
      '--line': `${fontSize}px`,
      '--line-factor': 1,
      '--cell': `${fontSize * widthFactor}px`,
      '--page-margin': `${fontSize * widthFactor}px`,
    }
    return (
      <div className={cn('script-text', fontClass, className)} style={grid}>
        {children}
      </div>
    )
  },
)
