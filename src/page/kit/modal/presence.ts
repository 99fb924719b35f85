import { type ReactNode, useEffect, useRef, useState } from 'react'

/**
 * What is shown and whether it is still there: on closing it stays for `leaveMs`, as it was last drawn, so that it can
 * go out.
 */
export function usePresence(open: boolean, content: ReactNode, leaveMs: number): ReactNode {
  const last = useRef<ReactNode>(null)
  const [leaving, setLeaving] = useState(false)
  const [wasOpen, setWasOpen] = useState(open)
  if (open) last.current = content
  if (open !== wasOpen) {
    setWasOpen(open)
    setLeaving(!open)
  }
  useEffect(() => {
    if (!leaving) return
    const timer = setTimeout(() => {
      last.current = null
      setLeaving(false)
    }, leaveMs)
    return () => clearTimeout(timer)
  }, [leaving, leaveMs])
  return open ? content : leaving ? last.current : null
}
