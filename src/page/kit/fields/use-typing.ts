import { useEffect, useRef, useState } from 'react'

/** Several letters are saved together. */
export const shortPause = 500
/** Nothing is saved before the writer has left the field: half a name is none. */
export const untilLeft = Number.POSITIVE_INFINITY

const pageGoes = ['pagehide', 'visibilitychange'] as const

interface Typed<Value> {
  value: Value
  /** What was stored when the writer began. */
  from: Value
  /** The writer has left, and what they typed is on its way. */
  left?: true
}

const bare = (value: unknown) => (typeof value === 'string' ? value.trim() : value)

/**
 * A field for something that others change, too. Until the writer leaves it, it shows what they typed, whatever arrives
 * meanwhile. `pause`: how long they rest before it is saved. What is unsaved when the page goes, is saved then.
 */
export function useTyping<Value>(stored: Value, save: (value: Value) => void, pause = 0) {
  const [typed, setTyped] = useState<Typed<Value>>()
  const unsaved = useRef<() => void>(undefined)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const saveNow = useRef(() => {
    clearTimeout(timer.current)
    const saveTyped = unsaved.current
    unsaved.current = undefined
    saveTyped?.()
  }).current
  useEffect(() => {
    for (const name of pageGoes) window.addEventListener(name, saveNow, { capture: true })
    return () => {
      for (const name of pageGoes) window.removeEventListener(name, saveNow, { capture: true })
      saveNow()
    }
  }, [saveNow])
  const shown = typed?.left && typed.from !== stored ? undefined : typed
  return {
    value: shown ? shown.value : stored,
    onChange: (value: Value) => {
      const from = shown ? shown.from : stored
      setTyped({ value, from })
      // Whoever takes their letters back has changed nothing, and leaves alone what others made of it.
      unsaved.current = pause === untilLeft && value === from ? undefined : () => save(value)
      clearTimeout(timer.current)
      if (pause === 0) saveNow()
      else if (pause !== untilLeft) timer.current = setTimeout(saveNow, pause)
    },
    /** What was typed and isn't saved counts as never written. */
    forget: () => {
      unsaved.current = undefined
      setTyped(undefined)
    },
    onBlur: () => {
      // Blanks around a text are never kept: nothing will come that could take their place.
      const isOnItsWay = unsaved.current !== undefined && bare(shown?.value) && bare(shown?.value) !== bare(shown?.from)
      saveNow()
      setTyped(shown && isOnItsWay ? { ...shown, left: true } : undefined)
    },
  }
}
