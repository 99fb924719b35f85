import { useLayoutEffect } from 'react'
import type { System } from '#page/core'

/** A field that others move to another place while somebody types in it would lose the keyboard on the way. */
export function useKeptKeyboard({ components }: System): void {
  const typing = document.activeElement?.closest('.paragraph') && document.activeElement
  useLayoutEffect(() => {
    if (typing?.isConnected && document.activeElement === document.body) components.fields.comeBack(typing)
  })
}
