import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { HistoryPart } from '#protocol'
import { LoadingDots } from '../loading'
import { useSeen } from './use-seen'

/** Reaches up into the list, so that what follows is there before one comes to its end. */
function End({ onSeen }: { onSeen: () => void }) {
  const reach = useRef<HTMLSpanElement>(null)
  const isSeen = useSeen(reach)
  useEffect(() => {
    if (isSeen) onSeen()
  }, [isSeen])
  return (
    <div className="tw:relative tw:grid tw:justify-center tw:p-4">
      <span ref={reach} aria-hidden className="tw:pointer-events-none tw:absolute tw:bottom-0 tw:h-200 tw:w-px" />
      <LoadingDots size={16} />
    </div>
  )
}

interface ReadHistory<Entry> {
  /** The latest first, as many as one has scrolled to; nothing until the first is there. */
  parts: readonly HistoryPart<Entry>[] | undefined
  total: number
  /** Stands behind the oldest entry that is drawn, and brings older ones. */
  end: ReactNode
}

/** A history that comes in parts. `read` gets the place before which the part stands. */
export function useHistoryParts<Entry>(read: (before?: number) => HistoryPart<Entry> | undefined): ReadHistory<Entry> {
  const [wanted, setWanted] = useState(1)
  const parts: HistoryPart<Entry>[] = []
  let part = read()
  while (part) {
    parts.push(part)
    part = part.older > 0 && parts.length < wanted ? read(part.older) : undefined
  }
  const last = parts.at(-1)
  return {
    parts: last && parts,
    total: parts[0]?.total ?? 0,
    end: last && last.older > 0 && <End key={last.older} onSeen={() => setWanted(parts.length + 1)} />,
  }
}
