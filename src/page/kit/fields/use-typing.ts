import { useEffect, useRef, useState } from 'react'

/**
 * A field for something that others change, too, and that is saved while one types. Until the writer leaves it, it
 * shows what they typed, whatever arrives meanwhile. `pause`: how long they rest before it is saved.
 */
export function useTyping<Value>(stored: Value, save: (value: Value) => void, pause = 0) {
  const [typed, setTyped] = useState<{ value: Value }>()
  const unsaved = useRef<() => void>(undefined)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const saveNow = useRef(() => {
    clearTimeout(timer.current)
    unsaved.current?.()
    unsaved.current = undefined
  }).current
  useEffect(() => saveNow, [saveNow])
  return {
    value: typed ? typed.value : stored,
    onChange: (value: Value) => {
      setTyped({ value })
      unsaved.current = () => save(value)
      clearTimeout(timer.current)
      if (pause === 0) saveNow()
      else timer.current = setTimeout(saveNow, pause)
    },
    onBlur: () => {
      saveNow()
      setTyped(undefined)
    },
  }
}
