/*
 * Lets sixty strips fall once over the window, then calls onEnd. The strips are rendered with no
 * opacity, and an effect after mounting gives each its own random drift, turn and speed.
 */
import { useEffect, useRef } from 'react'

const colors = ['--violet-40', '--yellow-40', '--teal-40', '--pink-40', '--blue-40']
const pieces = 60

/** A short celebration over the window; nothing with reduced motion. */
export function Confetti({ onEnd }: { onEnd?: () => void }) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const parts = [...(box.current?.children ?? [])]
    // The strips stay unseen and onEnd runs at once, so a parent that waits for it still goes on.
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return onEnd?.()
    const runs = parts.map((part) => {
      const turn = Math.random() * 720 - 360
      const side = Math.random() * 200 - 100
      return part.animate(
        [{ translate: '0 -5vh' }, { translate: `${side}px 105vh`, rotate: `${turn}deg`, opacity: 0.4 }],
        { duration: 1600 + Math.random() * 1200, easing: 'cubic-bezier(0.3, 0, 0.7, 1)', fill: 'both' },
      ).finished
    })
    // Waits for the slowest strip. A cancelled animation rejects its finished promise; that is
    // swallowed here, and onEnd is not called.
    Promise.all(runs).then(onEnd, () => undefined)
  }, [])
  return (
    <div
      ref={box}
      aria-hidden
      className="tw:pointer-events-none tw:fixed tw:inset-0 tw:z-(--z-toast) tw:overflow-hidden"
    >
      {Array.from({ length: pieces }, (_, index) => (
        <i
          key={index}
          className="tw:absolute tw:top-0 tw:h-3 tw:w-1.5 tw:opacity-0"
          style={{ left: `${(index * 100) / pieces}%`, background: `var(${colors[index % colors.length]})` }}
        />
      ))}
    </div>
  )
}
