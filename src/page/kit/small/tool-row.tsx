import { type ReactNode, useCallback, useState } from 'react'
import { view } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'

/** Where the second row of some elements begins, if there is one. */
function secondRow({ children, offsetTop }: HTMLElement): number | undefined {
  const [first, ...others] = [...children]
    .filter((child) => child instanceof HTMLElement)
    .filter(({ offsetHeight }) => offsetHeight > 0)
  const tops = others.map((other) => other.offsetTop).filter((top) => top >= first!.offsetTop + first!.offsetHeight)
  return tops.length > 0 ? Math.min(...tops) - offsetTop : undefined
}

interface UiToolRowProps {
  className?: string
  children: ReactNode
}

/** Tools beside each other. Those that there is no room for wait in further rows, behind a button at the end. */
export const UiToolRow = view<UiToolRowProps>('kit/tool-row', ({ className, children }, { translate }) => {
  const [height, setHeight] = useState<number>()
  const [isOpen, setOpen] = useState(false)
  const follow = useCallback((tools: HTMLElement | null) => {
    if (!tools) return undefined
    const observer = new ResizeObserver(() => setHeight(secondRow(tools)))
    observer.observe(tools)
    // Whoever comes to one of them by keys sees it.
    const show = ({ target }: FocusEvent) =>
      (target as HTMLElement).offsetTop - tools.offsetTop >= (secondRow(tools) ?? Number.POSITIVE_INFINITY) &&
      setOpen(true)
    tools.addEventListener('focusin', show)
    return () => {
      observer.disconnect()
      tools.removeEventListener('focusin', show)
    }
  }, [])
  return (
    <>
      <div className="tw:min-w-0 tw:grow tw:overflow-clip" style={{ height: isOpen ? undefined : height }}>
        <div ref={follow} className={cn('tw:flex tw:flex-wrap tw:items-center', className)}>
          {children}
        </div>
      </div>
      {height !== undefined && (
        <UiKitButton
          variant="quiet"
          size="sm"
          keepFocus
          icon={isOpen ? 'phosphor/caret-up' : 'phosphor/caret-down'}
          tooltip={translate('tools.all', 'Show all tools')}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        />
      )}
    </>
  )
})
