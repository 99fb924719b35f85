import { useEffect, useLayoutEffect, useRef } from 'react'
import { textTogether } from '#domain/operations'

interface Step {
  before: string
  after: string
}

const mostSteps = 100

/** What somebody wrote into a field, one step for what was saved together. */
export class OwnSteps {
  done: Step[] = []
  undone: Step[] = []
  field: Element | null = null
  /** Others' letters have arrived. */
  isMixed = false
  private shown: unknown

  saved(before: unknown, after: unknown): void {
    this.done = [...this.done, { before: String(before ?? ''), after: String(after ?? '') }].slice(-mostSteps)
    this.undone = []
  }

  forget(): void {
    this.done = []
    this.undone = []
  }

  typed(text: unknown): void {
    this.field = document.activeElement
    this.shown = text
  }

  drawn(text: unknown): void {
    if (this.field && text !== this.shown) this.isMixed = true
    this.shown = text
  }
}

interface Edits {
  saveNow: () => void
  /** Writes what is made of the text that stands there, and saves it as the last step. */
  rewrite: (change: (text: string) => string) => void
}

/**
 * Browsers forget what was typed as soon as letters of others arrive in a field. From then on Ctrl+Z and its opposite go
 * by the field's own steps, which leave alone what others wrote.
 */
export function useOwnSteps(steps: OwnSteps, text: unknown, edits: Edits | undefined): void {
  const now = useRef(edits)
  now.current = edits
  useLayoutEffect(() => steps.drawn(text), [steps, text])
  useEffect(() => {
    const press = (pressed: KeyboardEvent) => {
      const { key, ctrlKey, metaKey, altKey, shiftKey, target, defaultPrevented } = pressed
      if (!now.current || !steps.isMixed || target !== steps.field || defaultPrevented) return
      if (altKey || !(ctrlKey || metaKey) || !/^[zy]$/i.test(key)) return
      const isBack = key.toLowerCase() === 'z' && !shiftKey
      now.current.saveNow()
      const { undone } = steps
      const step = (isBack ? steps.done : undone).pop()
      if (!step) return
      pressed.preventDefault()
      now.current.rewrite((text) => textTogether(step.after, text, step.before))
      steps.undone = isBack ? [...undone, ...steps.done.splice(-1)] : undone
    }
    document.addEventListener('keydown', press)
    return () => document.removeEventListener('keydown', press)
  }, [steps])
}
