import { useEffect, useRef, useState } from 'react'
import { nameTogether, textTogether } from '#domain/operations'
import { isComposing } from './composing'
import { OwnSteps, useOwnSteps } from './own-steps'
import { useSteadyCaret } from './steady-caret'

/** Several letters are saved together. */
export const shortPause = 500
/** Nothing is saved before the writer has left the field: half a name is none. */
export const untilLeft = Number.POSITIVE_INFINITY

const pageGoes = ['pagehide', 'visibilitychange'] as const

/** `read`: what the value was made of, with all that was saved here before. */
type Save<Value> = (value: Value, read: Value) => void

interface Typed<Value> {
  value: Value
  /** What stood in the field before the letters that aren't saved yet. */
  from: Value
  /** What was stored when this was last compared with it. */
  known: Value
  /** What was saved on the way here. It may still arrive, one after the other. */
  sent: readonly Value[]
  /** Saves it; nothing once that is done. */
  save?: Save<Value> | undefined
  /** The writer has left, and what they typed is on its way. */
  isLeft?: true
}

const bare = (value: unknown) => (typeof value === 'string' ? value.trim() : value)
/** Blanks around a text are never kept. */
const isSame = (a: unknown, b: unknown) => bare(a) === bare(b)

/** What is left of the typed text now that something else is stored; nothing where that takes its place. */
function afterNews<Value>(typed: Typed<Value>, stored: Value): Typed<Value> | undefined {
  if (Object.is(stored, typed.known)) return typed
  if (typed.isLeft) return undefined
  const own = typed.sent.findIndex((value) => isSame(value, stored))
  if (own >= 0) return { ...typed, known: stored, sent: typed.sent.slice(own) }
  return typed.save && typed
}

const isText = (value: unknown): value is string | undefined => value === undefined || typeof value === 'string'

/** How the letters of two become one. Those of a value, such as a time, mean nothing by themselves. */
const meetings = { text: textTogether, name: nameTogether, value: undefined }

function together<Value>({ from, known, value }: Typed<Value>, stored: Value, meet: typeof textTogether): Value {
  if (Object.is(stored, known) || !isText(from) || !isText(stored) || !isText(value)) return value
  return meet(from ?? '', stored ?? '', value ?? '') as Value & string
}

/**
 * A field for something that others change, too. It shows what somebody types until that is saved, and then also what
 * arrives; where both wrote, each finds their words in it. `pause`: how long they rest before it is saved; what is
 * unsaved when the page goes, is saved then.
 */
export function useTyping<Value>(
  stored: Value,
  save: Save<Value>,
  pause = 0,
  holds: keyof typeof meetings = pause === untilLeft ? 'name' : 'text',
) {
  const [typed, setTyped] = useState<Typed<Value>>()
  const standing = typed && afterNews(typed, stored)
  if (standing !== typed) setTyped(standing)
  const now = useRef({ typed: standing, stored })
  now.current = { typed: standing, stored }
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const [{ put, saveNow, saveInPause, steps }] = useState(() => {
    const steps = new OwnSteps()
    const put = (next: Typed<Value> | undefined) => {
      now.current.typed = next
      setTyped(next)
    }
    const saveNow = () => {
      clearTimeout(timer.current)
      const { typed, stored } = now.current
      if (!typed?.save) return
      const meet = meetings[holds]
      const value = meet ? together(typed, stored, meet) : typed.value
      steps.saved(typed.from, typed.value)
      put({ value, from: value, known: stored, sent: [...typed.sent, value] })
      // What was saved last may not be drawn yet.
      typed.save(value, Object.is(stored, typed.known) ? typed.from : stored)
    }
    const saveInPause = (pause: number) => {
      clearTimeout(timer.current)
      if (pause === untilLeft) return
      if (pause === 0 && !isComposing()) saveNow()
      else timer.current = setTimeout(() => saveInPause(isComposing() ? shortPause : 0), pause || shortPause)
    }
    return { put, saveNow, saveInPause, steps }
  })
  useEffect(() => {
    for (const name of pageGoes) window.addEventListener(name, saveNow, { capture: true })
    return () => {
      for (const name of pageGoes) window.removeEventListener(name, saveNow, { capture: true })
      saveNow()
    }
  }, [saveNow])
  const value = standing ? standing.value : stored
  useSteadyCaret(value)
  const write = (value: Value) => {
    const { typed, stored } = now.current
    const { from, known, sent } = typed ?? { from: stored, known: stored, sent: [] }
    // Whoever takes their letters back has changed nothing, and leaves alone what others made of it.
    const isBack = pause === untilLeft && Object.is(value, from) && isSame(from, known)
    steps.typed(value)
    put({ value, from, known, sent, save: isBack ? undefined : save })
  }
  const rewrite = (change: (text: string) => string) => {
    const { typed, stored } = now.current
    write(change(String((typed ? typed.value : stored) ?? '')) as Value & string)
    saveNow()
  }
  useOwnSteps(steps, value, holds === 'text' && isText(value) ? { saveNow, rewrite } : undefined)
  return {
    value,
    onChange: (value: Value) => {
      write(value)
      saveInPause(pause)
    },
    /** What was typed and isn't saved counts as never written. */
    forget: () => {
      steps.forget()
      put(undefined)
    },
    onBlur: () => {
      const isOnItsWay = now.current.typed?.save !== undefined
      saveNow()
      const { typed, stored } = now.current
      // Nothing will come that could take the place of mere blanks, or of what is stored already.
      const waits = isOnItsWay && typed && bare(typed.value) && !isSame(typed.value, stored)
      put(waits ? { ...typed, isLeft: true } : undefined)
    },
  }
}
