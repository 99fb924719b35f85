import { useEffect } from 'react'
import { event, useViewContext } from '#page/core'
import { isKeyboardFree } from '#page/kit'

/** For what takes the keyboard for a moment: when it goes and nobody else has the keyboard, the text gets it back. */
export function useReturnToText(): void {
  const { dispatch } = useViewContext()
  useEffect(
    () => () => {
      if (isKeyboardFree()) dispatch(event('return-to-text'))
    },
    [],
  )
}
