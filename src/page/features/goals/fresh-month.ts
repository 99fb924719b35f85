import { useEffect } from 'react'
import { type Dispatch, event } from '#page/core'
import { useClock } from '#page/kit'
import { remoteQuery } from '#protocol'

const minute = 60_000

/** Whoever looks has just been writing, and a day may end meanwhile. */
export function useFreshMonth(dispatch: Dispatch): void {
  const now = useClock(minute)
  useEffect(() => dispatch(event('remote-query-fetch', { ...remoteQuery('writing-month'), force: true })), [now])
}
