import { useState } from 'react'
import { useViewContext } from '#page/core'
import { useSteadyCaret } from './steady-caret'

interface OwnText {
  text: string
  given: string | number
}

/**
 * What a field shows whose text stands in the state. React puts back whatever its owner hasn't by the end of a key press;
 * then the caret is at the end, and what is being composed stands there twice. So whoever `heard` a letter has it by
 * then, and where the handler for it is still on its way, the field keeps it.
 */
export function useOwnText(given: string | number) {
  const { system } = useViewContext()
  const [own, setOwn] = useState<OwnText>()
  const isWaiting = own !== undefined && Object.is(own.given, given)
  if (own && !isWaiting) setOwn(undefined)
  const shown = isWaiting ? own.text : given
  useSteadyCaret(shown)
  return {
    shown,
    heard: (text: string) => {
      system.flush()
      setOwn(system.coming && { text, given })
    },
  }
}
